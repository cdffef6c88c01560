// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"
#include "dsp/LongDelayLine.h"

namespace halcyne
{

/** The lines of a feedback delay network, each read at a place that swings around its length.

    aim() every line at the start of each run of a ControlClock; for each sample, read() first and then write().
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
            line.swing = {};
        }
    }

    /** In samples. The length holds at once; the swing, which is added to it, gets there by the end of the run. */
    void aim (size_t line, double length, double swing) noexcept
    {
        lines[line].age = length - 1.0; // what was written last is one sample old by then
        lines[line].swing.aim (swing);
    }

    /** The first so many lines. */
    template <size_t count = numLines>
    forcedinline std::array<StereoSample, count> read() noexcept
    {
        std::array<StereoSample, count> taps;

        for (size_t i = 0; i < count; ++i)
            taps[i] = lines[i].memory.read (lines[i].age + lines[i].swing.next());

        return taps;
    }

    forcedinline void write (size_t line, StereoSample sample) noexcept { lines[line].memory.write (sample); }

private:
    struct Line
    {
        LongStereoDelayLine memory;
        double age = 1.0;
        RampOf<double> swing;
    };

    std::array<Line, numLines> lines;
};

} // namespace halcyne
