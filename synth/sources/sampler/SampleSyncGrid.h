// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/AudioSource.h"

#include <optional>

namespace halcyne
{

/** Finds the sample in a run at which the song passes a line of a grid of beats, for the player's Sync mode. */
class SampleSyncGrid
{
public:
    /** The next run counts as a line, wherever it is. */
    void reset() noexcept { last.reset(); }

    std::optional<int> findLine (const SourceBlock& block, double beatsPerLine) noexcept
    {
        // A line belongs to the nearest sample, so that rounding in the host's position can't show it twice.
        const double beatsPerSample = block.isPlaying ? block.tempo / 60.0 / block.sampleRate : 0.0;
        const double first = block.ppqPosition + 0.5 * beatsPerSample;
        const double final = first + (block.numSamples - 1) * beatsPerSample;
        const auto cellOf = [beatsPerLine] (double beats) { return std::floor (beats / beatsPerLine); };
        const auto before = std::exchange (last, Run { first, final });

        // Many hosts return to the start when they stop, which is no reason to play.
        if (! before.has_value() || cellOf (first) > cellOf (before->final) || (block.isPlaying && first < before->first))
            return 0;

        if (cellOf (final) <= cellOf (std::max (first, before->final)))
            return {};

        return (int) std::clamp (std::ceil ((cellOf (final) * beatsPerLine - first) / beatsPerSample), 0.0, block.numSamples - 1.0);
    }

private:
    struct Run
    {
        double first, final; // in beats
    };

    std::optional<Run> last;
};

} // namespace halcyne
