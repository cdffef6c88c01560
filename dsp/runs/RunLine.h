// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/CubicDelayLine.h"
#include "dsp/runs/WideRun.h"

namespace halcyne
{

/** A stereo delay that is read and written a whole run at a time, and forgets in no time, however long it is.

    In each run, read first and then write(). Delays count from the writing to the reading of a sample, and a step is added
    to them before each sample. One that is not longer than a run reads the run itself, which then has to be put() there
    first; advance() ends such a run.
*/
class RunLine
{
public:
    RunLine() { setMaximumDelay (0); }

    void setMaximumDelay (int numSamples)
    {
        const size_t numRuns = (size_t) numSamples / runLength + 2 * runsInStretch;
        runs.resize (numRuns + runsInStretch);
        length = (int) (numRuns * runLength);
        reset();
    }

    /** A stretch that starts before this silence lies wholly in what has been forgotten. */
    void reset() noexcept
    {
        position = numWritten = 0;

        for (size_t i = 0; i < runsInStretch; ++i)
            write (0.0f);
    }

    forcedinline void write (const WideRun& run) noexcept
    {
        put (run);
        advance();
    }

    forcedinline void put (const WideRun& run) noexcept
    {
        change ([&] (WideRun& stored) { stored = run; });
    }

    forcedinline void put (size_t index, StereoSample sample) noexcept
    {
        change ([&] (WideRun& stored) { stored.set (index, sample); });
    }

    forcedinline void advance() noexcept
    {
        position = position + (int) runLength == length ? 0 : position + (int) runLength;
        numWritten = std::min (numWritten + (int) runLength, length);
    }

    forcedinline WideRun read (int delay) const noexcept { return WideRun::load (stretchFrom (delay)); }

    /** Reads between the samples on a smooth curve. */
    forcedinline WideRun readCubic (double delay, double step) const noexcept { return readBetween<Cubic> (delay, step); }

    /** Reads between the samples on a straight line: cheaper, and a little duller. */
    forcedinline WideRun readLinear (double delay, double step) const noexcept { return readBetween<Linear> (delay, step); }

    /** One sample of the run, on the smooth curve, at a delay of 2 or more. */
    forcedinline StereoSample readCubicAt (size_t index, float delay) const noexcept
    {
        const int whole = (int) delay;
        return Cubic::between (stretchFrom (whole + 2 - (int) index), delay - (float) whole, loadStereo);
    }

private:
    static constexpr size_t runsInStretch = 2; // a run and the neighbours of its samples

    // Each takes the samples from two before the whole delay on.
    struct Cubic
    {
        static forcedinline auto between (const float* from, const auto& fraction, auto load) noexcept -> decltype (load (from))
        {
            return interpolateCubic (load (from + 6), load (from + 4), load (from + 2), load (from), fraction);
        }
    };

    struct Linear
    {
        static forcedinline auto between (const float* from, const auto& fraction, auto load) noexcept -> decltype (load (from))
        {
            return load (from + 4) + (load (from + 2) - load (from + 4)) * fraction;
        }
    };

    /** As a rule a delay stays between the same two whole numbers for a run. Each further one takes another pass. */
    template <typename Curve>
    forcedinline WideRun readBetween (double delay, double step) const noexcept
    {
        constexpr int mostPasses = 4;
        const auto first = (int) (delay + step), last = (int) (delay + (double) runLength * step);
        const int shortest = std::min (first, last), longest = std::max (first, last);

        if (longest - shortest >= mostPasses) [[unlikely]]
            return readOneByOne<Curve> (delay, step);

        auto fractions = countedSamples() * (float) step + (float) (delay - shortest);
        auto run = Curve::between (stretchFrom (shortest + 2), fractions, loadRun);

        for (int whole = shortest + 1; whole <= longest; ++whole)
        {
            fractions = fractions - 1.0f;
            run = WideRun::choose (fractions, 0.0f, run, Curve::between (stretchFrom (whole + 2), fractions, loadRun));
        }

        return run;
    }

    template <typename Curve>
    WideRun readOneByOne (double delay, double step) const noexcept
    {
        return makeRun ([&] (size_t i) {
            const double now = delay + (double) (i + 1) * step;
            const int whole = (int) now;
            return Curve::between (stretchFrom (whole + 2 - (int) i), (float) (now - whole), loadStereo);
        });
    }

    static constexpr auto loadRun = [] (const float* from) { return WideRun::load (from); };

    /** Left and right, side by side, from so many samples before the start of this run on. */
    forcedinline const float* stretchFrom (int age) const noexcept
    {
        static constexpr std::array<float, 2 * runLength * runsInStretch> silence {};
        const int index = position - age;
        return age > numWritten ? silence.data() : runs.front().data() + 2 * (index < 0 ? index + length : index);
    }

    forcedinline void change (auto&& function) noexcept
    {
        const size_t run = (size_t) position / runLength;
        function (runs[run]);

        if (run < runsInStretch)
            function (runs[run + (size_t) length / runLength]);
    }

    std::vector<WideRun> runs;                    // the first ones follow once more at the end, so that no stretch is torn
    int length = 0, position = 0, numWritten = 0; // in samples
};

} // namespace halcyne
