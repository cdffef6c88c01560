// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** A chooser that fills its list when it opens, because what there is to choose changes with the patch. */
class DynamicModSourceCombo final : public juce::ComboBox
{
public:
    std::function<void()> populate;

    void showPopup() override
    {
        juce::NullCheckedInvocation::invoke (populate);
        ComboBox::showPopup();
    }
};

} // namespace halcyne
