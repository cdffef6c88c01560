// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/runs/RunReading.h"

namespace halcyne
{

/** A long delay of one channel whose length glides, as a tape head would. In each run, read() and then write(). */
class GlidingDelayLine
{
public:
    void prepare (int longestDelay, double glideSeconds, double sampleRate)
    {
        line.setMaximumDelay (longestDelay);
        delay.prepare (glideSeconds, sampleRate);
        reset();
    }

    /** Takes no time, however long the line is. */
    void reset() noexcept
    {
        line.reset();
        delay.reset();
    }

    /** The delay counts from the writing of a sample to its reading, and is never shorter than a run. */
    MonoRun read (double targetDelay) noexcept
    {
        delay.aim (targetDelay);
        return readComingRun (line, delay.next(), delay.get());
    }

    void write (const MonoRun& samples) noexcept { line.write (samples); }

    /** Where it is at the end of the run. */
    double getDelay() const noexcept { return delay.get(); }

private:
    LongDelayLine line;
    RampedGlideOf<double> delay;
};

} // namespace halcyne
