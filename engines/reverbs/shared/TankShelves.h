// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ShelvingFilter.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

/** A low and a high shelf. In the LineSamples of a tank they make lows and highs ring for longer or shorter. */
template <typename Sample>
class TankShelves
{
public:
    void prepare (double sampleRate) noexcept
    {
        constexpr double lowCorner = 350.0, highCorner = 2000.0;
        lows.setLowShelf (lowCorner, 1.0f, sampleRate);
        highs.setHighShelf (highCorner, 1.0f, sampleRate);

        for (auto* gain : { &lowGain, &highGain })
            gain->prepare (glideSeconds, sampleRate, ControlClock::interval);
    }

    void reset() noexcept { resetAll (lows, highs, lowGain, highGain); }

    /** Call at the start of each run, with factors. */
    void aim (float low, float high) noexcept
    {
        lows.setGains (lowGain.next (low), 1.0f);
        highs.setGains (1.0f, highGain.next (high));
    }

    forcedinline Sample process (const Sample& input) noexcept { return highs.process (lows.process (input)); }

private:
    ShelvingFilter<Sample> lows, highs;
    Glide lowGain, highGain;
};

} // namespace halcyne
