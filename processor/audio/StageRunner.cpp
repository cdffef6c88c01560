// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/StageRunner.h"

#include <chrono>

namespace halcyne
{

// Renders the layers of one run stage after stage. run() gathers the layers of a stage and renders
// them on the pool or, one by one, on the calling thread, as isWorthWorkers() decides from the
// costs that renderAndMeasure() noted in earlier runs. With no measurement yet, the costs are zero
// and the calling thread does the work.
StageRunner::StageRunner (LayerRenderer& rendererToUse, RealtimeWorkerPool& poolToUse) : renderer (rendererToUse), pool (poolToUse) {}

void StageRunner::run (const LayerRenderer::Run& run, int numLayers) noexcept
{
    const int numStages = renderer.startRun (run);

    for (int stage = 0; stage < numStages; ++stage)
    {
        std::array<int, maxLayers> layers;
        int numJobs = 0;

        for (int i = 0; i < numLayers; ++i)
            if (renderer.getStage (i) == stage)
                layers[(size_t) numJobs++] = i;

        auto job = [&] (int index) { renderAndMeasure (layers[(size_t) index], run.numSamples); };

        // A single layer leaves nothing to decide, so it's rendered unmeasured and keeps its old
        // cost.
        if (numJobs == 1)
            renderer.render (layers[0]);
        else if (isWorthWorkers (std::span (layers).first ((size_t) numJobs), run.numSamples))
            pool.parallelFor (numJobs, job);
        else
            for (int i = 0; i < numJobs; ++i)
                job (i);
    }
}

bool StageRunner::isWorthWorkers (std::span<const int> layers, int numSamples) const noexcept
{
    constexpr float secondsForWakingWorkers = 100.0e-6f;
    float all = 0.0f, longest = 0.0f;

    for (const int layer : layers)
    {
        all += secondsPerSample[(size_t) layer];
        longest = std::max (longest, secondsPerSample[(size_t) layer]);
    }

    // Workers save at best everything but the longest job. Costs of 0.4, 0.3 and 0.2 µs per sample
    // over 256 samples save 128 µs, which pays; over 128 samples they save 64 µs, which doesn't.
    return (all - longest) * (float) numSamples > secondsForWakingWorkers;
}

void StageRunner::renderAndMeasure (int layer, int numSamples) noexcept
{
    constexpr float rememberedSamples = 8192.0f; // spectral engines do their work in one run of many
    const auto start = std::chrono::steady_clock::now();
    renderer.render (layer);
    const std::chrono::duration<float> taken = std::chrono::steady_clock::now() - start;

    auto& cost = secondsPerSample[(size_t) layer];
    // A running average weighted by run length: 256 samples move the cost 1/32 of the way to the
    // new measurement.
    cost += (taken.count() - cost * (float) numSamples) / rememberedSamples;
}

} // namespace halcyne
