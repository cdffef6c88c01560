// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/AudioSource.h"
#include "synth/sources/SongPosition.h"

#include <optional>

namespace halcyne
{

/** Finds the sample in a run at which the song passes a line of a grid of beats, for the player's Sync mode. */
class SampleSyncGrid
{
public:
    /** The next run counts as a line, wherever it is. */
    void reset() noexcept { reached.reset(); }

    std::optional<int> findLine (const SourceBlock& block, double beatsPerLine) noexcept
    {
        // A line belongs to the nearest sample, so that rounding in the host's position can't show it twice.
        const double beatsPerSample = block.isPlaying ? block.tempo / 60.0 / block.sampleRate : 0.0;
        const double first = block.ppqPosition + 0.5 * beatsPerSample;
        const double final = first + (block.numSamples - 1) * beatsPerSample;
        const auto cellOf = [beatsPerLine] (double beats) { return std::floor (beats / beatsPerLine); };
        const auto before = std::exchange (reached, final);

        if (! before.has_value() || cellOf (first) > cellOf (*before))
            return 0;

        // Many hosts return to the start when they stop, which is no reason to play.
        if (first < *before - longestPositionSlip)
            return block.isPlaying ? std::optional (0) : std::nullopt;

        reached = std::max (final, *before);

        if (cellOf (final) <= cellOf (*before))
            return {};

        return (int) std::clamp (std::ceil ((cellOf (final) * beatsPerLine - first) / beatsPerSample), 0.0, block.numSamples - 1.0);
    }

private:
    std::optional<double> reached; // the furthest beat since the last jump
};

} // namespace halcyne
