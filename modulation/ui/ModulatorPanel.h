// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;

/** The controls of one modulator in the modulation strip. */
class ModulatorPanel : public juce::Component
{
public:
    /** The patch's layers or its sidechain may have changed. */
    virtual void refreshSources() {}

protected:
    /** Gives controls the colours that suit the strip. */
    static void styleOnDark (DesignSystem&,
                             std::initializer_list<juce::ComboBox*>,
                             std::initializer_list<juce::Label*>);
};

} // namespace halcyne
