// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/PaintBenchmark.h"
#include "modulation/ui/ModulationPopupHandler.h"
#include "modulation/ui/ModulatorVisualiserPanel.h"
#include "theme/HCSlider.h"
#include "theme/synth/SynthLookAndFeel.h"

using namespace halcyne;

namespace
{
// The argument is the index of the modulator. Nothing changes between the passes, so the same
// picture is painted again and again. The theme and the engine are declared first and so outlive
// the visualiser.
void paintModulator (benchmark::State& state)
{
    DesignSystem theme;
    ModulationEngine engine (Edition::effect);
    const auto visualiser = engine.getModulator ((int) state.range (0)).createVisualiser (theme);
    visualiser->setSize (430, 128);
    benchmarkPaint (state, *visualiser, [] {});
}

void paintMacroKnob (benchmark::State& state)
{
    SynthLookAndFeel look;
    HCSlider knob;
    look.styleRotaryKnob (knob, juce::Colours::teal, juce::Colours::blue, juce::Colours::pink, {});
    knob.getProperties().set ("synth_skin", "knob_large");
    knob.setRange (0.0, 1.0);
    knob.setSize (50, 50);
    // Moves on by 0.13 and wraps below 1, as from 0.91 to 0.04, so that no pass paints the value
    // of the one before.
    benchmarkPaint (state, knob, [&] { knob.setValue (std::fmod (knob.getValue() + 0.13, 1.0)); });
}

/** One frame for an editor full of knobs, some of which move. */
void refreshBadges (benchmark::State& state)
{
    constexpr int numKnobs = 600, numRoutes = 60;
    DesignSystem theme;
    ModulationEngine engine (Edition::effect);
    ModulationPopupHandler handler (engine, theme);
    // Declared before the knobs, which are therefore destroyed first and leave a window that still
    // exists.
    juce::Component window;
    std::vector<std::unique_ptr<juce::Slider>> knobs;

    for (int slot = 0; slot < numKnobs; ++slot)
    {
        auto& knob = *knobs.emplace_back (std::make_unique<juce::Slider>());
        // The same number is the route's target below: knobs 0 to 59 have a route, and the other
        // 540 have none.
        knob.getProperties().set ("poolSlot", slot);
        window.addAndMakeVisible (knob);

        if (slot < numRoutes)
            engine.addRoute ({ .targetSlot = slot, .depth = 0.5f, .bipolar = true });
    }

    // Comes after the loop, when all the knobs are children of the window and have their slot
    // numbers.
    handler.attachToSliders (window);

    for (auto _ : state)
        handler.refreshModBadges();
}
} // namespace

BENCHMARK (paintModulator)->ArgName ("modulator")->Arg (0)->Arg (4)->Unit (benchmark::kMicrosecond);
BENCHMARK (paintMacroKnob)->Unit (benchmark::kMicrosecond);
BENCHMARK (refreshBadges)->Unit (benchmark::kMicrosecond);
