// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "bench/BlockBenchmark.h"
#include "bench/EngineBench.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "plugin/transformer/TransformerRegistry.h"
#include "theme/DesignSystem.h"

#include <numbers>

namespace halcyne::fed
{

using Settings = std::vector<CostlySettings::Setting>;

/** An engine that is fed by a function of the time in samples. */
struct FedEngine
{
    // Prepares the engine first and then applies the settings in the order of the list. The engine
    // belongs to this object, and a second prepare() at another rate can follow, as the decay
    // benchmark does.
    FedEngine (const char* id, const Settings& settings) : engine (TransformerRegistry::instance().createTransformer (id))
    {
        engine->prepare (benchSampleRate, benchBlockSize);

        for (const auto& setting : settings)
            engine->setParameter (setting.parameter, setting.value);
    }

    /** Returns the peak of the left output. */
    float play (double seconds, const std::function<float (juce::int64)>& signal)
    {
        // A decaying tail sinks into denormal numbers, whose slow arithmetic would distort the
        // timings.
        const juce::ScopedNoDenormals noDenormals;
        float peak = 0.0f;

        // Time moves on in whole blocks, so a length that is no multiple of a block is rounded up,
        // and a request for a single sample still plays one block.
        for (const auto end = time + (juce::int64) (seconds * benchSampleRate); time < end; time += benchBlockSize)
        {
            for (size_t i = 0; i < input.size(); ++i)
                input[i] = signal (time + (juce::int64) i);

            // Both outputs start as a copy of the input, so the last block's output doesn't come
            // back to the engine through these buffers.
            left = right = input;
            EngineOutput output { left.data(), right.data(), benchBlockSize };
            engine->process ({ .inputLeft = input.data(), .inputRight = input.data(), .numSamples = benchBlockSize }, output);
            peak = std::max (peak, juce::FloatVectorOperations::findMaximum (left.data(), benchBlockSize));
        }

        return peak;
    }

    const std::unique_ptr<AudioTransformer> engine;
    std::array<float, benchBlockSize> input, left, right;
    // Samples played so far. It is not reset between calls of play(), so a signal runs on from one
    // call to the next.
    juce::int64 time = 0;
};

inline float tone (juce::int64 time, double frequency)
{
    return 0.25f * (float) std::sin (2.0 * std::numbers::pi * frequency * (double) time / benchSampleRate);
}

/** One frame of a visualiser that is as busy as it gets, at the scale of the argument. */
inline void busyFrame (benchmark::State& state, const char* id, const Settings& settings)
{
    // Declared before the visualiser, like the engine, so that both are destroyed after it.
    DesignSystem theme;
    FedEngine fed (id, settings);
    const auto visualiser = fed.engine->createVisualiser (theme);
    visualiser->setSize (700, 260);
    juce::Random random (1);

    // 300 frames of at least 0.03 s are 9 s of sound or more, all played before the timing starts.
    for (int frame = 0; frame < 300; ++frame)
    {
        fed.play (0.03, [&] (juce::int64 time) { return tone (time, 440.0) + 0.2f * random.nextFloat() - 0.1f; });
        visualiser->showNextFrame();
    }

    const auto scale = (int) state.range (0);
    juce::Image image (juce::Image::ARGB, scale * visualiser->getWidth(), scale * visualiser->getHeight(), true);

    for (auto _ : state)
    {
        // A new context for each pass, or the scale would multiply with the one before.
        juce::Graphics g (image);
        g.addTransform (juce::AffineTransform::scale ((float) scale));
        visualiser->paintEntireComponent (g, false);
    }
}

} // namespace halcyne::fed
