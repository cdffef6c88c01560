// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

namespace halcyne
{

/** Takes away what lies below some 20 Hz, constant offsets above all. */
template <typename Sample>
class DCBlockerOf
{
public:
    void prepare (double sampleRate, double cutoff = 20.0) noexcept
    {
        decay = (float) (1.0 - juce::MathConstants<double>::twoPi * cutoff / sampleRate);
    }

    void reset() noexcept { lastInput = lastOutput = 0.0f; }

    /** As after a long time at this level. */
    void settleAt (Sample level) noexcept
    {
        lastInput = level;
        lastOutput = Sample {};
    }

    forcedinline Sample process (Sample input) noexcept
    {
        lastOutput = input - lastInput + lastOutput * decay;
        lastInput = input;
        return lastOutput;
    }

private:
    float decay = 0.995f;
    Sample lastInput {}, lastOutput {};
};

using DCBlocker = DCBlockerOf<StereoSample>;

} // namespace halcyne
