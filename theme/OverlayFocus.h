// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Hands the keyboard on to an overlay when the window below it gets it.

    After a click or a drop many hosts take the keyboard for a moment. With the window the framework then also gives it back to
    what had it before the overlay opened.
*/
class OverlayFocus final : private juce::FocusChangeListener
{
public:
    OverlayFocus (juce::Component& overlayToServe, std::function<void()> takeKeyboard)
        : overlay (overlayToServe), take (std::move (takeKeyboard))
    {
        juce::Desktop::getInstance().addFocusChangeListener (this);
    }

    ~OverlayFocus() override { juce::Desktop::getInstance().removeFocusChangeListener (this); }

private:
    void globalFocusChanged (juce::Component* focused) override
    {
        if (overlay.isShowing() && focused != nullptr && focused->isParentOf (&overlay))
            take();
    }

    juce::Component& overlay;
    std::function<void()> take;

    JUCE_DECLARE_NON_COPYABLE (OverlayFocus)
};

} // namespace halcyne
