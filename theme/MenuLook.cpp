// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/MenuLook.h"

namespace halcyne
{

// Gives popup menus dark colours, a shaded background with a thin outline, and rows of one
// standard height. The colours set here are found again through findColour when a menu is painted.
MenuLook::MenuLook (ColourScheme scheme) : LookAndFeel_V4 (scheme)
{
    setColour (juce::PopupMenu::backgroundColourId, juce::Colour (0xff191c24));
    setColour (juce::PopupMenu::highlightedBackgroundColourId, juce::Colour (0xff15504c));
    setColour (juce::PopupMenu::headerTextColourId, juce::Colour (0xff13ad9a));
}

void MenuLook::drawPopupMenuBackground (juce::Graphics& g, int width, int height)
{
    const auto top = findColour (juce::PopupMenu::backgroundColourId);
    // The shading starts from the colour set for the background, so changing that colour changes
    // the top of the menu.
    g.setGradientFill (juce::ColourGradient::vertical (top, 0.0f, juce::Colour (0xff0e1015), (float) height));
    g.fillAll();
    g.setColour (juce::Colours::white.withAlpha (0.14f));
    g.drawRect (0, 0, width, height);
}

juce::PopupMenu::Options MenuLook::getOptionsForComboBoxPopupMenu (juce::ComboBox& box, juce::Label& label)
{
    // The base class fills in the other options, and the row height is replaced afterwards.
    return LookAndFeel_V4::getOptionsForComboBoxPopupMenu (box, label).withStandardItemHeight (menuRowHeight);
}

// The base class measures first, and its width is kept. Separators get a third of a row. Other
// items are raised to a full row if no standard height was asked for, and a taller one stays as it
// is.
void MenuLook::getIdealPopupMenuItemSize (const juce::String& text, bool isSeparator, int standardHeight, int& width, int& height)
{
    LookAndFeel_V4::getIdealPopupMenuItemSize (text, isSeparator, standardHeight, width, height);

    if (isSeparator)
        height = menuRowHeight / 3;
    else if (standardHeight <= 0)
        height = juce::jmax (height, menuRowHeight);
}

} // namespace halcyne
