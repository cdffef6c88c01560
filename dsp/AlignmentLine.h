// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DelayLine.h"
#include "dsp/SeamSmoother.h"

#include <utility>

namespace halcyne
{

/** Delays a signal so that it meets a later one, and hides the seam when the delay changes. */
class AlignmentLine
{
public:
    static constexpr int shortLength = 16384; // for the delay of one engine
    static constexpr int longLength = 131072; // for that of a whole patch

    /** One without length changes nothing. */
    AlignmentLine() = default;
    explicit AlignmentLine (int length) : line (length) {}

    void clear() noexcept
    {
        line.clear();
        seam.reset();
    }

    void process (float* left, float* right, int numSamples, int delay, double sampleRate) noexcept
    {
        if (std::exchange (lastDelay, delay) != delay)
            seam.markSeam (sampleRate);

        line.process (left, right, numSamples, delay);
        seam.process (left, right, numSamples);
    }

private:
    DelayLine line;
    SeamSmoother seam;
    int lastDelay = 0;
};

} // namespace halcyne
