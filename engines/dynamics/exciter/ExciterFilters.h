// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Biquad.h"
#include "dsp/Oversampler.h"

namespace halcyne
{

// What the exciter's sections are built from.

using ExciterSample = PreciseStereoSample;

/** Both channels at four times the rate, or twice from 88.2 kHz on, through a filter that holds back 100 dB. */
class ExciterOversampler
{
public:
    void prepare (double sampleRate);
    void reset() noexcept;

    int getLatencySamples() const noexcept { return left.getLatencySamples(); }

    template <typename Shaper>
    ExciterSample process (ExciterSample input, Shaper&& shape) noexcept
    {
        return makePreciseStereo (left.process ((float) leftOf (input), shape), right.process ((float) rightOf (input), shape));
    }

private:
    Oversampler left, right;
};

/** A linear-phase high-pass that rises by 60 dB between 1200 and 2100 Hz. It has an odd number of taps. */
std::vector<double> designClarityFilter (double sampleRate);

/** A Butterworth high-pass of the fourth order. */
class SteepHighPass
{
public:
    void tune (double frequency, double sampleRate) noexcept;
    void reset() noexcept;

    ExciterSample process (ExciterSample input) noexcept { return second.process (first.process (input)); }

private:
    Biquad<ExciterSample> first, second;
};

/** The level of the louder channel, as the peak of a sine of the same power, smoothed twice at 10 Hz. */
class ExciterLevelFollower
{
public:
    void prepare (double sampleRate) noexcept;
    void reset() noexcept { power = smoothPower = 0.0; }

    /** Never less than a floor, so it can be divided by. */
    double process (ExciterSample input) noexcept
    {
        const auto squared = input * input;
        power += (std::max (leftOf (squared), rightOf (squared)) - power) * share;
        smoothPower += (power - smoothPower) * share;
        return std::max (std::sqrt (2.0 * smoothPower), floor);
    }

    static constexpr double floor = 1.0e-9;

private:
    double share = 1.0, power = 0.0, smoothPower = 0.0;
};

} // namespace halcyne
