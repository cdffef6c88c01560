// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"

namespace halcyne
{

/** Follows a level with one time constant on its way up and another on its way down. */
class LevelFollower
{
public:
    /** The level stays where it is. */
    void setTimes (double riseSeconds, double fallSeconds, double sampleRate) noexcept
    {
        setShares (shareOfWay (riseSeconds, sampleRate), shareOfWay (fallSeconds, sampleRate));
    }

    void setShares (float riseShare, float fallShare) noexcept
    {
        rise = riseShare;
        fall = fallShare;
    }

    void reset (float startLevel = 0.0f) noexcept { level = startLevel; }

    /** Takes a magnitude, a power, a gain or decibels: the caller rectifies. */
    float process (float target) noexcept
    {
        level += (target - level) * (target > level ? rise : fall);
        return (float) level;
    }

    float getLevel() const noexcept { return (float) level; }

private:
    double rise = 1.0, fall = 1.0;
    double level = 0.0; // a float would stall short of its target when a time is long
};

} // namespace halcyne
