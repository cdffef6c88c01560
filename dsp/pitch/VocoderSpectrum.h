// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

namespace halcyne
{

/** The bins of a pitch-shifting phase vocoder with four overlapping frames (Flanagan and Golden): how loud each is and how
    fast it turns, as it was found and where it has been moved to.

    Phases that are summed up in floats lose their precision, and a steady note turns into noise within a minute. Here
    they are whole numbers that wrap around at a full turn, so they are as exact after an hour as in the first frame.
*/
class VocoderSpectrum
{
public:
    /** A full turn is 2^32. */
    using Phase = std::uint32_t;

    /** How far a sine in the middle of bin 1 turns from one frame to the next. */
    static constexpr double quarterTurn = 0x1.0p30;

    /** How much louder an unshifted signal comes out. The levels of everything that shifts are tuned to it. */
    static constexpr float gain = 3.0f;

    static Phase wrapped (double phase) noexcept { return (Phase) (std::int64_t) phase; }

    explicit VocoderSpectrum (int maxNumBins);

    void reset() noexcept;

    /** Whether nothing has been analysed since the reset, so that the output still has the phases of the input. */
    bool isInStep() const noexcept { return ! hasAnalysed; }

    /** A whole frame in which nothing moves, for next to nothing. Only while it is in step. */
    void pass (std::span<Bin>) noexcept;

    /** Starts a frame: nothing has been moved yet. */
    void analyse (std::span<const Bin>) noexcept;

    /** Moves every bin to a multiple of its frequency. This pulls the bins of a note apart, so beyond an octave up it is
        rough and quiet: the sound of a shimmer. */
    void moveAll (float ratio) noexcept;

    /** Moves each peak to the frequency that the function makes of its own, and the bins around it along with it
        (Laroche and Dolson). A note keeps its shape, and so its level and purity, however far it goes. */
    void movePeaks (auto&& newFrequencyOf) noexcept
    {
        const auto peaks = findPeaks (found.magnitudes);

        for (size_t p = 0, first = 0; p < peaks.size(); ++p)
        {
            const size_t end = endOfPeak (peaks, p);
            const double frequency = found.frequencies[(size_t) peaks[p]];
            moveTogether (std::exchange (first, end), end, frequency, newFrequencyOf (frequency));
        }
    }

    /** Ends a frame. */
    void synthesise (std::span<Bin>) noexcept;

    struct Found
    {
        std::vector<float> magnitudes;
        std::vector<double> frequencies; // in bins
        std::vector<Phase> phases;
    } found;

    struct Moved
    {
        std::vector<float> magnitudes;
        std::vector<Phase> phases, steps;
        std::vector<int> sources;
    } moved;

private:
    static constexpr int noSource = -1;

    void measure (std::span<const Bin>) noexcept;
    void move (size_t from, size_t to, Phase step) noexcept;
    void moveTogether (size_t first, size_t end, double frequency, double newFrequency) noexcept;
    std::span<const int> findPeaks (const std::vector<float>& magnitudes) noexcept;
    size_t endOfPeak (std::span<const int> peaks, size_t index) const noexcept;
    void lockTo (std::span<const int> peaks) noexcept;

    std::vector<float> radians;
    std::vector<int> peakList;
    std::vector<Bin> lastPassed;
    int numBins = 0;
    float stretch = 1.0f; // how far the bins of a note have been pulled apart in this frame
    int peakReach = 1;    // and over how many neighbours its peak then stands
    bool hasPassed = false, hasAnalysed = false;
};

} // namespace halcyne
