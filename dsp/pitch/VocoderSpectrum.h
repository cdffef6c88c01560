// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"

#include <cstdint>
#include <span>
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

    /** Starts a frame: nothing has been moved yet. */
    void analyse (std::span<const Bin>) noexcept;

    /** Adds a bin to the one at a place, if there is one, and lets that turn at a frequency, in bins. Of several that
        meet, the loudest sets the frequency: a quiet one beside a note may belong to another. */
    void move (int from, float place, double frequency) noexcept
    {
        if (! (place > -1.0f && place < (float) numBins))
            return;

        const auto to = (size_t) (int) place;
        const float magnitude = found.magnitudes[(size_t) from];
        moved.magnitudes[to] += magnitude;

        if (auto& source = moved.sources[to]; source == noSource || magnitude >= found.magnitudes[(size_t) source])
        {
            source = from;
            moved.steps[to] = wrapped (frequency * quarterTurn);
        }
    }

    /** Moves every bin to a multiple of its frequency. */
    void moveAll (float ratio) noexcept;

    /** Ends a frame whose bins have been moved by about this ratio. */
    void synthesise (std::span<Bin>, float ratio) noexcept;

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

    std::span<const int> findPeaks() noexcept;
    void lockTo (std::span<const int> peaks, float ratio) noexcept;

    std::vector<float> radians;
    std::vector<int> peakList;
    int numBins = 0;
};

} // namespace halcyne
