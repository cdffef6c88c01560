// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SmoothStep.h"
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
        return last = input + difference * smoothStep (x);
    }

    /** The same for a run, which takes no time unless there has been a jump. */
    void process (float* left, float* right, int numSamples) noexcept
    {
        const int numFading = std::min (remaining, numSamples);
        processStereo (left, right, numFading, [this] (StereoSample input) { return process (input); });

        if (numFading < numSamples)
            last = makeStereo (left[numSamples - 1], right[numSamples - 1]);
    }

    /** For a signal that has stopped. */
    void writeRest (float* left, float* right, int numSamples) noexcept
    {
        std::fill_n (left, numSamples, 0.0f);
        std::fill_n (right, numSamples, 0.0f);
        process (left, right, numSamples);
    }

private:
    int length, remaining = 0;
    StereoSample last {}, difference {};
};

} // namespace halcyne
