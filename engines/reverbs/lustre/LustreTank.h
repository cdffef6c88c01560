// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"
#include "dsp/LongDelayLine.h"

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
    void aim (size_t line, int length, StereoSample swings) noexcept
    {
        lines[line].age = (float) (length - 1); // what was written last is one sample old by then
        lines[line].swings.aim (swings);
    }

    void setFrozen (bool shouldBeFrozen) noexcept;

    // For each sample, in this order.
    Taps read() noexcept;
    void addFrozenTo (Taps& heard) noexcept;
    void write (const Taps&) noexcept;

private:
    struct Line
    {
        LongStereoDelayLine live, frozen;
        float age = 1.0f;
        RampOf<StereoSample> swings;
        StereoSample ages {}; // where the plates read in this sample
    };

    StereoSample readFrozen (const Line&, float age) const noexcept;

    std::array<Line, numLines> lines;
    Taps frozenTaps {};
    bool isFrozen = false, copyRings = false;
    int samplesSinceFreezing = 0;
    float copyGain = 0.0f, fadeInStep = 1.0f, fadeOutStep = 1.0f, seamStep = 1.0f;
};

} // namespace halcyne
