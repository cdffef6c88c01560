// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/TransformerProcessor.h"
#include "ui/synth/panel/SynthControlPanel.h"

#include <benchmark/benchmark.h>

using namespace halcyne;

namespace
{
constexpr double sampleRate = 48000.0;
constexpr int blockSize = 512;

/** An instrument with its synthesiser's panel, and a screen of the scale that the first argument gives in percent. */
struct Stage
{
    explicit Stage (const benchmark::State& state) : scale ((float) state.range (0) / 100.0f)
    {
        // The rate and block size are set on the processor before it prepares, as a host's wrapper
        // does.
        processor.setRateAndBufferSizeDetails (sampleRate, blockSize);
        processor.prepareToPlay (sampleRate, blockSize);
    }

    // Needs an instrument whose source panel is a SynthControlPanel, since the cast gives null for
    // another type. A panel that was open before is replaced.
    void open()
    {
        panel.reset (dynamic_cast<SynthControlPanel*> (createSourcePanel (processor, theme, {}).release()));
        panel->setVisible (true);
    }

    /** Renders what has asked to be repainted, and shows this part. */
    void paint (juce::Rectangle<int> area)
    {
        juce::Graphics g (screen);
        g.addTransform (juce::AffineTransform::scale (scale));
        // Comes after the scaling, so the area is given in the panel's own coordinates and not in
        // pixels of the screen.
        g.reduceClipRegion (area);
        // Goes through the cached image and not the component, so parts that are still valid are
        // not drawn again. The panel must have such an image.
        panel->getCachedComponentImage()->paint (g);
    }

    // Adds notes three semitones apart, 40 to 85 for 16 of them, and renders one block. With 0 it
    // only lets the notes already held sound on.
    void play (int numNewNotes)
    {
        juce::MidiBuffer midi;

        for (int i = 0; i < numNewNotes; ++i)
            midi.addEvent (juce::MidiMessage::noteOn (1, 40 + 3 * i, 0.8f), 0);

        processor.processBlock (buffer, midi);
    }

    void set (const juce::String& id, float value) const { panel->getContext().parameters[id].set (value); }

    // Must stay declared before the screen, whose size is computed from it: 200 percent gives 2
    // and a picture of twice the width and height.
    const float scale;
    TransformerProcessor processor { Edition::instrument };
    DesignSystem theme;
    // Declared after the processor and the theme that it uses, so it is destroyed before them.
    std::unique_ptr<SynthControlPanel> panel;
    juce::AudioBuffer<float> buffer { 4, blockSize };
    juce::Image screen { juce::Image::RGB, (int) (scale* synthPanel::designWidth), (int) (scale* synthPanel::designHeight), true };
};

/** From nothing to the first picture, as when no other panel has been open. */
void openSynthPanel (benchmark::State& state)
{
    Stage stage (state);

    for (auto _ : state)
    {
        stage.open();
        stage.paint (stage.panel->getLocalBounds());
        // Closing the panel and emptying the image cache makes the next pass load its images
        // again. Both are part of the measured time.
        stage.panel.reset();
        juce::ImageCache::releaseUnusedImages();
    }
}

/** One tick and its painting while 16 voices sound and this knob of the first oscillator moves. */
void synthPanelFrame (benchmark::State& state, OscMode mode, const char* movingKnob)
{
    Stage stage (state);
    stage.open();

    std::vector<float> saw (36000); // its peaks make a jagged outline
    // A step of 0.00545 at 48000 Hz is 261.6 Hz, the pitch given with the samples below. A period
    // is about 183.5 samples, so the peaks fall differently from one to the next.
    std::ranges::generate (saw, [phase = 0.0f]() mutable { return (phase = std::fmod (phase + 0.00545f, 1.0f)) - 0.5f; });
    auto& synth = stage.panel->getContext().synth;
    // The grains and the partials both get the saw, whichever mode is measured.
    synth.setOscGrainSample (0, saw, {}, sampleRate, 261.6, "Saw");
    synth.setOscPartialTable (0, analysePartials (saw, sampleRate, 261.6));

    stage.set ("synth_osc1_mode", (float) mode);
    stage.set ("synth_osc1_modal_sustain", 50.0f);
    stage.play (16);
    // The first tick and the painting of the whole panel happen here, so the loop measures only
    // what changes from frame to frame.
    stage.panel->tick();
    stage.paint (stage.panel->getLocalBounds());

    for (int frame = 0; auto _ : state)
    {
        // Moving the knob and rendering the sound are left out of the time; the tick and the
        // painting remain.
        state.PauseTiming();
        // Counts 1 to 99 and then 0 again, so the value differs from that of the frame before.
        stage.set (movingKnob, (float) (++frame % 100));
        stage.play (0);
        state.ResumeTiming();

        stage.panel->tick();
        stage.paint (stage.panel->getWaveDisplay().getBounds());
    }
}

// A tick with no notes, no moving knobs and no painting: what an open panel costs while nothing
// happens.
void restingSynthPanel (benchmark::State& state)
{
    Stage stage (state);
    stage.open();

    for (auto _ : state)
        stage.panel->tick();
}

// The percentages that Stage turns into its scale, for the benchmarks that paint.
void scales (benchmark::internal::Benchmark* benchmark)
{
    benchmark->ArgName ("percent")->Arg (100)->Arg (200)->Unit (benchmark::kMillisecond);
}

BENCHMARK (openSynthPanel)->Apply (scales);
// Nothing is painted here, so one scale will do, but Stage still needs the argument.
BENCHMARK (restingSynthPanel)->Arg (100)->Unit (benchmark::kMillisecond);
BENCHMARK_CAPTURE (synthPanelFrame, stillWave, OscMode::wavetable, "")->Apply (scales);
BENCHMARK_CAPTURE (synthPanelFrame, movingPosition, OscMode::wavetable, "synth_osc1_pos")->Apply (scales);
BENCHMARK_CAPTURE (synthPanelFrame, movingFold, OscMode::wavetable, "synth_osc1_fold")->Apply (scales);
BENCHMARK_CAPTURE (synthPanelFrame, grains, OscMode::granular, "synth_osc1_pos")->Apply (scales);
BENCHMARK_CAPTURE (synthPanelFrame, partials, OscMode::partials, "synth_osc1_pos")->Apply (scales);
BENCHMARK_CAPTURE (synthPanelFrame, modal, OscMode::modal, "")->Apply (scales);
} // namespace
