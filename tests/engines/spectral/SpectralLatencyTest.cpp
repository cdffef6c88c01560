// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/engines/spectral/SpectralSignals.h"

using namespace halcyne;
using namespace spectralTests;

// Compares the latency that engines report with the delay they really have. A single impulse shows
// it for engines that can pass their input through; for the resonators, noise shows only that
// nothing comes out too early. The last test changes the frame size, and with it the delay, while
// a tone plays, and looks for breaks in the joined output.
TEST (SpectralLatency, isWhereAnImpulseComesOutInMidAndSide)
{
    struct Case
    {
        const char* id;
        Settings settings;
        int latency;
    };

    const Case cases[] {
        { "ringmod", {}, 0 },
        { "spectralmorph", { { "side", 100.0f } }, 4096 },
        { "vocoder", { { "side", 100.0f } }, 4096 },
        { "liveconvolve", { { "side", 100.0f } }, 4096 },
        { "spectralgate", { { "side", 100.0f } }, 4096 },
        { "spectralstyle", { { "side", 100.0f } }, 2048 },
        { "crosssynthesis", { { "morph", 0.0f } }, 4096 + 240 },
        { "crosssynthesis", { { "morph", 0.0f }, { "fftsize", 0.0f }, { "mode", 2.0f } }, 512 + 240 },
        { "aperture", { { "lo", 20.0f }, { "hi", 20000.0f } }, 2048 },
        { "flow", { { "mix", 0.0f } }, 8192 },
        { "filament", {}, 4096 },
        { "filament", { { "mix", 50.0f } }, 4096 },
    };

    for (const auto& each : cases)
    {
        constexpr int start = 5000;
        auto input = signals::silence (16000);
        // An impulse on the left alone is half mid and half side. If both come out together, they
        // add up to 1 on the left and cancel on the right. If one came later, each channel would
        // show 0.5 and fail both limits below.
        input.setSample (0, start, 1.0f);

        EngineRunner runner (each.id);
        runner.set (each.settings);
        EXPECT_EQ (runner.engine->getLatencySamples(), each.latency) << each.id;

        const auto output = runner.process (input, noModifier);
        EXPECT_GT (output.getSample (0, start + each.latency), 0.8f) << each.id;
        EXPECT_LT (output.getMagnitude (1, 0, output.getNumSamples()), 0.15f) << each.id;
    }
}

TEST (SpectralLatency, nothingLeavesTheResonanceFieldEarlier)
{
    for (int block = 0; block < 5; ++block)
    {
        EngineRunner runner ("resonance_field");
        runner.set ("stft_block", (float) block);
        const int latency = runner.engine->getLatencySamples();
        // The five sizes give 256, 512, 1024, 2048 and 4096 samples.
        EXPECT_EQ (latency, 256 << block);

        // A frame spreads what it hears over its whole length, and resonators answer a hop later.
        const auto output = runner.process (signals::noise (3 * latency));
        EXPECT_EQ (output.getMagnitude (0, latency / 2), 0.0f);
        // The arguments are a start and a length, so this looks at the second third of the output.
        EXPECT_GT (output.getMagnitude (latency, latency), 0.01f);
    }
}

TEST (SpectralLatency, changesWithoutAClick)
{
    for (const auto& [id, size, settings] :
         { std::tuple<const char*, const char*, Settings> { "crosssynthesis", "fftsize", { { "morph", 0.0f } } },
           { "resonance_field", "stft_block", { { "harm_count", 1.0f }, { "decay", 10.0f } } } })
    {
        EngineRunner runner (id);
        runner.set (settings);
        const auto tone = signals::sine (261.0, rate, 36000);
        auto output = tone;

        for (int start = 0; start < 36000; start += 12000)
        {
            signals::Signal piece (output.getArrayOfWritePointers(), 2, start, 12000), copy;
            // The piece refers to the output's own memory, so the engine gets a copy and its
            // result is then written back into place.
            copy.makeCopyOf (piece);
            const auto played = runner.process (copy, noModifier);

            for (int channel : { 0, 1 })
                piece.copyFrom (channel, 0, played, channel, 0, 12000);

            // The size changes at samples 12000 and 24000. Both lie in the stretch checked below,
            // which leaves out the first 10000 samples and the onset in them.
            runner.set (size, start == 0 ? 2.0f : 3.0f);
        }

        EXPECT_LT (signals::sharpestBend (signals::from (output, 10000)), 0.005f) << id;
        EXPECT_GT (lastRms (output, 4000), 0.1f) << id;
    }
}
