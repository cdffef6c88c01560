// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RunLine.h"

#include <optional>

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
    using Taps = std::array<StereoSample, numLines>;

    void prepare (double newSampleRate, int longestDelay);

    /** What was frozen is lost, until it is thawed and frozen again. */
    void reset() noexcept;

    /** Call at the start of each run, in samples. The length holds at once; the swings get there by the end of the run. */
    void aim (size_t line, int length, StereoSample swings) noexcept;

    void setFrozen (bool shouldBeFrozen) noexcept;

    // For each sample, in this order.
    forcedinline Taps read() const noexcept
    {
        Taps taps;

#pragma GCC unroll 8
        for (size_t i = 0; i < numLines; ++i)
            taps[i] = lines[i].live.read();

        return taps;
    }

    forcedinline void addFrozenTo (Taps& heard) noexcept
    {
        if (! copyRings)
            return;

        readCopy();

#pragma GCC unroll 8
        for (size_t i = 0; i < numLines; ++i)
            heard[i] += frozenTaps[i] * copyGain;
    }

    forcedinline void write (const Taps& samples) noexcept
    {
#pragma GCC unroll 8
        for (size_t i = 0; i < numLines; ++i)
            lines[i].live.write (samples[i]);

        if (copyRings)
            writeCopy (samples);
    }

private:
    struct Line
    {
        RunLine live;
        LongStereoDelayLine frozen;
        std::optional<StereoSample> swings;
        StereoSample delays {}, steps {}; // of the plates at the start of this run
    };

    void readCopy() noexcept;
    void writeCopy (Taps) noexcept;
    StereoSample readFrozen (const Line&, float delay) const noexcept;

    std::array<Line, numLines> lines;
    Taps frozenTaps {};
    bool isFrozen = false, copyRings = false;
    int samplesSinceFreezing = 0, samplesOfRun = 0;
    float copyGain = 0.0f, fadeInStep = 1.0f, fadeOutStep = 1.0f, seamStep = 1.0f;
};

} // namespace halcyne
