// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"
#include "dsp/SmoothStep.h"

#include <algorithm>
#include <cmath>

namespace halcyne
{

/** Takes an LFO back to the start of its cycle while it is heard. A jump would click, so it runs faster or slower for a
    tenth of a second, whichever way is shorter, and is then where it would be if it had jumped. It changes its speed
    gently: where it moves a delay, a sudden turn of the pitch is a click too. */
class LfoRestart
{
public:
    /** The LFO is at this phase, 0..1. */
    void begin (double phase, double sampleRate) noexcept
    {
        constexpr double seconds = 0.1;
        numRuns = std::max ((int) (seconds * sampleRate / ControlClock::interval), 1);
        run = 0;
        way = (float) (std::round (phase) - phase);
    }

    /** What to add to the phase in the next run of the clock. */
    float next() noexcept
    {
        if (run == numRuns)
            return 0.0f;

        const float before = getShare();
        ++run;
        return way * (getShare() - before);
    }

    /** All that was still to be added, for an LFO that may jump now. */
    float finish() noexcept
    {
        const float before = getShare();
        run = numRuns;
        return way * (1.0f - before);
    }

private:
    /** How much of the way is behind it. */
    float getShare() const noexcept { return smoothStep ((float) run / (float) numRuns); }

    float way = 0.0f;
    int run = 1, numRuns = 1;
};

} // namespace halcyne
