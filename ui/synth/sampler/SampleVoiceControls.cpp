// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sampler/SampleVoiceControls.h"

#include "plugin/panels/EnginePanel.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Fills the part of the panel that belongs to played notes, and opens and closes the key zone
// popup. Knobs and keys are spread over two sets of controls, amplitude and filter, which share
// panel, theme, tree and bindings and differ in their colours. The constructor does all the
// placing; after that, the code here runs when the key zone key is clicked or the popup closes.
const PanelControls::Colours amplitudeColours { juce::Colour (0xffff8800), juce::Colour (0xffcc6600), juce::Colour (0xffff9933) };
const PanelControls::Colours filterColours { juce::Colour (0xff88cc00), juce::Colour (0xff669900), juce::Colour (0xffaaee33) };

constexpr int firstColumn = 4;

struct KnobText
{
    const char *key, *caption, *tooltip, *unit;
};

// The row number decides two things: the row of the grid in which EnginePanel::cell() places the
// knobs, and the set they join. Row 0 goes to amplitude, rows 1 and 2 to filter.
constexpr KnobText knobRows[3][4] {
    { { "amp_atk", "AMP ATK", "Amplitude attack time (ms)", "ms" },
      { "amp_dec", "AMP DEC", "Amplitude decay time (ms)", "ms" },
      { "amp_sus", "AMP SUS", "Amplitude sustain level (%)", "%" },
      { "amp_rel", "AMP REL", "Amplitude release time (ms)", "ms" } },
    { { "flt_atk", "FLT ATK", "Filter attack time (ms)", "ms" },
      { "flt_dec", "FLT DEC", "Filter decay time (ms)", "ms" },
      { "flt_sus", "FLT SUS", "Filter sustain level (%)", "%" },
      { "flt_rel", "FLT REL", "Filter release time (ms)", "ms" } },
    { { "flt_cut", "CUTOFF", "Filter cutoff frequency (Hz)", "Hz" },
      { "flt_res", "RESO", "Filter resonance (100% = self-oscillation)", "%" },
      { "flt_depth", "DEPTH", "Filter envelope depth (bipolar)", "%" },
      { "flt_key", "KEY TRK", "Filter key tracking (100% = follows pitch)", "%" } },
};
} // namespace

SampleVoiceControls::SampleVoiceControls (juce::Component& panel, const SampleLink& linkToUse)
    : link (linkToUse),
      amplitude (panel, link.theme, link.tree, link.bindings, amplitudeColours),
      filter (panel, link.theme, link.tree, link.bindings, filterColours)
{
    for (int row = 0; row < 3; ++row)
    {
        int column = firstColumn;

        for (const auto& [key, caption, tooltip, unit] : knobRows[row])
            (row == 0 ? amplitude : filter)
                .addKnob (key, caption, tooltip)
                .withFormat (unit, 0)
                .setBounds (EnginePanel::cell (column++, row));
    }

    const auto velocity = amplitude.addKnob ("vel_sens", "VEL").withFormat ("%", 0);
    setSliderDetents (velocity.slider, { 0.0f });
    // The four knobs of row 0 take columns 4 to 7, so this one follows in column 8.
    velocity.setBounds (EnginePanel::cell (firstColumn + 4, 0));

    auto& voicesKey = amplitude.addCyclingKey ("voices", { "1", "8", "16", "MAX" }, {});
    link.theme.setButtonStyle (voicesKey, ButtonStyle::flat);
    voicesKey.setBounds (665, 24, 36, 18);

    // std::exchange() hands out the old y and then moves it on, so the four keys stand at 106,
    // 132, 158 and 184: 22 high with gaps of 4.
    for (int y = 106; auto* key : filter.addRadioRow ("flt_mode", { "LP", "HP", "BP", "COMB" }))
    {
        link.theme.setButtonStyle (*key, ButtonStyle::flat);
        key->setBounds (659, std::exchange (y, y + 26), 48, 22);
    }

    keyZoneKey.setTooltip ("Key zone - split keyboard, crossfade, root note override");
    keyZoneKey.setBounds (261, 28, 44, 23);
    keyZoneKey.onClick = [this] { toggleKeyZonePopup(); };
    leaveKeysToHost (keyZoneKey);
    panel.addAndMakeVisible (keyZoneKey);
}

void SampleVoiceControls::toggleKeyZonePopup()
{
    // A popup exists just as long as it is open, so a null pointer means closed and a second click
    // on the key removes it.
    if (keyZonePopup != nullptr)
        return keyZonePopup.reset();

    keyZonePopup = std::make_unique<KeyZonePopupComponent> (link.tree, link.bindings, link.theme, "key_", &link.player);
    keyZonePopup->onClose = [this] { keyZonePopup.reset(); };
    keyZonePopup->showAt (keyZoneKey);
}

} // namespace halcyne
