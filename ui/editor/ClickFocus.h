// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Leaves the keyboard where a click put it.

    When the host or another instance had it, or the host takes it for a moment, the window hears of that only after the click,
    and then hands the keyboard to what had it before. So it is told at once who has it.
*/
class ClickFocus final : private juce::MouseListener,
                         private juce::FocusChangeListener
{
public:
    explicit ClickFocus (juce::Component& areaToWatch) : area (areaToWatch)
    {
        area.addMouseListener (this, true);
        juce::Desktop::getInstance().addFocusChangeListener (this);
    }

    ~ClickFocus() override
    {
        juce::Desktop::getInstance().removeFocusChangeListener (this);
        area.removeMouseListener (this);
    }

private:
    void mouseDown (const juce::MouseEvent&) override
    {
        if (area.hasKeyboardFocus (true) && focusedBefore != juce::Component::getCurrentlyFocusedComponent())
        {
            area.getPeer()->handleFocusLoss();
            area.getPeer()->handleFocusGain();
        }
    }

    /** Called after the click. */
    void globalFocusChanged (juce::Component* focused) override { focusedBefore = focused; }

    juce::Component& area;
    juce::Component::SafePointer<juce::Component> focusedBefore;
};

} // namespace halcyne
