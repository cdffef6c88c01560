// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/CogButton.h"

namespace halcyne
{

// Draws a star with eight blunt teeth as the cog, lighter under the mouse, and a disc on it as the
// hole. The disc has a fixed dark colour, so what lies behind the button doesn't show through.
void CogButton::paintButton (juce::Graphics& g, bool highlighted, bool)
{
    constexpr auto numTeeth = 8;

    const auto area = getLocalBounds().reduced (1).toFloat();
    const auto centre = area.getCentre();
    const auto radius = 0.5f * juce::jmin (area.getWidth(), area.getHeight());

    juce::Path cog;
    cog.addStar (centre, numTeeth, 0.64f * radius, radius, 0.5f * juce::MathConstants<float>::pi);

    g.setColour (juce::Colour (highlighted ? 0xffd6e0ee : 0xff8896a8));
    g.fillPath (cog);
    g.setColour (juce::Colour (0xff14171d));
    g.fillEllipse (juce::Rectangle<float> (0.6f * radius, 0.6f * radius).withCentre (centre));
}

} // namespace halcyne
