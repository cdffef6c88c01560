// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/EngineTopology.h"

namespace halcyne
{

/** The delay of every engine and layer, in samples. */
struct LatencyReport
{
    static constexpr int maxLatency = 131071;

    std::array<std::array<int, maxEnginesPerLayer>, maxLayers> slotLatency {};
    std::array<int, maxLayers> layerStart {}; // of the signal at the layer's input
    std::array<int, maxLayers> layerTotal {};
    int total = 0; // what the host is told
};

LatencyReport computeLatencyReport (const EngineTopology&) noexcept;

} // namespace halcyne
