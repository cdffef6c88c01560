// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LongDelayLine.h"
#include "dsp/runs/RunLine.h"

namespace halcyne
{

/** Schroeder's all-pass, which smears a sound in time and leaves its spectrum alone: the diffuser of every reverb.

    With d the delayed sample, v = input + gain * d goes into the line and d - gain * v comes out. The gain lies between
    -1 and 1; the other textbook form is this one with the gain negated.
*/
template <typename Sample>
forcedinline Sample passAll (auto& line, const Sample& input, const Sample& delayed, const auto& gain) noexcept
{
    const auto inner = input + delayed * gain;
    line.write (inner);
    return delayed - inner * gain;
}

/** The all-pass of one channel. */
class Allpass
{
public:
    void setMaximumDelay (int numSamples) { line.setMaximumDelay (numSamples); }

    /** Takes no time, however long the delay is. */
    void reset() noexcept { line.reset(); }

    /** With a delay of whole samples, from 1 on. */
    forcedinline float process (float input, int delay, float gain) noexcept { return passAll (line, input, line.at (delay - 1), gain); }

private:
    LongDelayLine line;
};

/** The all-pass of two channels, a run at a time. No delay is shorter than a run. */
class StereoAllpass
{
public:
    void setMaximumDelay (int numSamples) { line.setMaximumDelay (numSamples); }
    void reset() noexcept { line.reset(); }

    forcedinline WideRun process (const WideRun& input, int delay, const WideRun& gain) noexcept
    {
        return passAll (line, input, read (delay), gain);
    }

    forcedinline WideRun process (const WideRun& input, std::array<int, 2> delaysOfSides, const WideRun& gain) noexcept
    {
        return passAll (line, input, joinSides (read (delaysOfSides[0]), read (delaysOfSides[1])), gain);
    }

private:
    forcedinline WideRun read (int delay) const noexcept { return line.read (std::max (delay, (int) runLength)); }

    RunLine line;
};

} // namespace halcyne
