// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/ScreenGlass.h"

namespace halcyne
{

namespace
{
// Fills a rounded screen with a blue gradient, and separately lays three translucent gradients
// over whatever has been drawn there. The glass only tints what lies beneath it, so it has to be
// painted after the picture.
constexpr float corner = 3.0f;
}

void paintScreen (juce::Graphics& g, juce::Rectangle<float> area)
{
    g.setGradientFill (juce::ColourGradient::vertical (juce::Colour (0xff011f59), juce::Colour (0xff12206a), area));
    g.fillRoundedRectangle (area, corner);
}

void paintScreenGlass (juce::Graphics& g, juce::Rectangle<float> area, float scale)
{
    using Gradient = juce::ColourGradient;
    const auto black = juce::Colours::black, white = juce::Colours::white;
    const auto shade = area.withHeight (6.0f * scale), gloss = area.withHeight (0.42f * area.getHeight());

    juce::Path outline;
    outline.addRoundedRectangle (area, corner * scale);
    // Takes the rounded clip away again on return, so that it doesn't reach what the caller paints
    // next.
    const juce::Graphics::ScopedSaveState state (g);
    g.reduceClipRegion (outline);

    // Radial, from clear at the centre to its darkest at the top left. The other corners are just
    // as far from the centre, so they get the same shade.
    g.setGradientFill ({ black.withAlpha (0.0f), area.getCentre(), black.withAlpha (0.45f), area.getTopLeft(), true });
    g.fillRect (area);
    g.setGradientFill (Gradient::vertical (black.withAlpha (0.7f), black.withAlpha (0.0f), shade));
    g.fillRect (shade);
    g.setGradientFill (Gradient::vertical (white.withAlpha (0.07f), white.withAlpha (0.0f), gloss));
    g.fillRect (gloss);
}

} // namespace halcyne
