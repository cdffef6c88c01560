// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/EngineBench.h"

#include "bench/BlockBenchmark.h"
#include "plugin/transformer/TransformerRegistry.h"

using namespace halcyne;

namespace
{
// Runs each registered engine with its default settings, and again with the costly settings that
// other files register. Those files add to this list through RegisteredCostlySettings objects
// while static objects are initialised. The list is a static inside a function, made at first use,
// so the order in which files are initialised doesn't matter. registerEngineBenchmarks reads it
// and must be called after that, before the benchmarks are run.
std::vector<CostlySettings>& allCostlySettings()
{
    static std::vector<CostlySettings> all;
    return all;
}

void run (benchmark::State& state, const juce::String& id, const CostlySettings& costly)
{
    const juce::ScopedNoDenormals noDenormals;
    const auto engine = TransformerRegistry::instance().createTransformer (id);
    engine->prepare (benchSampleRate, benchBlockSize);

    for (const auto& setting : costly.settings)
        engine->setParameter (setting.parameter, setting.value);

    const juce::String moving (costly.moving);
    const auto descriptors = engine->getParameterDescriptors();
    // If no descriptor has this id, range is the end and no parameter moves.
    const auto range = std::find_if (descriptors.begin(), descriptors.end(), [&] (const auto& d) { return d.id == moving; });

    juce::AudioBuffer<float> input (2, benchBlockSize), output (2, benchBlockSize);
    juce::Random random (1);

    for (int channel = 0; channel < 2; ++channel)
        for (int i = 0; i < benchBlockSize; ++i)
            input.setSample (channel, i, random.nextFloat() - 0.5f);

    ProcessContext context;
    context.inputLeft = input.getReadPointer (0);
    context.inputRight = input.getReadPointer (1);
    // The channels are swapped, so the modifier differs from the signal on each side.
    context.modifierLeft = engine->acceptsModifierSource() ? context.inputRight : nullptr;
    context.modifierRight = engine->acceptsModifierSource() ? context.inputLeft : nullptr;
    context.numSamples = benchBlockSize;
    EngineOutput block { output.getWritePointer (0), output.getWritePointer (1), benchBlockSize };
    int blockNumber = 0;

    benchmarkBlock (state,
                    [&] {
                        // The output starts as a copy of the input in each pass, so an engine
                        // doesn't work on its own last result. The copying is timed too.
                        output.copyFrom (0, 0, input, 0, 0, benchBlockSize);
                        output.copyFrom (1, 0, input, 1, 0, benchBlockSize);

                        if (range != descriptors.end())
                            engine->setParameter (moving, range->fromNormalised ((float) (++blockNumber % 16) / 16.0f));

                        engine->process (context, block);
                    });
}
} // namespace

RegisteredCostlySettings::RegisteredCostlySettings (std::initializer_list<CostlySettings> settings)
{
    // Appends, since several files may each bring a list.
    allCostlySettings().insert (allCostlySettings().end(), settings);
}

void registerEngineBenchmarks()
{
    for (const auto& info : TransformerRegistry::instance().getInfos())
        benchmark::RegisterBenchmark ((info.id + "/defaults").toRawUTF8(), run, info.id, CostlySettings {});

    for (const auto& costly : allCostlySettings())
        benchmark::RegisterBenchmark ((juce::String (costly.engineId) + "/costly").toRawUTF8(), run, costly.engineId, costly);
}
