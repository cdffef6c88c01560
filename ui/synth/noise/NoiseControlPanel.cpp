// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/noise/NoiseControlPanel.h"

#include "processor/TransformerProcessor.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Shows a noise layer's two knobs on a tinted, rounded card. A static object registers the panel
// for the noise source type when the program loads. The constructor ties the knobs to parameters
// and fixes the size, while paint() draws the card and title behind them.
const RegisteredSourcePanel registration (SourceType::noise, makeSourceView<NoiseControlPanel>);
const juce::Colour accent (0xff77aaaa);
} // namespace

NoiseControlPanel::NoiseControlPanel (const SourceViewContext& context)
    : theme (context.theme),
      controls (*this, theme, context.processor.getParameterTree(), context.bindings, PanelControls::Colours::shadesOf (accent))
{
    controls.addKnob ("colour", "COLOUR").withFormat ("%", 0).setBounds (21, 48);
    controls.addKnob ("level", "LEVEL").withFormat ("%", 0).setBounds (21, 106);
    setSize (86, 226);
}

void NoiseControlPanel::paint (juce::Graphics& g)
{
    constexpr float corner = 8.0f, titleHeight = 22.0f;
    // Drawn in by a pixel because the outline is centred on the rectangle's edge and would
    // otherwise be cut off by the component's bounds.
    auto area = getLocalBounds().toFloat().reduced (1.0f);

    g.setColour (juce::Colours::white.overlaidWith (accent.withAlpha (0.45f)));
    g.fillRoundedRectangle (area, corner);
    g.setColour (theme.getPaletteColour (DesignSystem::outline));
    g.drawRoundedRectangle (area, corner, 1.0f);

    g.setColour (theme.getPaletteColour (DesignSystem::titleText));
    g.setFont (theme.getMediumFont14());
    g.drawText ("NOISE", area.removeFromTop (titleHeight), juce::Justification::centred);
}

} // namespace halcyne
