// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/EngineRunner.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** An engine with settings that make it do much. */
struct Busy
{
    // The name by which the runner makes the engine. What the settings leave out stays at its
    // default.
    const char* engine;
    std::vector<std::pair<const char*, float>> settings;
};

// Some engines come twice, with settings that lead through different modes.
const Busy busyEngines[] = {
    { "vcf", { { "frequency", 800.0f }, { "resonance", 70.0f }, { "slope", 2.0f } } },
    { "vcf", { { "frequency", 220.0f }, { "resonance", 90.0f }, { "mode", 4.0f } } },
    { "phaser", { { "rate", 3.0f }, { "depth", 80.0f }, { "feedback", 60.0f }, { "stages", 2.0f } } },
    { "chorus", { { "rate", 2.0f }, { "depth", 40.0f }, { "voices", 2.0f }, { "wide", 1.0f } } },
    { "chorus", { { "rate", 2.0f }, { "depth", 40.0f }, { "hyper", 1.0f }, { "hyperdepth", 80.0f } } },
    { "flanger", { { "rate", 1.0f }, { "range", 100.0f }, { "color", 90.0f } } },
};

signals::Signal play (const Busy& busy, const signals::Signal& input, double sampleRate = 48000.0, int blockSize = 512)
{
    // Each call makes a new engine, so two plays start from the same state and differ only in what
    // is passed here.
    EngineRunner runner (busy.engine, sampleRate, blockSize);
    runner.set (busy.settings);
    return runner.process (input);
}
} // namespace

TEST (ModulationEffects, soundTheSameAtAnyBlockSizeAndSampleRate)
{
    for (const auto& busy : busyEngines)
    {
        const auto noise = signals::noise (20000);
        // Blocks of 37 samples do not line up with those of 512, so anything that is updated once
        // per block would show as a difference.
        EXPECT_LT (signals::difference (play (busy, noise, 48000.0, 37), play (busy, noise)), 1.0e-4f) << busy.engine;

        // The level from moment to moment shows the sweep, the feedback and the depth.
        constexpr int numMoments = 40;

        // Sample by sample the rates cannot be compared, so each second is cut into 40 moments of
        // 25 ms and measured by its levels.
        const auto levels = [&] (double sampleRate, double frequency) {
            const int length = (int) sampleRate;
            const auto output = play (busy, signals::sine (frequency, sampleRate, length), sampleRate);
            std::vector<float> result;

            // The first two moments, 50 ms, are left out while the engine starts. The product
            // comes before the division, so at 44100 Hz, where a moment is 1102.5 samples, the
            // starts do not drift.
            for (int i = 2; i < numMoments; ++i)
                result.push_back (output.getRMSLevel (0, i * length / numMoments, length / numMoments));

            return result;
        };

        // The lists have 38 levels at any rate, so they can be compared pair by pair with those at
        // 48000 Hz.
        for (const double frequency : { 300.0, 2000.0 })
            for (const double sampleRate : { 44100.0, 96000.0, 192000.0 })
                EXPECT_THAT (levels (sampleRate, frequency),
                             testing::Pointwise (testing::FloatNear (0.05f), levels (48000.0, frequency)))
                    << busy.engine << ", " << frequency << " Hz at " << sampleRate;
    }
}

TEST (ModulationEffects, switchWithoutAClick)
{
    struct Switch
    {
        const char *engine, *parameter;
        std::vector<float> values;
    };

    auto tone = signals::sine (100.0, 48000.0, 9600), onePeriod = signals::sine (100.0, 48000.0, 480);

    // A quarter of a period is 120 samples. Both signals hold whole periods, so they still join
    // without a step in any order after they are turned.
    for (auto* signal : { &tone, &onePeriod }) // a change at the wave's crest is the hardest
        for (int channel = 0; channel < 2; ++channel)
            std::rotate (signal->getWritePointer (channel),
                         signal->getWritePointer (channel) + 120,
                         signal->getWritePointer (channel) + signal->getNumSamples());

    for (const auto& [engine, parameter, values] : { Switch { "vcf", "mode", { 0.0f, 1.0f, 2.0f, 3.0f, 4.0f, 0.0f } },
                                                     Switch { "vcf", "slope", { 0.0f, 1.0f, 2.0f, 0.0f } },
                                                     Switch { "phaser", "stages", { 0.0f, 2.0f, 1.0f, 0.0f } },
                                                     Switch { "phaser", "feedback", { 30.0f, -100.0f, 100.0f } },
                                                     Switch { "chorus", "voices", { 0.0f, 2.0f, 1.0f, 0.0f } },
                                                     Switch { "chorus", "wide", { 0.0f, 1.0f, 0.0f } },
                                                     Switch { "flanger", "invert", { 0.0f, 1.0f, 0.0f } },
                                                     Switch { "flanger", "matrix", { 0.0f, 1.0f, 0.0f } } })
    {
        // A block is one period of the tone, so each setting arrives at a block's start and at a
        // crest.
        EngineRunner runner (engine, 48000.0, 480);
        signals::Signal whole (2, 0);

        // Hides the function of the same name: here one engine plays on, and each output is added
        // to the end of the whole.
        const auto play = [&] (const signals::Signal& input) {
            const int start = whole.getNumSamples();
            // The last argument keeps what is already there while the buffer grows.
            whole.setSize (2, start + input.getNumSamples(), true);
            const auto output = runner.process (input);

            for (int channel = 0; channel < 2; ++channel)
                whole.copyFrom (channel, start, output, channel, 0, input.getNumSamples());
        };

        // Each change is taken back for a moment, while the fade that it began still runs.
        for (size_t i = 1; i < values.size(); ++i)
            for (const float value : { values[i - 1], values[i], values[i - 1], values[i] })
            {
                runner.set (parameter, value);
                // The new value plays for 20 periods, the old one for a single period. The order
                // is old, new, old, new, so the second new value comes 480 samples after the step
                // back.
                play (juce::exactlyEqual (value, values[i]) ? tone : onePeriod);
            }

        // The first 4800 samples hold the engine's start on a crest, which is a bend of its own.
        // The first change falls into them too, but it comes again at sample 10560.
        EXPECT_LT (signals::sharpestBend (signals::from (whole, 4800)), 0.004f) << engine << ", " << parameter;
    }
}
