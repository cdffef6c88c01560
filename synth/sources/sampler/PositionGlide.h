// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/transformer/ProcessContext.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace halcyne
{

/** The way of a playhead that follows the position knob.

    LFOs, hosts and hands move the knob in steps. The playhead takes as long for each as lay between the last ones, so
    that a steady sweep plays the sample at a steady pace.
*/
class PositionGlide
{
public:
    /** Stands still at a frame. */
    void reset (double frame) noexcept
    {
        *this = {};
        target = frame;
    }

    /** Call when the knob has moved. A way beyond the limit is a jump, unless the last one was as long. Returns true for a
        jump, after which the playhead goes on at its old pace. */
    bool aim (double from, double to, double limit) noexcept
    {
        const double way = to - from;
        const bool jumps = std::abs (way) > limit && std::abs (way - lastWay) > limit;

        target = to;
        lastWay = way;
        samplesLeft = findDuration();

        if (! jumps)
            pace = way / samplesLeft;

        return jumps;
    }

    /** The frame to play now. */
    double next() noexcept
    {
        samplesSinceStep = std::min (samplesSinceStep + 1, longestGlide);

        if (samplesLeft > 0)
            --samplesLeft;
        else
            pace = 0.0;

        return target - pace * samplesLeft;
    }

private:
    static constexpr int longestGlide = 4096;

    /** The longest gap between steps of late, because a hand's are uneven, and some hosts' too. It is forgotten so slowly
        that the pace stays even, and at once after a rest. */
    int findDuration() noexcept
    {
        constexpr double forgottenPerSample = 1.0 / 64.0;
        const int gap = std::exchange (samplesSinceStep, 0);
        const double duration = std::max ({ (double) gap, longestGap - gap * forgottenPerSample, (double) maxRunLength });

        longestGap = gap < longestGlide ? duration : 0.0;
        return (int) duration;
    }

    double target = 0.0, pace = 0.0, lastWay = 0.0, longestGap = 0.0;
    int samplesLeft = 0, samplesSinceStep = 0;
};

} // namespace halcyne
