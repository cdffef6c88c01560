// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/RealFft.h"

#include <cstdint>
#include <span>
#include <vector>

namespace halcyne
{

/** The bins of a pitch-shifting phase vocoder with four overlapping frames (Flanagan and Golden): how loud each is and how
    fast it turns, as it was found and where its shifter has moved it to.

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

    /** A whole frame in which nothing moves, for next to nothing. The output has the phases of the input again, whatever
        has been done to them before. */
    void pass (std::span<Bin>) noexcept;

    /** Starts a frame: nothing has been moved yet. */
    void analyse (std::span<const Bin>) noexcept;

    /** Lets every bin turn on from the last frame, now that all have been moved. */
    void advance() noexcept;

    /** The phase with which a moved bin belongs to the same note as a louder one: it keeps its distance from that, stretched
        as the bins are (Laroche and Dolson). Left to themselves, the bins of one note drift apart until they cancel.

        The distances are those at the middle of the frame, half a turn for each bin from those at its start: only there do
        the bins of a steady note agree, whatever has been done to their spacing.
    */
    Phase phaseBeside (size_t louder, size_t bin, float ratio) const noexcept
    {
        const auto inMiddle = [&] (size_t k) {
            const auto source = (size_t) moved.sources[k];
            return found.phases[source] + halfTurns (source);
        };
        const auto distance = (std::int32_t) (inMiddle (bin) - inMiddle (louder));
        return moved.phases[louder] + halfTurns (louder) + wrapped ((double) ratio * distance) + halfTurns (bin);
    }

    /** Ends a frame. */
    void synthesise (std::span<Bin>) noexcept;

    struct Found
    {
        std::vector<float> magnitudes;
        std::vector<double> frequencies; // in bins
        std::vector<Phase> phases;
    } found;

    static constexpr int noSource = -1;

    struct Moved
    {
        std::vector<float> magnitudes;
        std::vector<Phase> phases, steps;
        std::vector<int> sources; // which bin sets the speed of each one
    } moved;

private:
    static constexpr Phase halfTurns (size_t count) noexcept { return (Phase) count << 31; }

    void measure (std::span<const Bin>) noexcept;

    std::vector<float> radians;
    std::vector<Bin> lastPassed;
    size_t numBins = 0;
    bool hasPassed = false;
};

} // namespace halcyne
