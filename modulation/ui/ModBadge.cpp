// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModBadge.h"

namespace halcyne
{

// Paints a count in a small rounded badge, grey when all the routes are muted and red otherwise,
// and passes a press on to onClick. The owner brings it up to date through show().
ModBadge::ModBadge()
{
    setAlwaysOnTop (true); // of the knobs around it
}

void ModBadge::show (int numRoutes, bool allMuted)
{
    // Compared before the fields are overwritten, so that repeated calls with the same state cost
    // no repaint.
    const bool changes = numRoutes != routeCount || allMuted != isMuted;
    routeCount = numRoutes;
    isMuted = allMuted;

    if (changes)
        repaint();
}

void ModBadge::mouseDown (const juce::MouseEvent&)
{
    juce::NullCheckedInvocation::invoke (onClick);
}

void ModBadge::paint (juce::Graphics& g)
{
    constexpr float corner = 3.0f;
    const auto area = getLocalBounds().toFloat();
    const juce::Colour colour (isMuted ? 0xff888888 : 0xffe24b4a);

    g.setColour (juce::Colour (0xffedf2f5));
    g.fillRoundedRectangle (area, corner);
    g.setColour (colour);
    // Half a pixel inwards keeps the whole outline within the bounds.
    g.drawRoundedRectangle (area.reduced (0.5f), corner, 1.0f);
    g.setFont (juce::FontOptions (0.7f * area.getHeight(), juce::Font::bold));
    g.drawText (juce::String (routeCount), area, juce::Justification::centred, false);
}

} // namespace halcyne
