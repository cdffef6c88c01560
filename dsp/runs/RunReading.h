// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LongDelayLine.h"
#include "dsp/runs/WideRun.h"

namespace halcyne
{

/** What the line's read() gives at delays that go evenly from the first to the last, several times as fast.

    The line stands still meanwhile, so at the speed of its recording the last delay is 15 less than the first.
*/
MonoRun readRun (const LongDelayLine&, double firstDelay, double lastDelay) noexcept;
WideRun readRun (const LongStereoDelayLine&, double firstDelay, double lastDelay) noexcept;

/** The least delay for readComingRun(). */
inline constexpr double shortestComingDelay = runLength + 1;

/** The same for a run that is yet to be written. These delays count from the writing of a sample to its reading. */
auto readComingRun (const auto& line, double firstDelay, double lastDelay) noexcept
{
    return readRun (line,
                    std::max (firstDelay, shortestComingDelay) - 1.0,
                    std::max (lastDelay, shortestComingDelay) - runLength);
}

} // namespace halcyne
