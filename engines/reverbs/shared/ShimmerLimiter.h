// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/WideRun.h"

namespace halcyne
{

/** Keeps a shimmer from living on itself, as one does that gives a long tail back at the pitch that it had.

    It lets no more of the tank go to the shimmer than a fading memory of the reverb's input. A shimmer that dies away
    by itself stays below that and is left alone.
*/
class ShimmerLimiter
{
public:
    void prepare (double newSampleRate) noexcept
    {
        constexpr double releaseSeconds = 0.1;
        sampleRate = (float) newSampleRate;
        releaseShare = shareOfWay (releaseSeconds, newSampleRate);
    }

    void reset() noexcept { allowed = level = 0.0f; }

    /** The memory outlasts the tank: it has the time constant of the longest line, and time for a shimmer to climb. */
    void setTank (double longestLineSeconds, float loopGain) noexcept
    {
        constexpr float climbSeconds = 1.0f, longestSeconds = 6.0f;
        fadeShare = 1.0f / (sampleRate * std::min (climbSeconds + (float) longestLineSeconds / (1.0f - loopGain), longestSeconds));
    }

    /** The input is scaled to the most that a healthy tank makes of it. */
    forcedinline WideRun process (const WideRun& input, const WideRun& tankSound) noexcept
    {
        constexpr float least = 1.0e-20f;
        const auto allowances = followPeaks (input, allowed, fadeShare), levels = followPeaks (tankSound, level, releaseShare);
        return tankSound * (allowances / (WideRun::max (levels, allowances) + least));
    }

private:
    static forcedinline WideRun followPeaks (const WideRun& sound, StereoSample& peak, float share) noexcept
    {
        const auto levels = WideRun::max (sound, -sound);
        return makeRun ([&] (size_t i) { return peak = StereoSample::max (levels.at (i), peak - peak * share); });
    }

    float sampleRate = 48000.0f;
    float fadeShare = 1.0f, releaseShare = 1.0f;
    StereoSample allowed {}, level {};
};

} // namespace halcyne
