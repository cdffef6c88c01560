// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/BlockBenchmark.h"
#include "bench/CpuTime.h"
#include "bench/Memory.h"
#include "engines/reverbs/convolver/ConvolveTransformer.h"
#include "engines/reverbs/convolver/ResponseFiles.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "plugin/transformer/TransformerRegistry.h"
#include "theme/DesignSystem.h"

#include <numeric>
#include <span>

using namespace halcyne;

namespace
{
// Measures one convolution engine through its whole life with a noise response of 1, 5 or 30
// seconds. The response is written to a temporary file, loaded, put back from its own saved state,
// played block by block, drawn, and finally prepared again at another sample rate. The results are
// counters, taken with millisecondsFor, which sees the processor time of the calling thread only.
// The steps share one engine, so each starts from what the one before has left.
void fillWithNoise (juce::AudioBuffer<float>& audio, juce::Random& random)
{
    for (int channel : { 0, 1 })
        std::generate_n (audio.getWritePointer (channel), audio.getNumSamples(), [&] { return random.nextFloat() - 0.5f; });
}

/** A response of as many seconds as the argument says: what loading, undoing, reshaping, playing and showing it cost. */
void convolver (benchmark::State& state)
{
    juce::Random random (1);
    const juce::TemporaryFile file (".wav");
    ImpulseResponse room { { 2, (int) (benchSampleRate * (double) state.range (0)) }, benchSampleRate };
    fillWithNoise (room.audio, random);
    room.audio.applyGainRamp (0, room.length(), 1.0f, 0.05f);
    writeImpulseResponse (room, file.getFile());

    const auto made = TransformerRegistry::instance().createTransformer (ConvolveTransformer::typeId);
    auto& engine = dynamic_cast<ConvolveTransformer&> (*made);
    engine.prepare (benchSampleRate, benchBlockSize);

    // Taken after prepare, so that the figure in MB holds what loading adds and not what the
    // engine needs anyway.
    const double megabytesBefore = allocatedMegabytes();
    state.counters["load_ms"] = millisecondsFor ([&] { engine.loadImpulseResponse (file.getFile()); });
    state.counters["MB"] = allocatedMegabytes() - megabytesBefore;
    state.counters["undo_ms"] = millisecondsFor ([&] { engine.setCustomState (engine.getCustomState()); });

    juce::AudioBuffer<float> block (2, benchBlockSize);
    std::vector<double> times;

    for (auto _ : state)
    {
        const juce::ScopedNoDenormals noDenormals;
        fillWithNoise (block, random);
        // The noise is refilled outside the measured call, since process writes its result into
        // the same block.
        EngineOutput output { block.getWritePointer (0), block.getWritePointer (1), benchBlockSize };
        times.push_back (1000.0 * millisecondsFor ([&] { engine.process ({}, output); }));
    }

    // The 6000 blocks last 64 seconds. The second half begins after 32, when even the response of
    // 30 seconds has been filled.
    const auto settled = std::span (times).last (times.size() / 2); // when all of the response is at work
    state.counters["mean_us"] = std::accumulate (settled.begin(), settled.end(), 0.0) / (double) settled.size();
    state.counters["worst_us"] = std::ranges::max (times);

    DesignSystem theme;
    const auto visualiser = engine.createVisualiser (theme);
    visualiser->setSize (700, 260);
    juce::Image image (juce::Image::ARGB, 700, 260, true);
    juce::Graphics g (image);

    // The counter is overwritten in each pass, so the tenth frame is the one reported.
    for (int frame = 0; frame < 10; ++frame)
    {
        visualiser->showNextFrame();
        state.counters["frame_ms"] = millisecondsFor ([&] { visualiser->paintEntireComponent (g, false); });
    }

    for (const auto& [id, value] :
         { std::pair { "size", 90.0f }, { "stretch", 120.0f }, { "warp", 30.0f }, { "decay", 90.0f }, { "tilt", 3.0f } })
        engine.setParameter (id, value);

    // Only prepare is timed here, not the parameter changes before it.
    state.counters["reshape_at_44100_ms"] = millisecondsFor ([&] { engine.prepare (44100.0, benchBlockSize); });
}

BENCHMARK (convolver)->Arg (1)->Arg (5)->Arg (30)->Iterations (6000)->Unit (benchmark::kMicrosecond);
} // namespace
