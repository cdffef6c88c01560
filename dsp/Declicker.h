// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

namespace halcyne
{

/** Takes the click out of a jump in a signal: the output goes on from where it was, and the difference fades away. */
class Declicker
{
public:
    explicit Declicker (int numSamples) noexcept : length (numSamples) {}

    void reset() noexcept { *this = Declicker (length); }

    /** The next sample doesn't go on from the last one. */
    void markJump() noexcept { remaining = length + 1; }

    bool isFading() const noexcept { return remaining > 0; }

    forcedinline StereoSample process (StereoSample input) noexcept
    {
        if (remaining == 0) [[likely]]
            return last = input;

        if (remaining > length)
            difference = last - input;

        const float x = (float) --remaining / (float) length;
        return last = input + difference * (x * x * (3.0f - 2.0f * x));
    }

    /** For a signal that has stopped. */
    void writeRest (float* left, float* right, int numSamples) noexcept
    {
        for (int i = 0; i < numSamples; ++i)
        {
            const auto rest = process ({});
            left[i] = leftOf (rest);
            right[i] = rightOf (rest);
        }
    }

private:
    int length, remaining = 0;
    StereoSample last {}, difference {};
};

} // namespace halcyne
