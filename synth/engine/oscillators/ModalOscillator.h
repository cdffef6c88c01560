// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/oscillators/ModalString.h"
#include "synth/engine/oscillators/OscillatorSignal.h"
#include "synth/engine/SynthDisplay.h"

namespace halcyne
{

/** Modal mode: a body of up to six resonators that is struck, bowed or plucked. It rings on under the voice's next note. */
class ModalOscillator
{
public:
    // Sizes the strings' lines, so it has to come before the first note and again whenever the
    // rate changes.
    void prepare (double newSampleRate);

    /** Silences the body before it is next heard. */
    void reset() noexcept { needsClearing = true; }

    void noteOn (bool restartsExciter, bool isLegato) noexcept;
    void release() noexcept { envelope.release(); }

    /** True for a change that cannot glide. */
    bool update (const ModalParams&, float noteFrequency, SynthTick) noexcept;
    // Works with the params, tuning and ramps that the last update() stored, so each tick needs
    // its update() first. It overwrites the mid signal and declares that there is no side.
    void render (TickSpan, const OscillatorInput&, OscillatorSignal&) noexcept;

    // The output's meter keeps this up while the body still rings after the envelope has ended.
    float getDisplayLevel() const noexcept { return std::max (envelope.getLevel(), std::min (meters.output, 1.0f)); }
    void showState (SynthDisplay::Modal&) const noexcept;
    void showScope (SynthDisplay::Modal&) const noexcept;

private:
    // The pivot of both pitch trackings: a note here sounds the same whatever their amounts.
    static constexpr float referenceFrequency = 261.63f;

    void clearIfNeeded() noexcept;
    ModalTuning tune (float noteFrequency, SynthTick) noexcept;
    void excite (int numSamples, const OscillatorInput&, ModalDrive&, float* dry, float* unfiltered) noexcept;
    bool strikeIfDue() noexcept;
    float nextNoise() noexcept;
    void addClockBleed (int numSamples, const float* unfiltered, float* wet) noexcept;

    // The state of the exciter heard dry, along with the strike's timing and levels that all modes
    // share.
    struct Exciter
    {
        double phase = 0.0, holdPhase = 0.0, onsetTime = 0.0;
        float heldNoise = 0.0f, first = 0.0f, second = 0.0f;
        float click = 0.0f, clickDecay = 0.9f, pluckLevel = 0.0f;
        float bleedLow = 0.0f, lastBleed = 0.0f;
        bool isStrikePending = false, isClickArmed = false;
    };

    struct Meters
    {
        float exciter = 0.0f, input = 0.0f, output = 0.0f;
    };

    double sampleRate = 48000.0;
    ModalParams params;
    ModalTuning tuning {};
    // The glide goes on from the unclamped value; what is heard and shown is the clamped one.
    float glidedFrequency = referenceFrequency, frequency = referenceFrequency;
    float holdStep = 0.0f, pluckFall = 1.0f, bleedShare = 0.0f, bodyLevel = 0.0f;
    std::array<double, 2> driftPhases {};
    TickRamp wetShare;

    ModalEnvelope envelope;
    Exciter exciter;
    SeededRandom random, bleedRandom;
    std::array<ModalString, SynthDisplay::Modal::maxModes> strings;
    // Starts true, so the first note or update also sets the seeds.
    bool needsClearing = true;

    Meters meters;
    std::array<float, SynthDisplay::Modal::scopeLength> scope {};
    size_t scopePosition = 0;
};

} // namespace halcyne
