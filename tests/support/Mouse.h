// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** A hand on the mouse, which handles one component. */
class Mouse
{
public:
    explicit Mouse (juce::Component& c) : component (c) {}

    void move (float right, float up)
    {
        position += { right, -up };
        component.mouseMove (makeEvent (0, false));
    }

    void press (int modifiers = juce::ModifierKeys::leftButtonModifier)
    {
        buttons = modifiers;
        component.mouseDown (makeEvent (buttons, false));
    }

    /** Moves on with the pressed buttons and, for this stretch, these keys. */
    void drag (float right, float up, int keys = 0)
    {
        position += { right, -up };
        component.mouseDrag (makeEvent (buttons | keys, true));
    }

    void release() { component.mouseUp (makeEvent (buttons, true)); }

private:
    juce::MouseEvent makeEvent (int modifiers, bool dragged) const
    {
        const auto now = juce::Time::getCurrentTime();
        return { juce::Desktop::getInstance().getMainMouseSource(),
                 position,
                 juce::ModifierKeys (modifiers),
                 0.0f,
                 0.0f,
                 0.0f,
                 0.0f,
                 0.0f,
                 &component,
                 &component,
                 now,
                 { 20.0f, 20.0f },
                 now,
                 1,
                 dragged };
    }

    juce::Component& component;
    juce::Point<float> position { 20.0f, 20.0f };
    int buttons = 0;
};
