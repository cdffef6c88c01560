// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/RunLine.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

/** The eight lines of two plates, which read them at places of their own, and a frozen copy that rings on beside them.

    Freezing copies nothing, for that would be megabytes on the audio thread. The copy starts empty, and what is older
    than the moment of freezing is read from the live lines, where it lies at the same age.
*/
class LustreTank
{
public:
    static constexpr size_t numLines = 8;
    using Taps = LineRuns<numLines>;

    void prepare (double sampleRate, int newLongestDelay);

    /** What was frozen is lost, until it is thawed and frozen again. */
    void reset() noexcept;

    void setFrozen (bool shouldBeFrozen) noexcept;

    // For each run, in this order.

    /** In samples. The lengths hold at once; the swings get there by the end of the run. */
    forcedinline void read (const std::array<int, numLines>& lengths, const LineSamples<numLines>& swings, Taps& taps) noexcept
    {
        const auto before = std::exchange (hasSwung, true) ? lastSwings : swings;
        steps = (swings - before) * (1.0f / (float) runLength);
        lastSwings = swings;

        for (size_t i = 0; i < numLines; ++i)
            delays.set (i, before.at (i) + (float) lengths[i]);

        for (size_t i = 0; i < numLines; ++i)
            taps[i] = readSides (live[i], i);

        if (copyRings)
            readCopy (lengths);
    }

    forcedinline void addFrozenTo (Taps& heard) const noexcept
    {
        if (copyRings)
            for (size_t i = 0; i < numLines; ++i)
                heard[i] += frozenTaps[i] * copyGains;
    }

    forcedinline void write (const Taps& runs) noexcept
    {
        for (size_t i = 0; i < numLines; ++i)
            live[i].write (runs[i]);

        if (copyRings)
            writeCopy (runs);
    }

private:
    forcedinline WideRun readSides (const RunLine& line, size_t index) const noexcept
    {
        const auto delay = delays.at (index), step = steps.at (index);
        return joinSides (line.readLinear (leftOf (delay), leftOf (step)), line.readLinear (rightOf (delay), rightOf (step)));
    }

    void readCopy (const std::array<int, numLines>& lengths) noexcept;
    void writeCopy (const Taps& liveRuns) noexcept;
    WideRun getTimesSinceFreezing() const noexcept;

    std::array<RunLine, numLines> live, frozen;
    LineSamples<numLines> lastSwings {}, delays {}, steps {}; // the delays are those at the start of this run
    Taps frozenTaps {};
    WideRun copyGains {};
    bool hasSwung = false, isFrozen = false, copyRings = false;
    int samplesSinceFreezing = 0, longestDelay = 0;
    float copyGain = 0.0f, fadeInStep = 1.0f, fadeOutStep = 1.0f, seamStep = 1.0f;
};

} // namespace halcyne
