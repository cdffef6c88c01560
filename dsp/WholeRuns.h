// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"

#include <array>

namespace halcyne
{

/** The samples of a run of a ControlClock: of one channel, and of left and right. */
using MonoRun = std::array<float, ControlClock::interval>;
using StereoRun = std::array<MonoRun, 2>;

/** A ControlClock for echoes, in which nothing that comes in during a run is heard before the next.

    Such an engine can play a run at its start and record it at its end. It sees whole runs only, however the blocks cut
    them, so all its loops have a fixed length, and it is not a sample late for it.
*/
class WholeRuns
{
public:
    /** The next sample starts a run. */
    void reset() noexcept { done = 0; }

    /** Replaces both channels with the StereoRuns that play() returns, and hands what they held to record(). */
    void process (float* left, float* right, int numSamples, auto&& play, auto&& record) noexcept
    {
        for (int start = 0; start < numSamples;)
        {
            if (done == 0)
                run = play();

            const int count = std::min (ControlClock::interval - done, numSamples - start);
            exchange (left + start, run[0], count);
            exchange (right + start, run[1], count);
            start += count;
            done = (done + count) % ControlClock::interval;

            if (done == 0)
                record (run);
        }
    }

private:
    void exchange (float* samples, MonoRun& side, int count) const noexcept
    {
        if (count < ControlClock::interval) [[unlikely]]
        {
            std::swap_ranges (samples, samples + count, side.begin() + done);
            return;
        }

        const auto output = side;
        std::copy_n (samples, side.size(), side.begin());
        std::ranges::copy (output, samples);
    }

    StereoRun run {}; // input up to where it is done, and output from there on
    int done = 0;
};

} // namespace halcyne
