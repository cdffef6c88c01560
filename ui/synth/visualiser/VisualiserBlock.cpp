// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/visualiser/VisualiserBlock.h"

namespace halcyne
{

void VisualiserBlock::Dot::paint (juce::Graphics& g) const
{
    // The halo goes first, so that the solid core lies on top of it; both share a centre.
    g.setColour (colour.withAlpha (haloAlpha));
    g.fillEllipse (getHalo());
    g.setColour (colour);
    g.fillEllipse (getHalo().withSizeKeepingCentre (size, size));
}

VisualiserBlock::VisualiserBlock (const SynthSource& source) : synth (source)
{
    // Clicks fall through to the panel, which tests handles and the switch itself.
    setInterceptsMouseClicks (false, false);
}

// A low block of 300 by 60 leaves 154 by 50 between the texts; one of 200 by 100 leaves 184 by 69
// below them.
juce::Rectangle<float> VisualiserBlock::getPlot() const
{
    const auto bounds = getLocalBounds().toFloat();
    return isLow() ? bounds.reduced (0.0f, 5.0f).withTrimmedLeft (84.0f).withTrimmedRight (62.0f)
                   : bounds.reduced (8.0f).withTrimmedTop (15.0f);
}

void VisualiserBlock::paintFrame (juce::Graphics& g, const juce::String& title, juce::Colour colour, const juce::String& remark) const
{
    constexpr float corner = 6.0f;
    const auto bounds = getLocalBounds().toFloat();
    // Title and remark share this rectangle and are kept apart by justification alone, so long
    // texts can meet.
    const auto heading = bounds.reduced (8.0f, 4.0f).withHeight (14.0f);

    g.setColour (ground);
    g.fillRoundedRectangle (bounds, corner);
    g.setColour (withAlpha (gridColour, 140));
    // Half a pixel inwards, so that the line, one pixel wide, lies wholly inside the bounds
    // instead of being clipped.
    g.drawRoundedRectangle (bounds.reduced (0.5f), corner, 1.0f);

    g.setColour (withAlpha (colour, 217));
    g.setFont (makeTrackedFont (11.0f));
    drawText (g, title, heading, juce::Justification::topLeft);

    g.setColour (withAlpha (synthColours::caption, 140));
    g.setFont (makeTrackedFont (10.0f));
    drawText (g, remark, heading, juce::Justification::topRight);
}

void VisualiserBlock::stroke (juce::Graphics& g, const juce::Path& path, float thickness, juce::Colour colour)
{
    g.setColour (colour);
    // Curved joints keep sharp corners of a wave from growing spikes.
    g.strokePath (path, juce::PathStrokeType (thickness, juce::PathStrokeType::curved, juce::PathStrokeType::rounded));
}

void VisualiserBlock::drawText (juce::Graphics& g, const juce::String& text, juce::Rectangle<float> area, juce::Justification justification)
{
    // The last argument shortens text that doesn't fit with an ellipsis.
    g.drawText (text, area.toType<int>(), justification, true);
}

} // namespace halcyne
