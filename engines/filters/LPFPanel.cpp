// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/LPFPanel.h"

#include "ui/editor/ControlStyles.h"

namespace halcyne
{

// Builds the filter's card from two knobs and two radio rows, all made by the shared controls
// object and tied to parameters by id. paint() draws only the card, and resized() places the
// children on it.
LPFPanel::LPFPanel (DesignSystem& themeToUse,
                    juce::AudioProcessorValueTreeState& tree,
                    const ParameterBindings& bindings,
                    const AudioTransformer& engine)
    : theme (themeToUse),
      card { .title = "LP / HP FILTER", .accent = engine.getColour() },
      controls (*this, theme, tree, bindings, engine),
      cutoff (controls.addKnob ("cutoff", "CUTOFF")),
      resonance (controls.addKnob ("resonance", "RESONANCE")),
      modes (controls.addRadioRow ("mode", { "LP", "HP" })),
      slopes (controls.addRadioRow ("slope", { "12dB", "24dB", "36dB", "48dB" }))
{
    setSliderHzFormat (cutoff.slider);
    setSliderValueFormat (resonance.slider, "%", 1);

    for (auto* button : slopes)
        button->setTooltip (button->getButtonText() + " / octave");

    labelRecolouring = true;
    loadBackdrop (engine);
}

void LPFPanel::paint (juce::Graphics& g)
{
    paintCard (g, theme, card);
}

void LPFPanel::resized()
{
    renderBackdrop();

    constexpr int modeWidth = 44, buttonHeight = 20, margin = 8;
    // Whole pixels only: a width of 240 gives (240 - 16) / 4 = 56 for each button, and up to three
    // pixels may stay free on the right.
    const int slopeWidth = (getWidth() - 2 * margin) / (int) slopes.size();

    // The first button ends at the panel's middle and the second begins there, which centres the
    // pair: at a width of 240 they start at 76 and 120.
    for (int i = 0; i < (int) modes.size(); ++i)
        modes[(size_t) i]->setBounds (getWidth() / 2 + (i - 1) * modeWidth, 60, modeWidth, buttonHeight);

    for (int i = 0; i < (int) slopes.size(); ++i)
        slopes[(size_t) i]->setBounds (margin + i * slopeWidth, 118, slopeWidth, buttonHeight);

    cutoff.setBounds (21, 164);
    resonance.setBounds (101, 164);
}

} // namespace halcyne
