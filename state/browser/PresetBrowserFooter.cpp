// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetBrowserFooter.h"

#include "theme/DesignSystem.h"

namespace halcyne
{

// Paints a few lines of text about one preset, or nothing at all. The three show methods all go
// through setContent, which stores the mode with its own copy of the description and asks for a
// repaint; paint then picks the routine for that mode. Both routines cut pieces off a rectangle as
// they draw, so what comes first decides what room is left for the rest. Mouse clicks pass through
// to whatever lies behind.
PresetBrowserFooter::PresetBrowserFooter (DesignSystem& t) : theme (t)
{
    setInterceptsMouseClicks (false, false);
}

void PresetBrowserFooter::setContent (Content newContent, const PresetDescription& preset)
{
    content = newContent;
    description = preset;
    repaint();
}

void PresetBrowserFooter::showPreset (const PresetDescription& preset)
{
    setContent (Content::preset, preset);
}

void PresetBrowserFooter::showDraft (const PresetDescription& preset)
{
    setContent (Content::draft, preset);
}

void PresetBrowserFooter::showNothing()
{
    setContent (Content::nothing, {});
}

//==============================================================================
void PresetBrowserFooter::paint (juce::Graphics& g)
{
    if (content == Content::preset)
        paintPreset (g);
    else if (content == Content::draft)
        paintDraft (g);
}

void PresetBrowserFooter::paintPreset (juce::Graphics& g) const
{
    const auto labelColour = theme.getPaletteColour (DesignSystem::offText);
    const auto textColour = theme.getPaletteColour (DesignSystem::titleText);
    auto area = getLocalBounds();

    g.setFont (theme.getMediumFont (15.0f));
    g.setColour (theme.getPaletteColour (DesignSystem::themeAccent));
    g.drawText (description.name, area.removeFromTop (20), juce::Justification::centredLeft);

    const auto font = theme.getRegularFont (12.5f);
    const auto widthOf = [&] (const juce::String& text) {
        return (int) std::ceil (juce::GlyphArrangement::getStringWidth (font, text));
    };
    g.setFont (font);

    auto line = area.removeFromTop (18);
    // Cuts label, value and gap off the left of the line, so the order of the calls is the order
    // on screen. An empty value takes no room, and a pair is left out when fewer than 40 pixels
    // would remain for its value.
    const auto drawPair = [&] (const char* label, const juce::String& value, int maxWidth) {
        constexpr int minWidth = 40, labelGap = 6, pairGap = 18;
        const int labelWidth = widthOf (label) + labelGap;

        if (value.isEmpty() || line.getWidth() < labelWidth + minWidth)
            return;

        g.setColour (labelColour);
        g.drawText (label, line.removeFromLeft (labelWidth), juce::Justification::centredLeft);
        g.setColour (textColour);
        // A category 60 pixels wide takes 61, while one of 140 is held to 110 and drawn with an
        // ellipsis, so a long value cannot push the next pairs off the line.
        g.drawText (value, line.removeFromLeft (juce::jmin (widthOf (value) + 1, maxWidth)), juce::Justification::centredLeft);
        line.removeFromLeft (pairGap);
    };

    drawPair ("Category:", description.category, 110);
    drawPair ("Author:", description.author, 150);
    // The width is read before the label is cut off, so it is more than what remains;
    // removeFromLeft stops at the end of the line.
    drawPair ("Tags:", description.tags.joinIntoString ("  "), line.getWidth());

    g.setColour (textColour.withAlpha (0.9f));
    // The notes get at most two lines. A scale of 1 means that longer text is cut short, not
    // squeezed.
    g.drawFittedText (description.notes, area.withTrimmedTop (4), juce::Justification::topLeft, 2, 1.0f);
}

void PresetBrowserFooter::paintDraft (juce::Graphics& g) const
{
    const auto labelColour = theme.getPaletteColour (DesignSystem::offText);
    const auto accent = theme.getPaletteColour (DesignSystem::themeAccent);
    auto line = getLocalBounds().withHeight (18);
    g.setFont (theme.getRegularFont13());

    const auto draw = [&] (const juce::String& text, juce::Colour colour, int width) {
        g.setColour (colour);
        g.drawText (text, line.removeFromLeft (width), juce::Justification::centredLeft);
    };

    draw ("Category", labelColour, 66);
    draw (description.category, accent, 110);
    draw ("Tags", labelColour, 40);

    // The fixed pieces take 66 + 110 + 40 = 216 pixels, and the tags get the rest.
    if (description.tags.isEmpty())
        draw ("none yet - click them in the TAGS column", labelColour, line.getWidth());
    else
        draw (description.tags.joinIntoString ("   "), accent, line.getWidth());
}

} // namespace halcyne
