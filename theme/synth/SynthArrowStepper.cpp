// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/synth/SynthArrowStepper.h"

#include "theme/HardwareDrawing.h"
#include "theme/synth/SynthStyle.h"

namespace halcyne
{

void SynthArrowStepper::paint (juce::Graphics& g)
{
    auto area = getLocalBounds().toFloat();
    // Taking the left half off shrinks the area, which leaves the right half for the next line.
    drawArrowButton (g, area.removeFromLeft (0.5f * area.getWidth()).reduced (2.0f), left);
    drawArrowButton (g, area.reduced (2.0f), right);
}

void SynthArrowStepper::drawArrowButton (juce::Graphics& g, juce::Rectangle<float> area, Side side) const
{
    const bool pressed = side == pressedSide;
    drawKeyButtonBody (g, area.expanded (0.5f), synthColours::lamp, pressed, false, side == hoveredSide, isEnabled());

    const auto centre = area.getCentre().translated (0.0f, pressed ? 0.6f : -0.4f);
    // The side is -1 or 1, so its sign mirrors the triangle.
    const float tip = 2.5f * (float) side;
    juce::Path arrow;
    arrow.addTriangle (centre.translated (-tip, -4.0f), centre.translated (-tip, 4.0f), centre.translated (tip, 0.0f));
    g.setColour (synthColours::brightLamp.withAlpha (isEnabled() ? 0.9f : 0.35f));
    g.fillPath (arrow);
}

void SynthArrowStepper::change (Side& side, Side newSide)
{
    // Moving the mouse within one half repaints nothing.
    if (std::exchange (side, newSide) != newSide)
        repaint();
}

void SynthArrowStepper::mouseMove (const juce::MouseEvent& event)
{
    change (hoveredSide, getSideOf (event));
}

void SynthArrowStepper::mouseExit (const juce::MouseEvent&)
{
    change (hoveredSide, none);
}

void SynthArrowStepper::mouseUp (const juce::MouseEvent&)
{
    change (pressedSide, none);
}

void SynthArrowStepper::mouseDown (const juce::MouseEvent& event)
{
    // A disabled stepper neither shows a press nor asks its owner for anything.
    if (! isEnabled())
        return;

    change (pressedSide, getSideOf (event));

    const int current = getIndex != nullptr ? getIndex() : 0;
    const int last = (getCount != nullptr ? getCount() : count) - 1;
    // The pressed side is the step, -1 or 1. With three entries, a press on the right at index 2
    // gives 2 again, and the owner is not called. An index beyond the end, such as 5, goes to 2
    // with either key.
    const int next = juce::jmax (0, juce::jmin (last, current + pressedSide));

    // An empty choice makes last -1 and next 0, which is not a valid index and must not be set.
    if (next != current && last >= 0 && setIndex != nullptr)
        setIndex (next);
}

} // namespace halcyne
