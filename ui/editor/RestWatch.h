// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Tells when a window has been left alone for two seconds: no sound, and no hand on the mouse over it. */
class RestWatch final : private juce::MouseListener
{
public:
    explicit RestWatch (juce::Component& windowToWatch) : window (windowToWatch) { window.addMouseListener (this, true); }
    ~RestWatch() override { window.removeMouseListener (this); }

    /** Call it once in a frame. */
    bool isResting (bool hasSound) noexcept
    {
        quietFrames = hasSound ? 0 : juce::jmin (quietFrames + 1, framesBeforeRest);
        return quietFrames == framesBeforeRest;
    }

private:
    static constexpr int framesBeforeRest = 60;

    void mouseMove (const juce::MouseEvent&) override { quietFrames = 0; }
    void mouseDown (const juce::MouseEvent&) override { quietFrames = 0; }
    void mouseDrag (const juce::MouseEvent&) override { quietFrames = 0; }

    juce::Component& window;
    int quietFrames = 0;
};

} // namespace halcyne
