// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetBrowserStyle.h"

#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

// Gives plain JUCE buttons, scroll bars and text fields the look of the preset browser through a
// look-and-feel, colours and named properties. Each function sets up one control and keeps no
// state of its own. The buttons and fields refer to the theme without owning it, so it has to
// outlive them.
void styleBrowserKey (juce::Button& button, DesignSystem& theme, juce::Colour accent)
{
    button.setLookAndFeel (&theme);
    button.setWantsKeyboardFocus (false);
    button.getProperties().set ("ds_browserKey", true);
    setButtonAccent (button, accent);
}

void styleBrowserKey (juce::Button& button, DesignSystem& theme)
{
    // The accent is handed on as a plain colour, so a later change of the palette entry does not
    // alter it.
    styleBrowserKey (button, theme, theme.getPaletteColour (DesignSystem::themeAccent));
}

void styleBrowserScrollBar (juce::Viewport& viewport)
{
    viewport.setScrollBarThickness (browserScrollBarWidth);
    viewport.getVerticalScrollBar().setColour (juce::ScrollBar::thumbColourId, juce::Colour (0xffb8c4cf));
}

void styleBrowserField (juce::TextEditor& field, DesignSystem& theme, const juce::String& hint)
{
    const auto accent = theme.getPaletteColour (DesignSystem::themeAccent);
    const juce::Colour text (0xff10141b);

    field.setLookAndFeel (&theme);
    field.getProperties().set ("ds_insetField", true);
    field.setColour (juce::TextEditor::backgroundColourId, juce::Colours::white);
    // In a JUCE text editor the text colour and the font apply to text that is added later, so a
    // field has to be styled before it is filled.
    field.setColour (juce::TextEditor::textColourId, text);
    field.setColour (juce::TextEditor::highlightColourId, accent.withAlpha (0.35f));
    field.setColour (juce::TextEditor::highlightedTextColourId, text);
    field.setColour (juce::TextEditor::outlineColourId, juce::Colour (0xffb8c4cf));
    field.setColour (juce::TextEditor::focusedOutlineColourId, accent);
    field.setColour (juce::CaretComponent::caretColourId, accent);
    field.setFont (theme.getRegularFont (14.0f));
    field.setJustification (juce::Justification::centredLeft);
    // The justification already centres the text vertically, so only the left side needs an
    // indent.
    field.setIndents (6, 0);
    field.setTextToShowWhenEmpty (hint, juce::Colour (0xff6a7a8a));
}

} // namespace halcyne
