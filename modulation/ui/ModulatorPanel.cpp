// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulatorPanel.h"

#include "theme/DesignSystem.h"

namespace halcyne
{

// Recolours the controls that a panel passes in: boxes take the theme's whole dark style, labels
// just its text colour. The pointers are used unchecked, so none may be null.
void ModulatorPanel::styleOnDark (DesignSystem& theme,
                                  std::initializer_list<juce::ComboBox*> boxes,
                                  std::initializer_list<juce::Label*> labels)
{
    for (auto* box : boxes)
        theme.styleDarkComboBox (*box);

    for (auto* label : labels)
        label->setColour (juce::Label::textColourId, theme.getPaletteColour (DesignSystem::panelText));
}

} // namespace halcyne
