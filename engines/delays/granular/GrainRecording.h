// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/RunReading.h"
#include "dsp/SharedValue.h"
#include "dsp/SoftClip.h"

#include <span>

namespace halcyne
{

/** The endless tape that grains are cut from. What is a whole round old is not erased but recorded over.

    A picture of it is made from an outline of its peaks that is kept beside it, so the samples are the audio thread's alone.
*/
class GrainRecording
{
public:
    static constexpr int length = 2160000; // samples

    void prepare();

    /** Takes no time. */
    void reset() noexcept;

    forcedinline void write (StereoSample input) noexcept
    {
        constexpr float keptShare = 0.85f;
        const auto sum = input + tape.at (length - 1) * keptShare;
        const float left = softClip (leftOf (sum)), right = softClip (rightOf (sum));
        tape.write (makeStereo (left, right));
        filled = std::min (filled + 1, length);
        peak = std::max (peak, std::max (std::abs (left), std::abs (right)));

        if (++sincePeak == samplesPerPeak)
            publishPeak();
    }

    /** The newest sample is at a distance of 1; beyond what has been recorded stands the oldest. */
    forcedinline StereoSample read (double distance) const noexcept { return tape.read (std::min (distance, filled - 1.0) - 1.0); }

    /** Whether all is there already that a head will read in the next run, from the first distance to the last. */
    bool holdsRun (double first, double last) const noexcept
    {
        return std::min (first, last) > shortestComingDelay + 1.0 && std::max (first, last) < filled - 1.0;
    }

    /** What read() will give now and after each of the next writes, if holdsRun(). */
    WideRun readAhead (double first, double last) const noexcept { return readComingRun (tape, first, last); }

    /** How many samples it holds. */
    int getFilled() const noexcept { return filled; }

    /** The same, a moment late, for any thread. */
    int getShownLength() const noexcept { return shownLength; }

    /** Changes while it records; for any thread. */
    int getOutlinePosition() const noexcept { return nextPeak; }

    /** Shares all that it holds evenly among the peaks, the oldest first. For any thread. */
    void readOutline (std::span<float> peaks) const noexcept;

private:
    static constexpr int samplesPerPeak = 128, numPeaks = length / samplesPerPeak;
    static_assert (length % samplesPerPeak == 0);

    void publishPeak() noexcept;

    LongStereoDelayLine tape;
    int filled = 0, sincePeak = 0;
    float peak = 0.0f;

    std::vector<SharedValue<float>> outline = std::vector<SharedValue<float>> (numPeaks); // a ring, never resized
    SharedValue<int> nextPeak, shownLength;
};

} // namespace halcyne
