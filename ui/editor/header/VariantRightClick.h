// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Adds a menu to the variation button: a right click offers variants of all engines at once. */
class VariantRightClick final : public juce::MouseListener
{
public:
    std::function<void()> onAllEnginesChosen;

    void mouseDown (const juce::MouseEvent&) override;

private:
    JUCE_DECLARE_WEAK_REFERENCEABLE (VariantRightClick)
};

/** A key on which a right click is no press, so that it only opens the menu. */
class LeftClickButton final : public juce::TextButton
{
public:
    using TextButton::TextButton;

    std::function<void()> onLeftClick;

private:
    void clicked (const juce::ModifierKeys& modifiers) override
    {
        if (! modifiers.isRightButtonDown())
            juce::NullCheckedInvocation::invoke (onLeftClick);
    }
};

} // namespace halcyne
