// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"

#include <utility>

namespace halcyne
{

/** Takes an LFO back to the start of its cycle while it is heard. A jump would click, so it runs faster or slower for a
    tenth of a second, whichever way is shorter, and is then where it would be if it had jumped. */
class LfoRestart
{
public:
    /** The LFO is at this phase, 0..1. */
    void begin (double phase, double sampleRate) noexcept
    {
        constexpr double seconds = 0.1;
        runsLeft = std::max ((int) (seconds * sampleRate / ControlClock::interval), 1);
        step = (float) ((std::round (phase) - phase) / runsLeft);
    }

    /** What to add to the phase in the next run of the clock. */
    float next() noexcept { return runsLeft > 0 ? (--runsLeft, step) : 0.0f; }

    /** All that was still to be added, for an LFO that may jump now. */
    float finish() noexcept { return step * (float) std::exchange (runsLeft, 0); }

private:
    float step = 0.0f;
    int runsLeft = 0;
};

} // namespace halcyne
