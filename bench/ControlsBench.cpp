// SPDX-License-Identifier: AGPL-3.0-or-later
#include "bench/PaintBenchmark.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "theme/HardwareDrawing.h"

using namespace halcyne;

namespace
{
// Times how long single controls take to paint: a knob, two styles of text button, a combo box and
// a level meter. The functions build a control, give it a size and hand it to benchmarkPaint with
// a small function that changes its state; the one for the combo box is empty. Where a theme is
// used, it is declared first and so destroyed after the control.
void paintKnob (benchmark::State& state)
{
    DesignSystem theme;
    juce::Slider knob;
    theme.styleRotaryKnob (knob, juce::Colours::teal, juce::Colours::blue, juce::Colours::pink, {});
    knob.getProperties().set ("ds_modOffset", 0.2);
    knob.setRange (0.0, 1.0);
    knob.setSize ((int) state.range (0), (int) state.range (0));
    // Steps of 0.13 wrap round at 1, so 0.91 is followed by 0.04 and the value stays within the
    // range set above.
    benchmarkPaint (state, knob, [&] { knob.setValue (std::fmod (knob.getValue() + 0.13, 1.0)); });
}

void paintKey (benchmark::State& state)
{
    DesignSystem theme;
    juce::TextButton key ("SYNC");
    theme.setButtonStyle (key, ButtonStyle::raised);
    key.setSize (54, 22);
    benchmarkPaint (state, key, [&] { key.setToggleState (! key.getToggleState(), juce::dontSendNotification); });
}

void paintFlatKey (benchmark::State& state)
{
    DesignSystem theme;
    juce::TextButton key ("Factory");
    theme.setButtonStyle (key, ButtonStyle::flat);
    key.setSize (70, 22);
    benchmarkPaint (state, key, [&] { key.setToggleState (! key.getToggleState(), juce::dontSendNotification); });
}

void paintScreenBox (benchmark::State& state)
{
    DesignSystem theme;
    juce::ComboBox box;
    box.addItem ("Sidechain", 1);
    theme.styleComboBox (box);
    theme.styleLcdComboBox (box);
    box.setSelectedId (1);
    box.setSize (110, 24);
    benchmarkPaint (state, box, [] {});
}

void paintLevelMeter (benchmark::State& state)
{
    struct Meter final : juce::Component
    {
        // The bar of 5 by 80 leaves 4 pixels free on each side of the 13 by 88 component.
        void paint (juce::Graphics& g) override { drawLevelMeter (g, { 4.0f, 4.0f, 5.0f, 80.0f }, level, false, false); }
        float level = 0.1f;
    };

    Meter meter;
    meter.setSize (13, 88);
    benchmarkPaint (state, meter, [&] { meter.level = std::fmod (meter.level + 0.13f, 1.0f); });
}
} // namespace

// The argument is the side of the square knob in pixels.
BENCHMARK (paintKnob)->Arg (44)->Arg (96)->Unit (benchmark::kMicrosecond);
BENCHMARK (paintKey)->Unit (benchmark::kMicrosecond);
BENCHMARK (paintFlatKey)->Unit (benchmark::kMicrosecond);
BENCHMARK (paintScreenBox)->Unit (benchmark::kMicrosecond);
BENCHMARK (paintLevelMeter)->Unit (benchmark::kMicrosecond);
