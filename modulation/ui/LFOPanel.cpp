// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/LFOPanel.h"

#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

// Builds an LFO's controls through one PanelControls object and lays them out in a single row.
// That object must stay the first member, since the references and knobs after it are made by it.
// The rate knob and the division box are centred in the same column, because they are shown in
// turn.
LFOPanel::LFOPanel (DesignSystem& theme,
                    juce::AudioProcessorValueTreeState& tree,
                    const ParameterBindings& bindings,
                    juce::Colour colour)
    : controls (*this, theme, tree, bindings, PanelControls::Colours::shadesOf (colour)),
      shape (controls.addComboBox ("shape", { "Sine", "Triangle", "Square", "Saw", "Ramp", "S&H", "Noise", "Random" })),
      smooth (controls.addKnob ("smooth", "SMOOTH")),
      rate (controls.addKnob ("rate", "RATE")),
      division (controls.addDivisionBox ("beatdiv")),
      sync (controls.addToggle ("sync", "SYNC"))
{
    controls.showInTurn ("sync", rate, division);
    setSliderValueFormat (smooth.slider, "ms", 2);
    setSliderHzFormat (rate.slider);

    styleOnDark (theme, { &shape, &division }, { &smooth.label, &rate.label });
}

void LFOPanel::resized()
{
    // Three columns share what the gaps and the toggle leave: a width of 358 gives (358 - 58) / 3
    // = 100, and none gets narrower than 48.
    const int column = juce::jmax (48, (getWidth() - 58) / 3);
    const int y = (getHeight() - 56) / 2;
    const int rateX = 2 * column + 12;

    shape.setBounds (4, y + 11, column, 22);
    smooth.setBounds (column + 8 + (column - 44) / 2, y);
    rate.setBounds (rateX + (column - 44) / 2, y);
    division.setBounds (rateX + (column - 62) / 2, y + 11, 62, 22);
    sync.setBounds (juce::jmin (getWidth() - 44, 3 * column + 16), y + 11, 42, 22);
}

} // namespace halcyne
