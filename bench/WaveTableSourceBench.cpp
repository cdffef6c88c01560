// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/BlockBenchmark.h"
#include "synth/sources/noise/NoiseSource.h"
#include "synth/sources/particles/ParticleEngine.h"
#include "synth/sources/wavetables/BandLimitedTables.h"
#include "synth/sources/wavetables/HarmonicAnalysis.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"

using namespace halcyne;

namespace
{
void benchmarkSource (benchmark::State& state, AudioSource& source)
{
    // Fading tails would otherwise reach denormal floats, which many processors handle slowly, and
    // that would distort the timing.
    const juce::ScopedNoDenormals noDenormals;
    std::array<float, benchBlockSize> left, right;
    const auto play = [&] { source.render (left.data(), right.data(), benchBlockSize); };
    source.prepare (benchSampleRate, benchBlockSize);

    // These blocks run untimed, so the measurement starts once the source is past its opening and
    // a population of particles has had time to grow.
    for (int i = 0; i < 400; ++i)
        play();

    benchmarkBlock (state, play);
}

void noise (benchmark::State& state)
{
    benchmarkSource (state, *std::make_unique<NoiseSource>());
}
BENCHMARK (noise);

/** So many at a time, with one table or, at -1, with all built-in ones. */
void particles (benchmark::State& state)
{
    WaveTableLibrary library;
    // The library is declared first, so it is destroyed only after the engine that was built on
    // it.
    const auto source = std::make_unique<ParticleEngine> (library);

    // Rate times life gives the number alive once births and deaths balance: for 64, a rate of
    // 25.6 times a life of 2.5.
    for (const auto& [id, value] : { std::pair { "track", 0.0f },
                                     { "children", 0.0f },
                                     { "life", 2.5f },
                                     { "rate", (float) state.range (0) / 2.5f },
                                     { "table", (float) state.range (1) } })
        source->setParameter (id, value);

    benchmarkSource (state, *source);
    state.counters["alive"] = (int) source->getDisplay().liveCount;
}
BENCHMARK (particles)->Args ({ 64, -1 })->Args ({ 500, -1 })->Args ({ 500, 0 })->Args ({ 500, 6 })->Args ({ 500, 12 });

void basicShapeTables (benchmark::State& state)
{
    for (auto _ : state)
        benchmark::DoNotOptimize (std::make_unique<BandLimitedTables>());
}
BENCHMARK (basicShapeTables)->Unit (benchmark::kMillisecond);

void mipSetOf1024StereoFrames (benchmark::State& state)
{
    WaveFrames frames (1024);

    for (auto& frame : frames)
        frame[0] = 1.0f;

    for (auto _ : state)
        benchmark::DoNotOptimize (MipSet (frames, frames).left());
}
BENCHMARK (mipSetOf1024StereoFrames)->Unit (benchmark::kMillisecond);

void resynthesisOf1024StereoFrames (benchmark::State& state)
{
    std::vector<float> sound (1 << 20);
    // The fixed seed gives the same noise on each run, so results can be compared.
    std::ranges::generate (sound, [random = juce::Random (1)]() mutable { return random.nextFloat() - 0.5f; });

    // The second channel is the same noise from one sample later on, so the sides differ without
    // another buffer.
    for (auto _ : state)
        benchmark::DoNotOptimize (analyseHarmonicFrames (sound, std::span (sound).subspan (1), 44100.0, 45));
}
BENCHMARK (resynthesisOf1024StereoFrames)->Unit (benchmark::kMillisecond);

void scanOf5000WaveTables (benchmark::State& state)
{
    // This only picks an unused name; the folders appear when create() makes the files below them.
    const auto root = juce::File::createTempFile ("tables");

    // The files are empty, 100 in each of 50 folders: number 57 goes to pack 7.
    for (int i = 0; i < 5000; ++i)
        root.getChildFile ("XY Pack " + juce::String (i % 50) + "/XY - warm_saw " + juce::String (i) + ".wav").create();

    WaveTableLibrary library ({ {}, root, {} });

    for (auto _ : state)
        library.rescan();

    root.deleteRecursively();
}
BENCHMARK (scanOf5000WaveTables)->Unit (benchmark::kMillisecond);
} // namespace
