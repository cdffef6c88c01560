// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/SampleMath.h"
#include "dsp/SharedValue.h"

namespace halcyne
{

/** The peak of about one frame of a picture. That of the last block won't do: a block may be a single sample. */
class RecentPeak
{
public:
    /** With a release time it falls slowly to a lower peak. */
    void prepare (double sampleRate, double releaseSeconds = 0.0) noexcept
    {
        constexpr double framesPerSecond = 30.0;
        frameLength = (int) (sampleRate / framesPerSecond);
        releaseShare = shareOfWay (releaseSeconds, sampleRate, frameLength);
        reset();
    }

    void reset() noexcept
    {
        shown = gathered = 0.0f;
        numGathered = 0;
    }

    void add (const float* left, const float* right, int numSamples) noexcept
    {
        gathered = std::max (gathered, samples::peakOf (left, right, numSamples));
        numGathered += numSamples;

        if (numGathered < frameLength)
            return;

        shown = std::max (gathered, std::lerp (get(), gathered, releaseShare));
        gathered = 0.0f;
        numGathered = 0;
    }

    /** For any thread. */
    float get() const noexcept { return shown; }

private:
    SharedValue<float> shown;
    float gathered = 0.0f, releaseShare = 1.0f;
    int numGathered = 0, frameLength = 1;
};

} // namespace halcyne
