// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/EngineBench.h"
#include "bench/PaintBenchmark.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "plugin/transformer/TransformerRegistry.h"
#include "theme/DesignSystem.h"

// clang-format off
static const RegisteredCostlySettings spectral {
    { "ringmod", {}, "depth" },
    { "spectralmorph", { { "smooth", 50.0f } }, "shift" },
    { "vocoder", { { "formant", 5.0f } }, "bands" },
    { "liveconvolve", { { "smooth", 50.0f } }, "tilt" },
    { "spectralgate", {}, "bands" },
    { "spectralstyle", { { "smooth", 5.0f } }, "depth" },
    { "crosssynthesis", { { "tilt", 3.0f }, { "density", 50.0f } }, "formant" },
    { "aperture", { { "tilt", 6.0f }, { "slope", 100.0f } }, "sweep" },
    { "flow", { { "mode", 1.0f }, { "decay", 100.0f } }, "width" },
    { "filament", { { "focus", 0.0f }, { "curve", 50.0f }, { "order", 50.0f } }, "stretch" },
    { "resonance_field",
      { { "v1_note", 24.0f }, { "v2_enable", 1.0f }, { "v3_enable", 1.0f }, { "v4_enable", 1.0f }, { "unison", 7.0f },
        { "detune", 50.0f }, { "harm_count", 256.0f }, { "quant_scale", 2.0f }, { "density", 90.0f }, { "stft_block", 4.0f },
        { "stft_hop", 3.0f }, { "blur_amt", 64.0f }, { "gate_thresh", -60.0f }, { "filter_type", 0.0f }, { "shift", 3.0f } },
      "decay" },
};
// clang-format on

/** One frame of a visualiser while noise plays, at 700 by 260 pixels on a sharp screen. */
static void spectralView (benchmark::State& state, const char* id)
{
    // A thirtieth of a second at 48000 Hz, so one call of process() brings the sound of one frame
    // at 30 frames per second.
    constexpr int samplesPerFrame = 1600;
    const auto engine = halcyne::TransformerRegistry::instance().createTransformer (id);
    engine->prepare (48000.0, samplesPerFrame);

    // Declared before the view, like the engine, so that both are still there when the view is
    // destroyed.
    halcyne::DesignSystem theme;
    const auto view = engine->createVisualiser (theme);
    view->setSize (700, 260);

    // Channels 0 and 1 are the signal that is processed in place; channel 2 is the modifier for
    // both sides.
    juce::AudioBuffer<float> noise (3, samplesPerFrame);
    juce::Random random (1);

    // One step of sound and picture, used for the frames beforehand and for the timed ones alike.
    const auto nextFrame = [&] {
        // Filled anew for each frame, because the engine writes its output over the first two
        // channels. The values stay within 0.1 of 0.
        for (int channel = 0; channel < noise.getNumChannels(); ++channel)
            std::generate_n (noise.getWritePointer (channel), samplesPerFrame, [&] { return 0.2f * (random.nextFloat() - 0.5f); });

        halcyne::EngineOutput output { noise.getWritePointer (0), noise.getWritePointer (1), samplesPerFrame };
        // Only the modifier is passed as an input; the main signal is already in the output
        // buffers.
        engine->process ({ .modifierLeft = noise.getReadPointer (2), .modifierRight = noise.getReadPointer (2) }, output);
        view->showNextFrame();
    };

    // 60 frames are two seconds of sound, so the timing starts with a view that has something to
    // show.
    for (int frame = 0; frame < 60; ++frame)
        nextFrame();

    // nextFrame runs inside the timed loop, so the result includes making the noise, processing it
    // and updating the view as well as painting. The painting is at twice the size, 1400 by 520
    // pixels.
    benchmarkPaint (state, *view, nextFrame);
}

BENCHMARK_CAPTURE (spectralView, ringmod, "ringmod");
// The name before the id only labels the result; the string decides which engine is created.
BENCHMARK_CAPTURE (spectralView, twoSources, "spectralmorph");
BENCHMARK_CAPTURE (spectralView, aperture, "aperture");
BENCHMARK_CAPTURE (spectralView, flow, "flow");
BENCHMARK_CAPTURE (spectralView, filament, "filament");
BENCHMARK_CAPTURE (spectralView, resonanceField, "resonance_field");
