// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** How every menu looks, that of a box or one without a theme: like the engine picker, in rows that fit 15-pixel text. */
class MenuLook : public juce::LookAndFeel_V4
{
public:
    static constexpr int menuRowHeight = 22;

    void drawPopupMenuBackground (juce::Graphics&, int width, int height) override;
    int getPopupMenuBorderSize() override { return 4; }

    /** The framework makes the rows as low as the box's own text, and shrinks their font to fit. */
    juce::PopupMenu::Options getOptionsForComboBoxPopupMenu (juce::ComboBox&, juce::Label&) override;

    void getIdealPopupMenuItemSize (const juce::String&, bool isSeparator, int standardHeight, int& width, int& height) override;

protected:
    explicit MenuLook (ColourScheme);
};

} // namespace halcyne
