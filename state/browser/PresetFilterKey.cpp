// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetFilterKey.h"

#include "state/browser/PresetBrowserStyle.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

// Draws a button in the style of the browser's keys and, while it is marked, a tint and a frame
// over it. The mark is separate from the toggle state, so a key can show either, both or neither.
PresetFilterKey::PresetFilterKey (const juce::String& text, DesignSystem& t, juce::Colour accent) : TextButton (text), theme (t)
{
    styleBrowserKey (*this, theme, accent);
}

void PresetFilterKey::setMarked (bool shouldBeMarked)
{
    if (std::exchange (marked, shouldBeMarked) != shouldBeMarked)
        repaint();
}

void PresetFilterKey::setTextHeight (float height)
{
    constexpr float inset = 10.0f;
    const float textWidth = juce::GlyphArrangement::getStringWidth (theme.getMediumFont (height), getButtonText());
    // Text 75 wide in a key of 70 gives (70 - 10) / 75 = 0.8, so a height of 14 is stored as a
    // scale of 0.8. Below 0.7 it shrinks no further. An empty text does not divide by zero.
    const float fitting = juce::jlimit (0.7f, 1.0f, ((float) getWidth() - inset) / juce::jmax (1.0f, textWidth));
    getProperties().set ("ds_fontScale", height * fitting / 14.0f);
}

void PresetFilterKey::paintButton (juce::Graphics& g, bool highlighted, bool down)
{
    TextButton::paintButton (g, highlighted, down);

    if (! marked)
        return;

    constexpr float corner = 4.0f;
    const auto area = getLocalBounds().toFloat().reduced (0.5f);
    const auto accent = theme.getPaletteColour (DesignSystem::themeAccent);
    g.setColour (accent.withAlpha (0.13f));
    g.fillRoundedRectangle (area, corner);
    g.setColour (accent.withAlpha (0.95f));
    // The path now lies one pixel inside the bounds, so the 2-pixel line centred on it is not
    // clipped.
    g.drawRoundedRectangle (area.reduced (0.5f), corner, 2.0f);
}

} // namespace halcyne
