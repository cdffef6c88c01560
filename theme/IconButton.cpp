// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/IconButton.h"

namespace halcyne
{

// Paints the look-and-feel's button background, then an icon over it, whose colour follows the
// toggle state and loses half its alpha when the button is disabled.
void IconButton::paintButton (juce::Graphics& g, bool highlighted, bool down)
{
    getLookAndFeel().drawButtonBackground (g, *this, findColour (buttonColourId), highlighted, down);

    const auto colour = getToggleState() ? getIconColourWhenOn() : findColour (textColourOffId);
    g.setColour (colour.withMultipliedAlpha (isEnabled() ? 1.0f : 0.5f));
    drawIcon (g, getLocalBounds().reduced (5).toFloat());
}

} // namespace halcyne
