// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"

namespace halcyne
{

/** Turns a tank's feedback down while the tank is too full. */
class TankLimiter
{
public:
    void prepare (double sampleRate) noexcept
    {
        constexpr double releaseSeconds = 0.1;
        releaseShare = shareOfWay (releaseSeconds, sampleRate);
    }

    void reset() noexcept { envelope = 0.0f; }

    /** Takes the RMS of the lines and returns the gain. */
    float next (float level) noexcept
    {
        constexpr float threshold = 0.7f, ratio = 4.0f, kneeStart = 0.35f, kneeEnd = 1.4f;
        envelope = std::max (level, envelope + (level - envelope) * releaseShare);

        if (envelope <= threshold)
            return 1.0f;

        const float fullGain = (threshold + (envelope - threshold) / ratio) / envelope;
        const float knee = std::min ((envelope - kneeStart) / (kneeEnd - kneeStart), 1.0f);
        return 1.0f - (1.0f - fullGain) * knee * knee;
    }

private:
    float envelope = 0.0f, releaseShare = 1.0f;
};

} // namespace halcyne
