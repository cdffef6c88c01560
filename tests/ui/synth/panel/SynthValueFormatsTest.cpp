// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/ui/synth/panel/OpenSynthPanel.h"
#include "ui/synth/panel/binding/SynthValueFormats.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Checks the texts that sliders show for parameter values, and the bar fractions used for lengths.
// A plain slider gets its format by parameter id, is attached to the parameter pool and is then
// asked for the text of a value.
TEST (SynthValueFormatsTest, knobsSayWhatTheirValuesMean)
{
    OpenSynthPanel open;
    // Set before the formats are used, since some texts depend on a neighbouring parameter. With
    // sync on, oscillator 3 adds the length in bars, while oscillator 1 shows plain 500 ms.
    open.set ("synth_osc2_modal_envrange", 2);
    open.set ("synth_osc3_grain_sync", 1);

    // Values are rounded before the sign is chosen, so 0.04 dB has no plus. A bar lasts 2 s here:
    // 500 ms is 1/4 bar and 3000 ms is 3/2.
    const std::tuple<const char*, double, const char*> cases[] {
        { "synth_f1_trim", 0.04, "0.0 dB" },
        { "synth_f2_trim", 3, "+3.0 dB" },
        { "synth_lfo3_rate", 0.5, "0.50 Hz" },
        { "synth_lfo1_fade", 0, "Off" },
        { "synth_lfo1_fade", 25, "0.50 s" },
        { "synth_osc1_modal_decay", 50, "0.75 s" },
        { "synth_osc2_modal_attack", 100, "25.0 s" },
        { "synth_osc1_modal_spread", 50, "6.0 st" },
        { "synth_osc1_modal_onset", 250, "0.25 s" },
        { "synth_osc1_grain_spread", 9.9, "9.9 %" },
        { "synth_osc1_partial_band3", 1, "50 %" },
        { "synth_osc1_sweep2", 0.25, "25 %" },
        { "synth_osc1_sweep2_pol", 1, "BI" },
        { "synth_detune", 0.5, "25.0 ct" },
        { "synth_unison", 1, "1 voice" },
        { "synth_unison", 7, "7 voices" },
        { "synth_f1_lpg_fall", 1500, "1.50 s" },
        { "synth_f2_hp_poles", 0, "Off" },
        { "synth_f2_lp_poles", 1, "1 pole" },
        { "synth_osc1_grain_sizems", 500, "500 ms" },
        { "synth_osc3_grain_sizems", 500, "500 ms (1/4 bar)" },
        { "synth_osc3_grain_sizems", 3000, "3.00 s (3/2 bar)" },
        { "synth_key_low", 60.4, "C3" },
    };

    const auto& parameters = open.context().parameters;

    for (const auto& [id, value, text] : cases)
    {
        juce::Slider knob;
        applySynthValueFormat (knob, id, parameters, open.processor->getTransport());
        // Attached after the format is set, which shows that the attachment leaves the format in
        // place. It is declared after the knob and so is released before it.
        const auto binding = attachSliderToPool (parameters.getTree(), knob, parameters.getBindings(), id);
        EXPECT_EQ (knob.getTextFromValue (value), text) << id;
    }
}

// The bar is 3 units long, so a formatter that ignored the bar length would fail. 2.02 bars is
// nearer to 65/32 than to 2, and 0.7 becomes 11/16. A length of 0.01 would round to nothing and is
// given as a decimal instead.
TEST (SynthValueFormatsTest, lengthsBecomeTheNearestSimpleFraction)
{
    // clang-format off
    const std::pair<double, const char*> cases[] { { 0, "0 bars" },      { 1, "1 bar" },        { 2.02, "65/32 bar" },
                                                   { 3, "3 bars" },      { 0.3333, "1/3 bar" }, { 0.37, "3/8 bar" },
                                                   { 0.7, "11/16 bar" }, { 0.01, "0.01 bars" } };
    // clang-format on

    for (const auto& [bars, text] : cases)
        EXPECT_EQ (formatBars (3.0 * bars, 3.0), text);
}
