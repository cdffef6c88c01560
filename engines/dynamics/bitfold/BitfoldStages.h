// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/CubicDelayLine.h"
#include "dsp/DCBlocker.h"
#include "dsp/TwisterRandom.h"

#include <numbers>

namespace halcyne
{

// The ways in which the Bitfold spoils one channel.

/** Up to four sines in a row. Drive and symmetry are 0..1, and the drive is also the share of the folded sound. */
class BitfoldFolder
{
public:
    static constexpr int maxStages = 4;

    /** What becomes of a level that stands still. */
    static float curveAt (float input, float drive, float symmetry, int numStages) noexcept
    {
        return fold (input, drive, symmetry, numStages, [] (double x, int) { return std::sin (quarterTurn * x); });
    }

    float process (float input, float drive, float symmetry, int numStages) noexcept
    {
        constexpr float smallestDrive = 0.001f;

        if (drive < smallestDrive)
            return input;

        return fold (input, drive, symmetry, numStages, [this] (double x, int stage) { return stages[(size_t) stage].process (x); });
    }

private:
    static constexpr double quarterTurn = std::numbers::pi / 2.0;

    /** The mean of the sine between one input and the next, from its integral, which aliases far less than the sine
        (Parker, Zavalishin and Le Bivic, 2016). In floats the difference would be noise. */
    struct Stage
    {
        double process (double input) noexcept
        {
            constexpr double smallestStep = 0.0001;
            const double step = input - std::exchange (lastInput, input);
            const double integral = -std::cos (quarterTurn * input) / quarterTurn;
            const double gained = integral - std::exchange (lastIntegral, integral);
            return std::abs (step) < smallestStep ? std::sin (quarterTurn * (input - 0.5 * step)) : gained / step;
        }

        double lastInput = 0.0, lastIntegral = -1.0 / quarterTurn;
    };

    template <typename Sine>
    static float fold (float input, float drive, float symmetry, int numStages, Sine&& sine) noexcept
    {
        constexpr double stageGain = 0.7;
        double folded = (1.0f + 7.0f * drive) * input + 0.4f * symmetry;

        for (int stage = 0; stage < numStages; ++stage)
            folded = stageGain * sine (folded, stage);

        return (1.0f - drive) * input + drive * (float) folded;
    }

    std::array<Stage, maxStages> stages;
};

/** Rounds to steps, with triangular dither, and feeds the error back to push it up in frequency. */
class BitfoldCrusher
{
public:
    /** From 16 at an amount of 0 down to 1. */
    static float bitsFor (float amount) noexcept { return std::pow (16.0f, 1.0f - amount); }

    /** Full dither, 1, spans two steps to either side. The order of the noise shaping is 0 to 2. */
    float process (float input, float step, float dither, int order, TwisterRandom& random) noexcept
    {
        const float first = random.nextUnit(), triangular = first - random.nextUnit();
        const float wanted = order == 0   ? input
                             : order == 1 ? input - error
                                          : input - 2.0f * error + olderError;
        const float rounded = std::round (wanted / step + 2.0f * dither * triangular) * step;
        olderError = std::exchange (error, rounded - wanted);
        return offsetBlocker.process (rounded);
    }

private:
    float error = 0.0f, olderError = 0.0f;
    DCBlockerOf<float> offsetBlocker;
};

/** Samples on a slower clock, and holds what it has caught or joins it with a curve. */
class BitfoldRateReducer
{
public:
    /** The share of the sample rate at which the clock runs: 100 Hz at an amount of 0, all of it at 1. */
    static float speedFor (float amount, float sampleRate) noexcept { return std::pow (100.0f / sampleRate, 1.0f - amount); }

    /** Smoothing and jitter are 0..1. */
    float processSample (float input, float speed, float smoothing, float jitter, TwisterRandom& random) noexcept
    {
        phase += jitter > 0.0f ? speed * (1.0f + 0.5f * jitter * random.nextBipolar()) : speed;

        if (phase >= 1.0f)
        {
            phase -= std::floor (phase);
            caught = { input, caught[0], caught[1], caught[2] };
        }

        return caught[1] + smoothing * (interpolateCubic (caught[3], caught[2], caught[1], caught[0], phase) - caught[1]);
    }

    /** Both catch at the same moments from here on, but for jitter. */
    void alignWith (const BitfoldRateReducer& other) noexcept { phase = other.phase; }

private:
    float phase = 0.0f;
    std::array<float, 4> caught {}; // the newest first
};

} // namespace halcyne
