// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/WideRun.h"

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

    void reset() noexcept { envelopes = {}; }

    /** Takes the mean square of the lines and returns the gains. */
    forcedinline WideRun process (const WideRun& meanSquares) noexcept
    {
        // Below the threshold it doesn't matter where an envelope is: the level that passes it takes it along at once.
        if (std::max (envelopes[0], envelopes[1]) <= threshold && meanSquares.largest() <= threshold * threshold)
            return 1.0f;

        return makeRun ([&] (size_t i) {
            const auto meanSquare = meanSquares.at (i);
            return makeStereo (next (envelopes[0], std::sqrt (leftOf (meanSquare))), next (envelopes[1], std::sqrt (rightOf (meanSquare))));
        });
    }

private:
    static constexpr float threshold = 0.7f, ratio = 4.0f, kneeStart = 0.35f, kneeEnd = 1.4f;

    float next (float& envelope, float level) const noexcept
    {
        envelope = std::max (level, envelope + (level - envelope) * releaseShare);

        if (envelope <= threshold)
            return 1.0f;

        const float fullGain = (threshold + (envelope - threshold) / ratio) / envelope;
        const float knee = std::min ((envelope - kneeStart) / (kneeEnd - kneeStart), 1.0f);
        return 1.0f - (1.0f - fullGain) * knee * knee;
    }

    std::array<float, 2> envelopes {};
    float releaseShare = 1.0f;
};

} // namespace halcyne
