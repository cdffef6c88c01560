// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/header/VariantRightClick.h"

namespace halcyne
{

// Opens a one-item menu on a right press and calls onAllEnginesChosen if the item is picked;
// closing the menu gives 0, and the weak reference tells when the listener has been destroyed
// meanwhile.
void VariantRightClick::mouseDown (const juce::MouseEvent& event)
{
    if (! event.mods.isRightButtonDown())
        return;

    juce::PopupMenu menu;
    menu.addItem (1, "Variants on all Engines");
    menu.showMenuAsync (juce::PopupMenu::Options().withMousePosition(),
                        [weakThis = juce::WeakReference<VariantRightClick> (this)] (int result) {
                            if (result == 1 && weakThis != nullptr)
                                juce::NullCheckedInvocation::invoke (weakThis->onAllEnginesChosen);
                        });
}

} // namespace halcyne
