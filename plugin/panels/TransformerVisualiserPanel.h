// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The live picture of an engine or a source.

    It looks for news on its own timer, and is painted only when there are some, until stopUpdates() is called,
    which its owner does before the engine goes.
*/
class TransformerVisualiserPanel : public juce::Component,
                                   private juce::Timer
{
public:
    static constexpr int refreshMilliseconds = 33;

    TransformerVisualiserPanel();

    std::function<void()> onDoubleClick;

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
    void timerCallback() override;
};

} // namespace halcyne
