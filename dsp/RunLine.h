// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"
#include "dsp/LongDelayLine.h"

namespace halcyne
{

/** A stereo delay that is longer than a run of a ControlClock. What a run will read is then known at its start, and is
    fetched in one go, two samples at a time; what it writes is put away in one go as well.

    Start every run in one of the ways below; for each sample, read() and then write(). Delays count from the write()
    to the read() of a sample, and a step is added to them before each sample.
*/
class RunLine
{
public:
    static constexpr int runLength = ControlClock::interval;

    void setMaximumDelay (int numSamples)
    {
        line.setMaximumDelay (numSamples);
        reset();
    }

    /** Takes no time, however long the line is. */
    void reset() noexcept
    {
        line.reset();
        done = 0;
    }

    /** With whole samples. */
    void startRun (int delay) noexcept;

    /** Reads between the samples on a smooth curve. */
    void startCubicRun (double delay, double step) noexcept;

    /** Reads between the samples on a straight line, each side at a delay of its own. */
    void startLinearRun (StereoSample delays, StereoSample steps) noexcept;

    /** For a delay that has become too short: this run is read from and written to the plain line instead. */
    void startPlainRun() noexcept { putAway(); }
    LongStereoDelayLine& getPlainLine() noexcept { return line; }

    forcedinline StereoSample read() const noexcept { return Line::unpack (fetched[done]); }
    forcedinline void write (StereoSample sample) noexcept { written[done++] = Line::pack (sample); }

    /** Anywhere else in the line, before this sample's write(). */
    forcedinline StereoSample at (int delay) const noexcept { return line.at (delay - 1 - (int) done); }

private:
    using Line = LongStereoDelayLine;

    void putAway() noexcept { line.write ({ written.data(), std::exchange (done, 0) }); }

    Line line;
    std::array<Line::Stored, runLength> fetched {}, written {};
    size_t done = 0; // samples of this run
};

} // namespace halcyne
