// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/BlockBenchmark.h"
#include "plugin/TransformerProcessor.h"

using namespace halcyne;

static void emptyPatch (benchmark::State& state, Edition edition)
{
    TransformerProcessor processor (edition);
    processor.setRateAndBufferSizeDetails (benchSampleRate, benchBlockSize);
    processor.prepareToPlay (benchSampleRate, benchBlockSize);
    juce::AudioBuffer<float> buffer (2, benchBlockSize);
    buffer.clear();
    juce::MidiBuffer midi;

    benchmarkBlock (state, [&] { processor.processBlock (buffer, midi); });
    processor.releaseResources();
}
BENCHMARK_CAPTURE (emptyPatch, instrument, Edition::instrument)->UseRealTime();
BENCHMARK_CAPTURE (emptyPatch, effect, Edition::effect)->UseRealTime();
