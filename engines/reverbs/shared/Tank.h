// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RunLine.h"

#include <optional>

namespace halcyne
{

/** The lines of a feedback delay network, each read at a place that swings around its length.

    aim() every line in use at the start of each run of a ControlClock; for each sample, read() first and then write().
*/
template <size_t numLines>
class Tank
{
public:
    void setMaximumDelay (int numSamples)
    {
        for (auto& line : lines)
            line.memory.setMaximumDelay (numSamples);
    }

    void reset() noexcept
    {
        for (auto& line : lines)
        {
            line.memory.reset();
            line.swing.reset();
        }
    }

    /** In samples, and together longer than a run. The length holds at once; the swing, which is added to it, gets
        there by the end of the run. */
    void aim (size_t line, double length, double swing) noexcept
    {
        const double before = std::exchange (lines[line].swing, swing).value_or (swing);
        lines[line].memory.startCubicRun (length + before, (swing - before) / RunLine::runLength);
    }

    /** The first so many lines. */
    template <size_t count = numLines>
    forcedinline std::array<StereoSample, count> read() const noexcept
    {
        std::array<StereoSample, count> taps;

#pragma GCC unroll 12
        for (size_t i = 0; i < count; ++i)
            taps[i] = lines[i].memory.read();

        return taps;
    }

    forcedinline void write (size_t line, StereoSample sample) noexcept { lines[line].memory.write (sample); }

private:
    struct Line
    {
        RunLine memory;
        std::optional<double> swing;
    };

    std::array<Line, numLines> lines;
};

} // namespace halcyne
