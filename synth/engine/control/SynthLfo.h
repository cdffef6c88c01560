// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/control/SynthControls.h"

#include <optional>

namespace halcyne
{

enum class SynthLfoWave
{
    sine,
    triangle,
    saw,
    ramp,
    square,
    sampleAndHold,
    random
};

/** A wave at a phase of 0..1. The two random ones go from the held value to the next. */
float lfoWaveValue (SynthLfoWave, double phase, float held = 0.0f, float next = 0.0f) noexcept;

struct SynthLfoSettings
{
    SynthLfoWave wave = SynthLfoWave::sine;
    double phaseInc = 0.0; // cycles per sample
    bool sync = false;
    double periodBeats = 1.0; // while synced
    float fadeSamples = 0.0f;
    bool retrig = false;
    float smoothSamples = 0.0f; // the smoothing's time constant; 0 for none
};

SynthLfoSettings buildLfoSettings (const ControlValues&, const SynthParameters::Lfo&, double sampleRate, double beatsPerMinute) noexcept;

/** One LFO at control rate: of a voice, or shared by all. */
class SynthLfo
{
public:
    explicit SynthLfo (juce::uint32 seed = 1) noexcept : random (seed), held (random.nextBipolar()), next (random.nextBipolar()) {}

    void advance (double cycles) noexcept;

    /** Takes its phase from the song's position, counted in its own cycles, and draws a value for each cycle passed. */
    void lockTo (double cycles) noexcept;

    /** The wave now, smoothed over the samples since the last call. */
    float output (const SynthLfoSettings&, int elapsed) noexcept;

private:
    void draw() noexcept { held = std::exchange (next, random.nextBipolar()); }

    Xorshift random;
    float held, next, smoothed = 0.0f;
    double phase = 0.0;
    std::optional<double> lastCycle;
};

} // namespace halcyne
