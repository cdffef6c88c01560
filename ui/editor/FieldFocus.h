// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Lets a text field have the keyboard only from a click on it to a click elsewhere.

    The framework hands a click on something that takes no keys to the nearest field, and leaves the keyboard there. What
    is typed for the host would end up in the patch.
*/
class FieldFocus final : private juce::MouseListener
{
public:
    explicit FieldFocus (juce::Component& areaToWatch) : area (areaToWatch) { area.addMouseListener (this, true); }
    ~FieldFocus() override { area.removeMouseListener (this); }

    /** For createKeyboardFocusTraverser() of the area, or of what holds it. */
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
    }

    juce::Component& area;
};

} // namespace halcyne
