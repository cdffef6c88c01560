// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Two arrow keys that step through a choice and stop at its ends. The value is its owner's. */
class SynthArrowStepper : public juce::Component
{
public:
    SynthArrowStepper() = default;

    std::function<int()> getIndex;
    std::function<void (int)> setIndex;
    int count = 3;

    /** For a choice that grows and shrinks: asked at each press, in place of count. */
    std::function<int()> getCount;

    void paint (juce::Graphics&) override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

private:
    enum Side
    {
        left = -1,
        none = 0,
        right = 1
    };

    Side getSideOf (const juce::MouseEvent& event) const { return event.x < getWidth() / 2 ? left : right; }
    void change (Side& side, Side newSide);
    void drawArrowButton (juce::Graphics&, juce::Rectangle<float> area, Side) const;

    Side hoveredSide = none, pressedSide = none;
};

} // namespace halcyne
