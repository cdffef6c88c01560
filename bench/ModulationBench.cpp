// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/BlockBenchmark.h"
#include "processor/TransformerProcessor.h"

using namespace halcyne;

/** The modulation of one block with so many routes, from sources of all kinds, a third of them slewed. */
static void modulation (benchmark::State& state)
{
    TransformerProcessor processor (Edition::instrument);
    auto& engine = processor.getModulation();
    engine.prepare (benchSampleRate, benchBlockSize);

    for (int i = 0; i < state.range (0); ++i)
        engine.addRoute ({ .sourceKind = (ModulationKind) (i % 4),
                           .sourceIndex = i / 4 % 4,
                           .targetSlot = i % 430,
                           .depth = 0.1f,
                           .viaKind = i % 3 == 0 ? ModulationKind::smooth : ModulationKind::lfo,
                           .viaAmount = 0.5f });

    const ModulatorBlockContext context { .tempoBpm = 120.0, .sampleRate = benchSampleRate, .numSamples = benchBlockSize };
    benchmarkBlock (state, [&] { engine.process (context, processor.getHostParameters()); });
}
BENCHMARK (modulation)->Arg (0)->Arg (32)->Arg (512);
