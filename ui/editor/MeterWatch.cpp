// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/MeterWatch.h"

namespace halcyne
{

// Counts idle ticks for input and output separately, and clears a side's peaks while its count is
// above ten.
bool MeterWatch::Activity::hasEnded (const SignalScope& scope) noexcept
{
    constexpr int longestBlock = 10; // in ticks
    idleTicks = std::exchange (numBlocks, scope.getNumBlocks()) == numBlocks ? idleTicks + 1 : 0;
    return idleTicks > longestBlock;
}

void MeterWatch::tick() noexcept
{
    if (output.hasEnded (meters.output))
        meters.output.clearPeaks();

    if (! input.hasEnded (meters.input))
        return;

    // Layers have no count of their own and follow the input.
    meters.input.clearPeaks();
    meters.clearLayerPeaks();
}

} // namespace halcyne
