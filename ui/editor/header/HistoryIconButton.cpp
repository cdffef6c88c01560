// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/header/HistoryIconButton.h"

namespace halcyne
{

// Draws the upper half of a circle with an arrowhead at its end: JUCE counts angles clockwise from
// the top, so undo runs from +90 to -90 degrees, right to left, and redo the other way.
void HistoryIconButton::drawIcon (juce::Graphics& g, juce::Rectangle<float> area) const
{
    constexpr auto quarterTurn = juce::MathConstants<float>::halfPi;
    constexpr auto thickness = 1.6f;

    const auto radius = 0.4f * juce::jmin (area.getWidth(), area.getHeight());
    const auto end = direction == Direction::undo ? -quarterTurn : quarterTurn;

    juce::Path arc, arrow;
    arc.addCentredArc (area.getCentreX(), area.getCentreY() + 0.5f * radius, radius, radius, 0.0f, -end, end, true);
    juce::PathStrokeType (thickness).createStrokeWithArrowheads (arrow, arc, 0.0f, 0.0f, 4.0f * thickness, 3.0f * thickness);
    g.fillPath (arrow);
}

} // namespace halcyne
