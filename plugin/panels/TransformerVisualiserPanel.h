// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/FrameTimer.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The live picture of an engine or a source.

    It looks for news in every frame, and is painted only when there are some. Its owner calls stopUpdates() before the
    engine goes.
*/
class TransformerVisualiserPanel : public juce::Component
{
public:
    TransformerVisualiserPanel();

    std::function<void()> onDoubleClick;

    /** Set by the editor in silence: what moves by itself is painted less often then. */
    bool isResting = false;

    virtual void stopUpdates();

    /** What the timer does; true when the picture is painted again. */
    bool showNextFrame();

    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

protected:
    /** Moves on by one frame. False when the picture would be the same as before: then it is not painted. */
    virtual bool advanceFrame() { return true; }

    /** True when the user or the host has changed something that the picture shows, since this was last asked. */
    virtual bool settingsHaveChanged() { return false; }

private:
    void nextFrame();

    FrameTimer timer { [this] { nextFrame(); } };
};

} // namespace halcyne
