// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/OnePoleLowPass.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

/** Lets the lows or the highs of a reverb stand out, by turning down the rest. A boost inside its loop would make them ring for
    longer, too. */
class TailBoosts
{
public:
    void prepare (double sampleRate) noexcept
    {
        constexpr double lowCorner = 350.0, highCorner = 2000.0;
        upToLows.prepare (lowCorner, sampleRate);
        upToHighs.prepare (highCorner, sampleRate);
        prepareGlides (sampleRate, low, high);
    }

    void reset() noexcept { resetAll (upToLows, upToHighs, low, high); }

    /** Call at the start of each run, with factors of 1 and more. */
    void aim (float lowGain, float highGain) noexcept
    {
        low.aim (lowGain - 1.0f);
        high.aim (highGain - 1.0f);
    }

    forcedinline WideRun process (const WideRun& run) noexcept
    {
        if (low.restsAt (0.0f) && high.restsAt (0.0f))
        {
            for (auto* filter : { &upToLows, &upToHighs })
                filter->settleAt (run.at (runLength - 1)); // about where they would be, should a boost begin

            return run;
        }

        const auto lows = transformed (run, [this] (StereoSample sample) { return upToLows.process (sample); });
        const auto belowHighs = transformed (run, [this] (StereoSample sample) { return upToHighs.process (sample); });
        const auto boosted = run + lows * low.get() + (run - belowHighs) * high.get();
        return boosted / (WideRun::max (low.get(), high.get()) + 1.0f);
    }

private:
    OnePoleLowPass<StereoSample> upToLows, upToHighs;
    RunGlide low, high; // what comes on top
};

} // namespace halcyne
