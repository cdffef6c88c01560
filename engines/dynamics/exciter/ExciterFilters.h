// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/exciter/ExciterRun.h"

namespace halcyne
{

// What the exciter's sections are built from.

/** Both channels at four times the rate, or twice from 88.2 kHz on, through a filter that holds back 100 dB. */
class ExciterOversampler
{
public:
    void prepare (double sampleRate);
    void reset() noexcept;

    int getLatencySamples() const noexcept { return inputs.getMaximumDelay(); }

    /** The raised signal comes in phases, each an InterleavedRun for shape to change. */
    template <typename Shaper>
    void process (ExciterRun& run, size_t length, Shaper&& shape) noexcept
    {
        InterleavedRun sum {};
        inputs.write (toInterleaved (run), length);

        for (auto& phase : phases)
        {
            InterleavedRun raised {};
            inputs.addFiltered (phase.upTaps, raised);
            shape (raised);
            phase.shaped.write (raised, length);
            phase.shaped.addFiltered (phase.downTaps, sum);
        }

        run = toPrecise (sum);
    }

private:
    /** Every factor-th sample of the raised signal, which meets only every factor-th tap. */
    struct Phase
    {
        std::vector<float> upTaps, downTaps;
        RunHistory shaped;
    };

    RunHistory inputs;
    std::vector<Phase> phases;
};

/** A linear-phase high-pass that rises by 60 dB between 1200 and 2100 Hz. It has an odd number of taps. */
std::vector<double> designClarityFilter (double sampleRate);

/** A Butterworth high-pass of the fourth order. */
class SteepHighPass
{
public:
    void tune (double frequency, double sampleRate) noexcept;
    void reset() noexcept;

    void process (ExciterRun&, size_t length) noexcept;

private:
    RunFilter first, second;
};

/** The level of the louder channel, as the peak of a sine of the same power, smoothed twice at 10 Hz. */
class ExciterLevelFollower
{
public:
    void prepare (double sampleRate) noexcept;
    void reset() noexcept { power = smoothPower = 0.0; }

    /** Never less than a floor, so it can be divided by. */
    RunValues process (const ExciterRun& input, size_t length) noexcept
    {
        RunValues levels {};
        double fast = power, smooth = smoothPower;

        for (size_t i = 0; i < length; ++i)
        {
            const auto squared = input[i] * input[i];
            fast += (std::max (leftOf (squared), rightOf (squared)) - fast) * share;
            smooth += (fast - smooth) * share;
            levels[i] = (float) smooth;
        }

        power = fast;
        smoothPower = smooth;

        for (auto& level : levels)
            level = std::max (std::sqrt (2.0f * level), floor);

        return levels;
    }

    static constexpr float floor = 1.0e-9f;

private:
    double share = 1.0, power = 0.0, smoothPower = 0.0;
};

} // namespace halcyne
