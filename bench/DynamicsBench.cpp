// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/BlockBenchmark.h"
#include "bench/EngineBench.h"
#include "bench/PaintBenchmark.h"
#include "dsp/neural/NeuralModel.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "plugin/transformer/TransformerRegistry.h"
#include "tests/support/NeuralModels.h"
#include "theme/DesignSystem.h"

using namespace halcyne;

// Registers costly settings for engines of dynamics, colour and stereo placement, and adds
// benchmarks for neural models and for visualisers. The models are timed twice, once while
// processing blocks and once while being parsed from text. For a visualiser, the engine first
// processes a stretch of sound, and then only the drawing is timed. An entry with empty settings
// still has a parameter that moves during its run.
static const RegisteredCostlySettings dynamics {
    { "tapesim", { { "drive", 100.0f }, { "wow", 100.0f }, { "flutter", 100.0f }, { "noise", 50.0f } }, "speed" },
    { "compressor", { { "thresh", -60.0f }, { "knee", 24.0f } }, "makeup" },
    { "noisegate", { { "threshold", -6.0f }, { "hold", 0.0f } }, "release" },
    { "exciter", { { "clarity", 100.0f }, { "demud", 100.0f }, { "auto_gain", 1.0f } }, "high_tune" },
    { "bitfold", { { "amount", 100.0f } }, "shape" },
    { "levelpan", {}, "pan" },
    { "binaural", {}, "azimuth" },
    { "stereowidener", {}, "xover" },
    { "autopan", { { "rate", 20.0f } }, "depth" },
};

static void neuralModel (benchmark::State& state, const std::string& text)
{
    const juce::ScopedNoDenormals noDenormals;
    const auto model = nam::parseModel (text);
    std::array<float, benchBlockSize> input, output;
    // The generator lives inside the lambda and keeps its state from call to call, hence mutable.
    // The model then gets this same block in each pass.
    std::ranges::generate (input, [random = SeededRandom()]() mutable { return 0.5f * random.nextBipolar(); });
    benchmarkBlock (state, [&] { model->process (input.data(), output.data(), benchBlockSize); });
}

static void neuralModelLoading (benchmark::State& state, const std::string& text)
{
    // DoNotOptimize keeps the unused result from being optimised away. The time includes the
    // destruction of the model, as it is a temporary.
    for (auto _ : state)
        benchmark::DoNotOptimize (nam::parseModel (text));
}

/** One frame of a visualiser whose engine has heard a tone with noise on it. */
static void dynamicsFrame (benchmark::State& state, const char* id, const ParameterValues& values)
{
    DesignSystem theme;
    const auto engine = TransformerRegistry::instance().createTransformer (id);
    const auto visualiser = engine->createVisualiser (theme);
    visualiser->setSize (700, 260);

    for (const auto& [parameter, value] : values)
        engine->setParameter (parameter, value);

    // About 0.68 seconds at 48 kHz, processed as one block, so prepare has to be told this length
    // too.
    constexpr int length = 32768;
    SeededRandom random;
    std::vector<float> input;

    // A step of 0.03 radians is a tone of about 229 Hz at 48 kHz.
    for (int i = 0; i < length; ++i)
        input.push_back (0.4f * std::sin (0.03f * (float) i) + 0.05f * random.nextBipolar());

    // Copies, because process writes into them while the context still points at the untouched
    // input.
    auto left = input, right = input;
    EngineOutput output { left.data(), right.data(), length };
    engine->prepare (benchSampleRate, length);
    engine->process ({ .inputLeft = input.data(), .inputRight = input.data(), .numSamples = length }, output);
    // No more sound is processed from here on; between paints, only showNextFrame is called.
    benchmarkPaint (state, *visualiser, [&] { visualiser->showNextFrame(); });
}

BENCHMARK_CAPTURE (dynamicsFrame, tapesim, "tapesim", {});
BENCHMARK_CAPTURE (dynamicsFrame, compressor, "compressor", {});
BENCHMARK_CAPTURE (dynamicsFrame, exciter, "exciter", {});
BENCHMARK_CAPTURE (dynamicsFrame, binaural, "binaural", {});
// One engine in two modes, told apart by the name of the capture.
BENCHMARK_CAPTURE (dynamicsFrame, crush, "bitfold", { { "mode", 1.0f }, { "amount", 50.0f } });
BENCHMARK_CAPTURE (dynamicsFrame, reduce, "bitfold", { { "mode", 2.0f }, { "amount", 70.0f } });
BENCHMARK_CAPTURE (neuralModel, waveNet, neuralModels::usualWaveNet());
BENCHMARK_CAPTURE (neuralModel, lstm16, neuralModels::lstm (1, 16));
BENCHMARK_CAPTURE (neuralModelLoading, waveNet, neuralModels::usualWaveNet());
BENCHMARK_CAPTURE (neuralModelLoading, lstm16, neuralModels::lstm (1, 16));
