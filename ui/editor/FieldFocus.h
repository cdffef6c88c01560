// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Lets a text field have the keyboard only from a click on it to a click elsewhere.

    The framework hands a click on something that takes no keys to the nearest field, and leaves the keyboard there. What
    is typed for the host would end up in the patch. And when a click on a field brings the keyboard from the host, it gives it
    to what had it before the host.
*/
class FieldFocus final : private juce::MouseListener,
                         private juce::FocusChangeListener
{
public:
    explicit FieldFocus (juce::Component& areaToWatch) : area (areaToWatch)
    {
        area.addMouseListener (this, true);
        juce::Desktop::getInstance().addFocusChangeListener (this);
    }

    ~FieldFocus() override
    {
        juce::Desktop::getInstance().removeFocusChangeListener (this);
        area.removeMouseListener (this);
    }

    /** For the area's createKeyboardFocusTraverser(). */
    struct Traverser final : juce::KeyboardFocusTraverser
    {
        juce::Component* getDefaultComponent (juce::Component*) override { return nullptr; }
    };

private:
    void mouseDown (const juce::MouseEvent& event) override
    {
        auto* field = dynamic_cast<juce::TextEditor*> (juce::Component::getCurrentlyFocusedComponent());

        if (area.isParentOf (field) && ! field->getScreenBounds().contains (event.getScreenPosition()))
            field->giveAwayKeyboardFocus();

        clicked = dynamic_cast<juce::TextEditor*> (juce::Component::getCurrentlyFocusedComponent());
    }

    void globalFocusChanged (juce::Component* focused) override
    {
        if (focused == nullptr)
            clicked = nullptr; // it is done with, or the host has the keyboard
        else if (clicked != nullptr && focused->isParentOf (clicked))
            clicked->grabKeyboardFocus();
    }

    juce::Component& area;
    juce::Component::SafePointer<juce::TextEditor> clicked;
};

} // namespace halcyne
