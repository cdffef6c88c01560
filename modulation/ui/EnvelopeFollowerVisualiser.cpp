// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/EnvelopeFollowerVisualiser.h"

#include "theme/ThinCurve.h"

namespace halcyne
{

namespace
{
const juce::Colour gateColour (0xff44bbaa), peakColour (0xff4f847d), envelopeColour (0xff3d9ebe);

// Screen coordinates grow downwards, so 0 lies on the bottom edge and 1 on the top. Values outside
// that range are held at the edges.
float yOfProportion (juce::Rectangle<float> plot, float proportion)
{
    return plot.getBottom() - plot.getHeight() * juce::jlimit (0.0f, 1.0f, proportion);
}

/** The input and the gate that it has to pass share a scale in decibels. */
float toProportion (float level)
{
    constexpr float lowestDecibels = -96.0f;
    // Full level gives 1, half level about -6 dB and so 0.94, and anything at or below -96 dB
    // gives 0. Levels above 1 exceed the range and are clamped when they are drawn.
    return 1.0f - juce::Decibels::gainToDecibels (level, lowestDecibels) / lowestDecibels;
}
} // namespace

EnvelopeFollowerVisualiser::EnvelopeFollowerVisualiser (DesignSystem& t, const EnvelopeFollower& f)
    : ModulatorVisualiserPanel (t), follower (f), gateLevel (f.getGateLevel())
{
}

// Both histories are pushed before the results are combined. Inside the return expression, a
// moving envelope would skip the push of the peak, and the two curves would no longer line up in
// time.
bool EnvelopeFollowerVisualiser::advanceFrame()
{
    // The envelope goes in as it is, without the conversion to decibels that the peak gets.
    const bool envelopeMoves = envelope.push (follower.getMonitorValue());
    const bool peakMoves = peak.push (toProportion (follower.getInputPeak()));
    const float previousGate = std::exchange (gateLevel, follower.getGateLevel());
    return envelopeMoves || peakMoves || gateLevel != previousGate;
}

void EnvelopeFollowerVisualiser::paintContent (juce::Graphics& g, juce::Rectangle<float> frame)
{
    constexpr float titleHeight = 14.0f, margin = 2.0f, smallestWidth = 8.0f, smallestHeight = 4.0f;
    const auto colour = follower.getColour();
    const auto plot = frame.withTrimmedTop (titleHeight).withTrimmedBottom (margin + 2.0f).reduced (margin, 0.0f);

    g.setColour (colour.withAlpha (0.5f));
    g.setFont (theme.getRegularFont11());
    g.drawText ("ENV", frame.reduced (4.0f, 1.0f).withHeight (12.0f), juce::Justification::centredLeft);

    g.setColour (colour.withAlpha (0.08f));
    g.drawLine ({ plot.getBottomLeft(), plot.getBottomRight() }, 0.5f);

    // Too small a plot shows just the title and the base line. This also guarantees makeCurve
    // several points, as it divides by their number less one.
    if (plot.getWidth() < smallestWidth || plot.getHeight() < smallestHeight)
        return;

    paintGate (g, plot);

    g.setColour (peakColour.withAlpha (0.65f));
    drawThinCurve (g, makeCurve (peak, plot));

    const auto curve = makeCurve (envelope, plot);
    // The fill needs a closed shape down to the base line. It is a copy, so that the stroke below
    // follows the curve alone and not the sides and the bottom.
    auto area = curve;
    area.lineTo (plot.getBottomRight());
    area.lineTo (plot.getBottomLeft());
    area.closeSubPath();
    g.setColour (envelopeColour.withAlpha (0.15f));
    g.fillPath (area);
    g.setColour (envelopeColour.withAlpha (0.85f));
    drawThinCurve (g, curve, 1.5f);

    g.setColour (envelopeColour);
    // Marks the newest value, which is also the curve's last point at the right edge.
    g.fillEllipse (
        juce::Rectangle<float> (6.0f, 6.0f).withCentre ({ plot.getRight(), yOfProportion (plot, envelope.get (0)) }));
}

void EnvelopeFollowerVisualiser::paintGate (juce::Graphics& g, juce::Rectangle<float> plot) const
{
    constexpr float lowestLevel = 0.0001f;

    // A gate at or below 0.0001, which is -80 dB, or at full level and above gets no line. A gate
    // of 0.01 is -40 dB and is drawn at about 58 percent of the height.
    if (gateLevel <= lowestLevel || gateLevel >= 1.0f)
        return;

    const float y = yOfProportion (plot, toProportion (gateLevel));
    juce::Path pointer;
    pointer.addTriangle (plot.getX(), y - 3.0f, plot.getX() + 4.0f, y, plot.getX(), y + 3.0f);

    g.setColour (gateColour.withAlpha (0.55f));
    g.drawLine (plot.getX(), y, plot.getRight(), y, 1.0f);
    g.fillPath (pointer);
}

// Runs from the oldest value on the left to the newest on the right, one entry of the history for
// each point.
juce::Path EnvelopeFollowerVisualiser::makeCurve (const History& history, juce::Rectangle<float> plot)
{
    juce::Path curve;
    // About one point per pixel, up to 512; a wider plot spreads those points out instead of
    // reaching further back. At least two points are needed for the step below.
    const int numPoints = juce::jmin ((int) plot.getWidth(), 512);
    const float step = plot.getWidth() / (float) (numPoints - 1);

    for (int i = 0; i < numPoints; ++i)
    {
        const juce::Point point (plot.getX() + step * (float) i, yOfProportion (plot, history.get (numPoints - 1 - i)));

        if (i == 0)
            curve.startNewSubPath (point);
        else
            curve.lineTo (point);
    }

    return curve;
}

} // namespace halcyne
