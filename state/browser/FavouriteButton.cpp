// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/FavouriteButton.h"

namespace halcyne
{

// Draws a five-pointed star around the centre, filled or outlined by the button's toggle state and
// slightly smaller while pressed, and repaints for the accent only when that flag really changes.
void FavouriteButton::setOnAccent (bool isOnAccent)
{
    if (std::exchange (onAccent, isOnAccent) != isOnAccent)
        repaint();
}

void FavouriteButton::paintButton (juce::Graphics& g, bool highlighted, bool down)
{
    const bool on = getToggleState();
    const juce::Colour gold (0xffd99a00), grey (0xff8090a0);
    const float radius = down ? 6.0f : 7.0f;

    juce::Path star;
    star.addStar (getLocalBounds().toFloat().getCentre(), 5, radius * 0.42f, radius);
    // On the accent, white replaces both gold and grey, so only the filling tells on from off.
    g.setColour (onAccent ? juce::Colours::white : (on || highlighted ? gold : grey));

    if (on)
        g.fillPath (star);
    else
        g.strokePath (star, juce::PathStrokeType (1.0f, juce::PathStrokeType::curved));
}

} // namespace halcyne
