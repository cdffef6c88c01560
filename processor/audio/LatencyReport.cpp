// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/LatencyReport.h"

namespace halcyne
{

namespace
{
/** Follows the layers that take each other as their source. */
class LayerTotals
{
public:
    LayerTotals (const EngineTopology& patchToUse, LatencyReport& reportToFill) : patch (patchToUse), report (reportToFill) {}

    // Works out a layer's total on the first request and keeps it, so layers can be asked for in
    // any order. slotLatency must be filled in before, since the totals add it up.
    int resolve (int layer) noexcept
    {
        const auto index = (size_t) layer;

        // Adding nothing here ends the recursion. If A and B feed each other and each has 100
        // samples of engines, asking for A gives B a total of 100 and A one of 200.
        if (states[index] == State::resolving)
            return 0; // the layers feed each other in a circle

        if (states[index] == State::unknown)
        {
            states[index] = State::resolving;
            report.layerStart[index] = sourceLatency (patch.getLayer (layer).source);
            report.layerTotal[index] = report.layerStart[index] + enginesLatency (layer);
            states[index] = State::known;
        }

        return report.layerTotal[index];
    }

private:
    enum class State
    {
        unknown,
        resolving,
        known
    };

    int sourceLatency (const SourceSlot& source) noexcept
    {
        if (source.from.type == SourceType::layerOutput)
            return patch.hasLayer (source.from.layer) ? resolve (source.from.layer) : 0;

        return source.object != nullptr ? juce::jmax (0, source.object->getLatencySamples()) : 0;
    }

    int enginesLatency (int layer) const noexcept
    {
        const auto& slots = report.slotLatency[(size_t) layer];
        return std::accumulate (slots.begin(), slots.end(), 0);
    }

    const EngineTopology& patch;
    LatencyReport& report;
    std::array<State, maxLayers> states {};
};
} // namespace

LatencyReport computeLatencyReport (const EngineTopology& patch) noexcept
{
    LatencyReport report;

    for (int i = 0; i < patch.getNumLayers(); ++i)
    {
        const auto& layer = patch.getLayer (i);

        // Their latencies stay at the 0 they were initialised with, in step with
        // LayerRenderer::render, which skips the chain of such a layer.
        if (layer.source.object != nullptr && layer.source.object->isSoloed())
            continue; // its engines don't run

        for (int slot = 0; slot < layer.numEngines; ++slot)
            report.slotLatency[(size_t) i][(size_t) slot] =
                juce::jlimit (0, LatencyReport::maxLatency, layer.engines[(size_t) slot].engine->getLatencySamples());
    }

    LayerTotals totals (patch, report);

    // The latest layer sets the total, and LayerRenderer::finishLayer holds the others back by the
    // difference.
    for (int i = 0; i < patch.getNumLayers(); ++i)
        report.total = juce::jmax (report.total, totals.resolve (i));

    // Each engine was limited alone, but a chain adds up: two engines of 100000 samples make
    // 200000, which is reported as 131071.
    report.total = juce::jmin (report.total, LatencyReport::maxLatency);
    return report;
}

} // namespace halcyne
