// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBasics.h"

namespace halcyne
{

enum class SynthFilterModel
{
    ladder,
    zdf,
    comb,
    lpg,
    shift,
    vowel
};

enum class SynthFilterType
{
    lowPass,
    bandPass,
    highPass,
    multi
};

/** What one voice wants of one filter. */
struct SynthFilterSettings
{
    /** What cannot glide. */
    struct Structure
    {
        SynthFilterModel model = SynthFilterModel::ladder;
        SynthFilterType type = SynthFilterType::lowPass;
        int lpPoles = 4, hpPoles = 0;
        int passes = 1; // through the formants

        bool operator== (const Structure&) const = default;
    };

    Structure structure {};
    float cutoff = 20000.0f;
    float resonance = 0.0f, drive = 0.0f; // 0..1
    float trimDecibels = 0.0f;
    bool bassCompensation = false;
    float lpgFall = 400.0f; // milliseconds
    float shiftHz = 0.0f, shiftMix = 1.0f;
    float vowel = 0.0f;        // 0..1: I, E, AE, OE, A, O, U
    float voice = 1.0f;        // 0..4: bass to soprano
    float formantShift = 0.0f; // octaves

    bool operator== (const SynthFilterSettings&) const = default;
};

/** The same as the model's circuit needs it; only its own members are filled. */
struct SynthFilterCoefficients
{
    static constexpr size_t numFormants = 5;
    using Formants = std::array<float, numFormants>;

    SynthFilterSettings::Structure structure {};

    float inputGain = 1.0f, stageCoefficient = 0.1f, feedback = 0.0f, bias = 0.0f, driveMakeup = 1.0f;
    std::array<float, 5> tapWeights { 0.0f, 0.0f, 0.0f, 0.0f, 1.0f }; // the ladder's input and its four stages

    float tuning = 0.5f, damping = 2.0f; // g and k of the state-variable filter in ZDF and LPG
    float lpgDecay = 0.995f;
    float combDelay = 1.0f, combFeedback = 0.0f;
    float shiftIncrement = 0.0f, shiftMix = 1.0f; // cycles per sample

    /** y = b0 x - a1 y1 - a2 y2 for each formant, after a one-pole low-pass. */
    Formants formantB0 {}, formantA1 {}, formantA2 {}, formantGain {};
    float vowelSmoothing = 0.0f, vowelGain = 1.0f;
};

SynthFilterCoefficients computeSynthFilterCoefficients (const SynthFilterSettings&, double sampleRate) noexcept;

/** Part of the way between two sets of one structure. */
SynthFilterCoefficients
blendSynthFilterCoefficients (const SynthFilterCoefficients& from, const SynthFilterCoefficients& to, float share) noexcept;

/** Where the cutoff's knob stands, 0..1, after it has been moved by so much. The vowels lie along this way. */
inline float cutoffKnobPosition (float cutoff, float movement = 0.0f) noexcept
{
    return synthMath::clamp01 (std::pow (synthMath::clamp01 ((cutoff - 20.0f) / 19980.0f), 0.3f) + movement);
}

/** The share of the way that a one-pole low-pass goes in each sample, by the backward difference. */
inline float onePoleShare (double cutoff, double sampleRate) noexcept
{
    const double w = juce::MathConstants<double>::twoPi * cutoff / sampleRate;
    return (float) (w / (w + 1.0));
}

/** One filter's coefficients on their way across a tick. */
struct SynthFilterGlide
{
    /** True when the structure has changed in mid-note. */
    bool aim (const SynthFilterSettings&, double sampleRate, SynthTick) noexcept;

    TickRamp operator[] (float SynthFilterCoefficients::*member) const noexcept { return { from.*member, to.*member }; }

    SynthFilterSettings settings;
    SynthFilterCoefficients from, to;
    bool isMoving = false;
};

} // namespace halcyne
