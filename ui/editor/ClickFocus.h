// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Leaves the keyboard where a click put it that brought it from the host.

    The window hears of that only after the click, and then hands the keyboard to what had it when the host took it. So it is
    told at once who has it.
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
        if (hostHadKeyboard && area.hasKeyboardFocus (true))
        {
            area.getPeer()->handleFocusLoss();
            area.getPeer()->handleFocusGain();
        }
    }

    /** Called after the click. */
    void globalFocusChanged (juce::Component* focused) override { hostHadKeyboard = focused == nullptr; }

    juce::Component& area;
    bool hostHadKeyboard = true;
};

} // namespace halcyne
