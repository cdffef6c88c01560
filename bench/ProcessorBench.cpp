// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/BlockBenchmark.h"
#include "processor/TransformerProcessor.h"

using namespace halcyne;

/** One block of a patch with so many layers, each with so many LP/HP filters. */
static void patch (benchmark::State& state, Edition edition, int numLayers, int numEngines, bool usesWorkers)
{
    TransformerProcessor processor (edition);
    processor.setRateAndBufferSizeDetails (benchSampleRate, benchBlockSize);
    processor.prepareToPlay (benchSampleRate, benchBlockSize);

    for (int layer = 0; layer < numLayers; ++layer)
    {
        // A new processor already has layer 0, so eight layers take seven calls.
        if (layer > 0)
            processor.addLayer();

        // Fills up to the number instead of adding it, since a layer may start with engines of its
        // own. With 0 nothing is added.
        while (processor.getNumEngines (layer) < numEngines)
            processor.addEngine (layer, "lpf");
    }

    if (! usesWorkers)
        processor.releaseResources(); // the blocks are then rendered on this thread alone

    // At least two channels, because the loop below writes channels 0 and 1 whatever the edition's
    // inputs are.
    juce::AudioBuffer<float> buffer (juce::jmax (2, processor.getTotalNumInputChannels()), benchBlockSize);
    juce::Random random (1);
    juce::MidiBuffer midi;

    benchmarkBlock (state,
                    [&] {
                        // The noise is made anew because processBlock() leaves its output in the
                        // same buffer. Making it is part of the measured time.
                        for (int channel = 0; channel < 2; ++channel)
                            for (int i = 0; i < benchBlockSize; ++i)
                                buffer.setSample (channel, i, random.nextFloat() - 0.5f);

                        processor.processBlock (buffer, midi);
                    });
    processor.releaseResources();
}
// Real time, because the processor time of this thread would leave out what the workers do.
BENCHMARK_CAPTURE (patch, emptyInstrument, Edition::instrument, 1, 0, true)->UseRealTime();
BENCHMARK_CAPTURE (patch, emptyEffect, Edition::effect, 1, 1, true)->UseRealTime();
BENCHMARK_CAPTURE (patch, oneLayerOfEight, Edition::effect, 1, 8, true)->UseRealTime();
BENCHMARK_CAPTURE (patch, eightLayersOfEight, Edition::effect, 8, 8, true)->UseRealTime();
BENCHMARK_CAPTURE (patch, eightLayersOfEightOnOneThread, Edition::effect, 8, 8, false)->UseRealTime();
