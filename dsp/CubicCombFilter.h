// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/CubicDelayLine.h"

namespace halcyne
{

/** A comb filter of one channel: a delay of a few milliseconds, fed back, whose pitch may glide. */
class CubicCombFilter
{
public:
    static constexpr double lowestFrequency = 20.0;

    /** Makes room for combs down to the lowest frequency. */
    void prepare (double sampleRate) { line.setMaximumDelay ((int) std::ceil (sampleRate / lowestFrequency)); }

    void reset() noexcept { line.clear(); }

    /** The delay is the sample rate divided by the comb's frequency; it reaches down to 2 samples. */
    float process (float input, float delay, float feedback) noexcept
    {
        const float output = input + feedback * line.read (delay - 1.0f); // the last output is already one sample old
        line.write (output);
        return output;
    }

private:
    CubicDelayLine line;
};

} // namespace halcyne
