// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/EngineBench.h"

#include "bench/BlockBenchmark.h"
#include "plugin/transformer/TransformerRegistry.h"

using namespace halcyne;

namespace
{
struct Setting
{
    const char* parameter;
    float value;
};

struct CostlySettings
{
    const char* engineId;
    std::vector<Setting> settings;
    const char* moving = nullptr; // a parameter that changes with every block
};

const std::vector<CostlySettings> costlySettings {
    { "lpf", { { "slope", 3.0f }, { "resonance", 50.0f } }, "cutoff" },
    { "vcf", { { "slope", 2.0f }, { "resonance", 50.0f } }, "frequency" },
    { "phaser", { { "stages", 2.0f }, { "feedback", 90.0f } }, "depth" },
    { "chorus", { { "voices", 2.0f }, { "wide", 1.0f }, { "hyper", 1.0f }, { "hyperdepth", 100.0f } }, "tone" },
    { "flanger", { { "color", 100.0f }, { "range", 100.0f } }, "manual" },
    { "parametriceq", { { "lo_gain", 12.0f }, { "hi_gain", 12.0f } }, "mid_freq" },
    { "octave_filter", { { "mode", 1.0f }, { "drive", 50.0f }, { "clip", 50.0f } }, "Q" },
};

void run (benchmark::State& state, const juce::String& id, const CostlySettings& costly)
{
    const juce::ScopedNoDenormals noDenormals;
    const auto engine = TransformerRegistry::instance().createTransformer (id);
    engine->prepare (benchSampleRate, benchBlockSize);

    for (const auto& setting : costly.settings)
        engine->setParameter (setting.parameter, setting.value);

    const juce::String moving (costly.moving);
    const auto descriptors = engine->getParameterDescriptors();
    const auto range = std::find_if (descriptors.begin(), descriptors.end(), [&] (const auto& d) { return d.id == moving; });

    juce::AudioBuffer<float> input (2, benchBlockSize), output (2, benchBlockSize);
    juce::Random random (1);

    for (int channel = 0; channel < 2; ++channel)
        for (int i = 0; i < benchBlockSize; ++i)
            input.setSample (channel, i, random.nextFloat() - 0.5f);

    ProcessContext context;
    context.inputLeft = input.getReadPointer (0);
    context.inputRight = input.getReadPointer (1);
    context.numSamples = benchBlockSize;
    EngineOutput block { output.getWritePointer (0), output.getWritePointer (1), benchBlockSize };
    int blockNumber = 0;

    benchmarkBlock (state,
                    [&]
                    {
                        output.copyFrom (0, 0, input, 0, 0, benchBlockSize);
                        output.copyFrom (1, 0, input, 1, 0, benchBlockSize);

                        if (range != descriptors.end())
                            engine->setParameter (moving, range->fromNormalised ((float) (++blockNumber % 16) / 16.0f));

                        engine->process (context, block);
                    });
}
} // namespace

void registerEngineBenchmarks()
{
    for (const auto& info : TransformerRegistry::instance().getInfos())
        benchmark::RegisterBenchmark ((info.id + "/defaults").toRawUTF8(), run, info.id, CostlySettings {});

    for (const auto& costly : costlySettings)
        benchmark::RegisterBenchmark ((juce::String (costly.engineId) + "/costly").toRawUTF8(), run, costly.engineId, costly);
}
