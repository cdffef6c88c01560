// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/LongDelayLine.h"

namespace halcyne
{

/** A long delay of one channel whose length glides, as a tape head would.

    Most of the time the length rests. What a run of a ControlClock will read is then fetched at its start, several samples
    at a time, and what it writes is put away in one go. Start every run with aim(); for each sample, read() and then write().
*/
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
        done = 0;
    }

    /** The delay counts from the write() to the read() of a sample. */
    void aim (double targetDelay) noexcept
    {
        line.write ({ written.data(), std::exchange (done, 0) });

        const double before = delay.get();
        delay.aim (targetDelay);
        isFetched = juce::exactlyEqual (delay.get(), before) && fetch (before - 1.0);
    }

    /** Where it will be at the end of the run. */
    double getDelay() const noexcept { return delay.get(); }

    /** What was written last is one sample old by now. */
    forcedinline float read() noexcept { return isFetched ? fetched[done] : line.read (delay.next() - 1.0); }

    forcedinline void write (float sample) noexcept
    {
        if (isFetched)
            written[done++] = sample;
        else
            line.write (sample);
    }

private:
    static constexpr int runLength = ControlClock::interval;
    using Run = std::array<float, runLength>;

    /** False when the samples are not all there, side by side. */
    bool fetch (double age) noexcept
    {
        const int whole = (int) age;
        const auto t = (float) (age - whole);
        const float* from = line.findStretch (whole + 2, runLength + 3);

        if (from == nullptr)
            return false;

        Run run; // the compiler knows that this is no part of the line, and so may use vector instructions

        for (size_t i = 0; i < run.size(); ++i)
            run[i] = interpolateCubic (from[i + 3], from[i + 2], from[i + 1], from[i], t);

        fetched = run;
        return true;
    }

    LongDelayLine line;
    RampedGlideOf<double> delay;
    Run fetched {}, written {};
    size_t done = 0; // samples of this run
    bool isFetched = false;
};

} // namespace halcyne
