// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LongDelayLine.h"
#include "dsp/WholeRuns.h"

namespace halcyne
{

/** A run of both channels: left and right of one sample, then of the next. */
using PairRun = std::array<float, 2 * ControlClock::interval>;

/** For each place of a PairRun, how many steps a Ramp has taken by then. */
inline constexpr PairRun stepsInPairRun = [] {
    PairRun steps {};

    for (size_t i = 0; i < steps.size(); ++i)
        steps[i] = (float) (i / 2 + 1);

    return steps;
}();

/** What the line's read() gives at delays that go evenly from the first to the last, several times as fast.

    The line stands still meanwhile, so at the speed of its recording the last delay is 15 less than the first.
*/
MonoRun readRun (const LongDelayLine&, double firstDelay, double lastDelay) noexcept;
PairRun readRun (const LongStereoDelayLine&, double firstDelay, double lastDelay) noexcept;

/** The least delay for readComingRun(). */
inline constexpr double shortestComingDelay = ControlClock::interval + 1;

/** The same for a run that is yet to be written. These delays count from the writing of a sample to its reading. */
auto readComingRun (const auto& line, double firstDelay, double lastDelay) noexcept
{
    return readRun (line,
                    std::max (firstDelay, shortestComingDelay) - 1.0,
                    std::max (lastDelay, shortestComingDelay) - ControlClock::interval);
}

} // namespace halcyne
