// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/RunLine.h"
#include "engines/reverbs/shared/ReverbTools.h"

#include <optional>

namespace halcyne
{

/** The lines of a feedback delay network, each read at a place that swings around its length.

    In each run, read() every line that is in use and then write() it.
*/
template <size_t numLines>
class Tank
{
public:
    void setMaximumDelay (int numSamples)
    {
        for (auto& line : lines)
            line.setMaximumDelay (numSamples);
    }

    void reset() noexcept { resetEach (lines, swings); }

    /** In samples, and together longer than a run. The length holds at once; the swing, which is added to it, gets
        there by the end of the run. */
    forcedinline WideRun read (size_t line, double length, double swing) noexcept
    {
        const double before = std::exchange (swings[line], swing).value_or (swing);
        return lines[line].readCubic (length + before, (swing - before) / runLength);
    }

    forcedinline void write (size_t line, const WideRun& run) noexcept { lines[line].write (run); }

private:
    std::array<RunLine, numLines> lines;
    std::array<std::optional<double>, numLines> swings;
};

} // namespace halcyne
