// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/BlockBenchmark.h"
#include "bench/EngineBench.h"
#include "dsp/neural/NeuralModel.h"
#include "tests/support/NeuralModels.h"

using namespace halcyne;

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
    std::ranges::generate (input, [random = SeededRandom()]() mutable { return 0.5f * random.nextBipolar(); });
    benchmarkBlock (state, [&] { model->process (input.data(), output.data(), benchBlockSize); });
}

static void neuralModelLoading (benchmark::State& state, const std::string& text)
{
    for (auto _ : state)
        benchmark::DoNotOptimize (nam::parseModel (text));
}

BENCHMARK_CAPTURE (neuralModel, waveNet, neuralModels::usualWaveNet());
BENCHMARK_CAPTURE (neuralModel, lstm16, neuralModels::lstm (1, 16));
BENCHMARK_CAPTURE (neuralModelLoading, waveNet, neuralModels::usualWaveNet());
BENCHMARK_CAPTURE (neuralModelLoading, lstm16, neuralModels::lstm (1, 16));
