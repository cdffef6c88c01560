// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** A hand on the mouse, which handles one component. */
class Mouse
{
public:
    explicit Mouse (juce::Component& c) : Mouse (c, c) {}

    /** For someone who listens to the component's mouse events. */
    Mouse (juce::Component& c, juce::MouseListener& l) : component (c), listener (l) {}

    // Up is positive here, while a component's y grows downwards: from the start at (20, 20), move
    // (5, 10) leads to (25, 10).
    void move (float right, float up)
    {
        position += { right, -up };
        listener.mouseMove (makeEvent (0, false));
    }

    void enter() { listener.mouseEnter (makeEvent (0, false)); }
    void leave() { listener.mouseExit (makeEvent (0, false)); }

    // The buttons are remembered for the drags and the release that follow. Moves and wheel turns
    // do not send them.
    void press (int modifiers = juce::ModifierKeys::leftButtonModifier)
    {
        buttons = modifiers;
        listener.mouseDown (makeEvent (buttons, false));
    }

    /** Moves on with the pressed buttons and, for this stretch, these keys. */
    void drag (float right, float up, int keys = 0)
    {
        position += { right, -up };
        // The keys are joined to the buttons for this one event and are not remembered.
        listener.mouseDrag (makeEvent (buttons | keys, true));
    }

    void release() { listener.mouseUp (makeEvent (buttons, true)); }

    // Sends a vertical turn only, marked as neither reversed, smooth nor inertial. The pointer
    // stays where it is.
    void turnWheel (float up, int keys = 0) { listener.mouseWheelMove (makeEvent (keys, false), { 0.0f, up, false, false, false }); }

private:
    // Builds the event by hand and the callers pass it straight to the listener, so the component
    // needs no window and no hit test takes place. The mouse-down position is fixed at the
    // starting point (20, 20), so a listener that asks for the distance from there gets the sum of
    // all moves and drags so far.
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
    juce::MouseListener& listener;
    juce::Point<float> position { 20.0f, 20.0f };
    int buttons = 0;
};
