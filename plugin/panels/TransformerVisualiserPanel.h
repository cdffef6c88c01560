// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The live picture of an engine or a source.

    It repaints on its own timer until stopUpdates() is called, which its owner does before the engine goes.
*/
class TransformerVisualiserPanel : public juce::Component,
                                   private juce::Timer
{
public:
    static constexpr int refreshMilliseconds = 33;

    TransformerVisualiserPanel();

    std::function<void()> onDoubleClick;

    virtual void stopUpdates();

    void mouseDoubleClick (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

protected:
    /** Called before each repaint, for what has to move on by one frame. */
    virtual void advanceFrame() {}

private:
    void timerCallback() override;
};

} // namespace halcyne
