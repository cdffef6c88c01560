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

} // namespace halcyne
