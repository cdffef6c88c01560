// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ShelvingFilter.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

/** A low and a high shelf in each of a tank's lines, which make lows and highs ring for longer or shorter. */
template <size_t numLines>
class TankShelves
{
public:
    void prepare (double sampleRate) noexcept
    {
        constexpr double lowCorner = 350.0, highCorner = 2000.0;

        for (size_t line = 0; line < lows.size(); ++line)
        {
            lows[line].setLowShelf (lowCorner, 1.0f, sampleRate);
            highs[line].setHighShelf (highCorner, 1.0f, sampleRate);
        }

        prepareGlides (sampleRate, lowGain, highGain);
    }

    void reset() noexcept
    {
        resetEach (lows, highs);
        resetAll (lowGain, highGain);
    }

    /** Call at the start of each run, with factors. */
    void aim (float low, float high) noexcept
    {
        lowGain.aim (low);
        highGain.aim (high);

        for (size_t line = 0; line < lows.size(); ++line)
        {
            lows[line].setGains (lowGain.get(), 1.0f);
            highs[line].setGains (1.0f, highGain.get());
        }
    }

    forcedinline StereoSample process (size_t line, StereoSample input) noexcept
    {
        return highs[line].process (lows[line].process (input));
    }

private:
    std::array<ShelvingFilter<StereoSample>, numLines> lows, highs;
    RampedGlide lowGain, highGain;
};

} // namespace halcyne
