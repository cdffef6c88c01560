// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SeededRandom.h"
#include "synth/engine/oscillators/ModalExciter.h"

namespace halcyne
{

/** What drives all the modes of one oscillator through one span. */
struct ModalDrive
{
    TickSamples level; // of the exciter's wave and noise
    TickSamples noise;
    TickSamples click;    // the level of the strike's noise
    TickSamples external; // ready to be added
    std::array<bool, SynthTick::length> plucks;
    const float* phaseOffsets;
};

/** What the modes of one oscillator have in common during a tick. */
struct ModalTuning
{
    float delay;       // of the lowest mode, in samples
    float exciterStep; // cycles per sample
    float inputShare;  // of the input's two low-passes
    float loopGain, driveLevel;
};

/** Soft limits at +-1: a rational tanh. */
forcedinline float modalClip (float x) noexcept
{
    x = std::min (std::max (x, -3.0f), 3.0f);
    return x * (x * x + 27.0f) / (9.0f * x * x + 27.0f);
}

/** One mode of a modal oscillator: a waveguide with its own exciter, damping, dispersion and saturation. */
class ModalString
{
public:
    /** Mode 0 is the lowest, and has the longest line. */
    void prepare (double sampleRate, int modeIndex);

    /** Its lines are wiped only when it next plays. */
    void clear() noexcept;

    /** For notes that are all to sound the same. */
    void restartExciter() noexcept;

    void update (const ModalParams&, const ModalTuning&, SynthTick) noexcept;

    /** Adds its output, times its weight. */
    void render (TickSpan, const ModalParams&, const ModalDrive&, float* sum) noexcept;

    float getWeight() const noexcept { return modalWeight (mode); }
    float getLevel() const noexcept { return loop.level; }
    float getRingPhase() const noexcept { return (float) synthMath::fractionOf (loop.position / (double) length); }

private:
    struct Input
    {
        double phase = 0.0;
        float smoothed = 0.0f, first = 0.0f, second = 0.0f;
        int combPosition = 0;
    };

    /** What lies between the ring's end and its start. */
    struct Loop
    {
        float damp (float x, const std::array<float, 3>& blends) noexcept;
        float disperse (float x, float fractionCoefficient, float dispersion) noexcept;

        int position = 0;
        std::array<float, 3> lowPassInputs {};
        float fractionInput = 0.0f;
        std::array<float, 5> allpassOutputs {}; // the fraction's, then the four that disperse
        float offset = 0.0f, level = 0.0f;
    };

    void excite (int numSamples, const ModalParams&, const ModalDrive&, float* feed) noexcept;
    void resonate (TickSpan, const ModalDrive&, const float* feed, float hiss, float* sum) noexcept;
    void pluck (int position) noexcept;

    int mode = 0;
    float longest = 0.0f, offsetShare = 0.0f, offsetLead = 0.0f;
    std::vector<float> ring, comb;
    bool needsWiping = true;
    Input input;
    Loop loop;
    SeededRandom clickNoise, clockNoise;

    ModalTuning tuning {};
    TickRamp ringDelay;
    float length = 100.0f, gain = 0.0f, combGain = 0.0f, pickPlace = 0.0f;
    std::array<float, 3> lowPasses {};
    float dispersion = 0.0f;
};

} // namespace halcyne
