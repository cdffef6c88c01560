// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/services/RealtimeWorkerPool.h"
#include "processor/audio/LayerRenderer.h"

#include <span>

namespace halcyne
{

/** Runs the jobs of the layers, stage after stage: side by side where that pays, else one after the other.

    Waking workers and waiting for them takes longer than a few light layers do, and on a busy machine far longer. So it
    measures what each layer takes.
*/
class StageRunner
{
public:
    StageRunner (LayerRenderer&, RealtimeWorkerPool&);

    void run (const LayerRenderer::Run&, int numLayers) noexcept;

private:
    bool isWorthWorkers (std::span<const int> layers, int numSamples) const noexcept;
    void renderAndMeasure (int layer, int numSamples) noexcept;

    LayerRenderer& renderer;
    RealtimeWorkerPool& pool;
    std::array<float, maxLayers> secondsPerSample {};
};

} // namespace halcyne
