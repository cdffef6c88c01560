// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"

namespace halcyne
{

/** The gain with which a channel swells in after each rest. */
class LustreBloom
{
public:
    void prepare (double newSampleRate) noexcept
    {
        constexpr double attackSeconds = 0.00103, releaseSeconds = 0.0417, restSeconds = 0.2;
        sampleRate = (float) newSampleRate;
        attackShare = shareOfWay (attackSeconds, newSampleRate);
        releaseShare = shareOfWay (releaseSeconds, newSampleRate);
        restLength = (int) (restSeconds * newSampleRate);
    }

    void reset() noexcept
    {
        envelope = 0.0f;
        missing = 1.0f;
        samplesOfSilence = 0;
    }

    /** 0..1, for a time constant of 0.05 to 1.5 seconds. */
    void setAmount (float amount) noexcept { swellShare = 1.0f / ((0.05f + 1.45f * amount) * sampleRate); }

    float next (float input) noexcept
    {
        constexpr float silence = 0.0001f;
        const float level = std::abs (input);
        envelope += (level - envelope) * (level > envelope ? attackShare : releaseShare);
        samplesOfSilence = envelope < silence ? std::min (samplesOfSilence + 1, restLength) : 0;

        if (samplesOfSilence == restLength)
            missing = 1.0f;

        missing -= missing * swellShare;
        return 1.0f - missing;
    }

private:
    float sampleRate = 48000.0f;
    float attackShare = 1.0f, releaseShare = 1.0f, swellShare = 1.0f;
    float envelope = 0.0f;
    float missing = 1.0f; // of the full gain; the gain itself would be stopped short of 1 by rounding
    int restLength = 1, samplesOfSilence = 0;
};

} // namespace halcyne
