// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/LatencyLines.h"

namespace halcyne
{

// Pairs each line with the length the patch calls for, 0 where the layer or engine is absent or
// the engine takes no modifier. It walks every place up to maxLayers and maxEnginesPerLayer, not
// just the occupied ones, so that ensure also finds the lines that have to go.
template <typename Function>
void LatencyLines::forEachLine (const EngineTopology& patch, Function&& function)
{
    for (int layer = 0; layer < maxLayers; ++layer)
    {
        auto& own = lines[(size_t) layer];
        function (own.output, patch.hasLayer (layer) ? longLength : 0);

        for (int slot = 0; slot < maxEnginesPerLayer; ++slot)
        {
            const auto* place = patch.findSlot (layer, slot);
            const bool takesModifier = place != nullptr && place->engine->acceptsModifierSource();

            function (own.dry[(size_t) slot], place != nullptr ? dryLength : 0);
            function (own.modifier[(size_t) slot], takesModifier ? longLength : 0);
        }
    }
}

void LatencyLines::ensure (const EngineTopology& patch, const juce::CriticalSection& callbackLock)
{
    struct Exchange
    {
        DelayLine* place;
        DelayLine line;
    };

    // Declared before the lock, so it is destroyed after the lock is released. The old lines are
    // swapped into it, and that order frees them outside the lock.
    std::vector<Exchange> exchanges;

    forEachLine (patch,
                 [&] (DelayLine& line, int length)
                 {
                     // A line that already has the right length is left alone and keeps its sound.
                     if (line.getLength() != length)
                         exchanges.push_back ({ &line, length > 0 ? DelayLine (length) : DelayLine() });
                 });

    if (exchanges.empty())
        return;

    const juce::ScopedLock audioLock (callbackLock);

    for (auto& exchange : exchanges)
        std::swap (*exchange.place, exchange.line);
}

void LatencyLines::layerWasRemoved (int layer) noexcept
{
    // The removed layer's lines go to the last place and the later ones move down by one: of 0, 1,
    // 2, 3 with 1 removed, the order becomes 0, 2, 3, 1. Nothing is freed here.
    std::rotate (lines.begin() + layer, lines.begin() + layer + 1, lines.end());
}

void LatencyLines::clear() noexcept
{
    for (auto& layer : lines)
    {
        layer.output.clear();

        for (auto& line : layer.dry)
            line.clear();

        for (auto& line : layer.modifier)
            line.clear();
    }
}

} // namespace halcyne
