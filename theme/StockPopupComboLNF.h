// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/DesignSystem.h"

namespace halcyne
{

/** The theme for combo boxes with many entries: their menus keep the framework's own font and row height. */
class StockPopupComboLNF final : public DesignSystem
{
public:
    juce::Font getPopupMenuFont() override { return LookAndFeel_V4::getPopupMenuFont(); }

    juce::PopupMenu::Options getOptionsForComboBoxPopupMenu (juce::ComboBox& box, juce::Label& label) override
    {
        return LookAndFeel_V4::getOptionsForComboBoxPopupMenu (box, label).withStandardItemHeight (0);
    }
};

} // namespace halcyne
