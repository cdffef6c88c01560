// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/granular/GrainRecording.h"

namespace halcyne
{

// Prepares and clears the tape, and keeps a ring of peaks beside it, one for each 128 samples,
// which readOutline() condenses into as many values as a picture asks for.
void GrainRecording::prepare()
{
    tape.setMaximumDelay (length - 1);
    reset();
}

void GrainRecording::reset() noexcept
{
    tape.reset();
    shownLength = filled = sincePeak = 0;
    peak = 0.0f;
}

void GrainRecording::publishPeak() noexcept
{
    outline[(size_t) (int) nextPeak] = std::exchange (peak, 0.0f);
    nextPeak = (nextPeak + 1) % numPeaks;
    shownLength = filled;
    sincePeak = 0;
}

void GrainRecording::readOutline (std::span<float> peaks) const noexcept
{
    const auto count = (size_t) (shownLength / samplesPerPeak);
    // Counts back from the slot written next; adding numPeaks first keeps it from going below
    // zero.
    const auto oldest = (size_t) (nextPeak + numPeaks) - count;

    for (size_t i = 0; i < peaks.size(); ++i)
    {
        // Each place gets at least one peak while there are any: two peaks over four places are
        // shown as 0, 0, 1, 1.
        const size_t first = i * count / peaks.size();
        const size_t end = std::min (std::max ((i + 1) * count / peaks.size(), first + 1), count);
        peaks[i] = 0.0f;

        for (size_t p = first; p < end; ++p)
            peaks[i] = std::max (peaks[i], (float) outline[(oldest + p) % numPeaks]);
    }
}

} // namespace halcyne
