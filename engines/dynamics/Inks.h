// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/DrawingBasics.h"
#include "theme/ThinCurve.h"

namespace halcyne
{

/** A line of one pixel across an area, which stays sharp. */
inline void drawRow (juce::Graphics& g, juce::Rectangle<float> area, float y)
{
    g.drawHorizontalLine ((int) y, area.getX(), area.getRight());
}

inline void drawColumn (juce::Graphics& g, juce::Rectangle<float> area, float x)
{
    g.drawVerticalLine ((int) x, area.getY(), area.getBottom());
}

inline void fillDot (juce::Graphics& g, juce::Point<float> centre, float diameter, juce::Colour colour)
{
    g.setColour (colour);
    g.fillEllipse (circleAround (centre, diameter));
}

inline void stroke (juce::Graphics& g, const juce::Path& path, float width, juce::Colour colour)
{
    g.setColour (colour);
    g.strokePath (path, { width, juce::PathStrokeType::beveled }); // a mitre would shoot out where a signal turns sharply
}

/** For a thin line of straight pieces that runs from left to right, however jagged. */
inline void drawTrace (juce::Graphics& g, const juce::Path& curve, float width, juce::Colour colour)
{
    g.setColour (colour);
    drawThinCurve (g, curve, width);
}

/** A text in a box of x, y, width and height. */
inline void drawLabel (juce::Graphics& g,
                       const juce::String& text,
                       juce::Rectangle<float> box,
                       juce::Justification place = juce::Justification::centred)
{
    g.drawText (text, box, place);
}

} // namespace halcyne
