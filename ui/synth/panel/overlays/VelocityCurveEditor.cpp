// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/overlays/VelocityCurveEditor.h"

#include "theme/Curves.h"
#include "ui/synth/panel/display/ScreenGlass.h"
#include "ui/synth/panel/SynthPanelStyle.h"

namespace halcyne
{

namespace
{
// Turns the height of the pointer into a bend from -100 to 100 and draws the velocity response
// that results. mouseDrag() only writes the parameter; the caption and the curve are both painted
// from bend.getFraction(). The threshold for "nearly straight" is shared, so the caption and the
// snapping agree.
constexpr float nearlyStraight = 0.04f;
constexpr float labelHeight = 16.0f;
} // namespace

void VelocityCurveEditor::mouseDrag (const juce::MouseEvent& event)
{
    const auto way = getLocalBounds().toFloat().reduced (10.0f).withTrimmedBottom (labelHeight);
    // The middle gives 0, the top 1 and the bottom -1: in an area 100 high, a pointer 25 above the
    // middle gives 0.5. The value follows the position itself, not the distance dragged. The lower
    // limit on the height prevents a division by zero.
    const float amount = juce::jlimit (-1.0f, 1.0f, 2.0f * (way.getCentreY() - event.position.y) / juce::jmax (way.getHeight(), 1.0f));

    // Opened by the first movement and reused by those that follow.
    if (! drag.has_value())
        drag.emplace (parameters, parameterId);

    // Exactly straight would be hard to hit by hand, so 0.03 becomes 0, while 0.05 is written as
    // 5.
    drag->set (std::abs (amount) < nearlyStraight ? 0.0f : 100.0f * amount);
    repaint();
}

void VelocityCurveEditor::paint (juce::Graphics& g)
{
    const auto bounds = getLocalBounds().toFloat(), bezel = bounds.reduced (2.0f), screen = bounds.reduced (5.0f);
    const float amount = bend.getFraction();

    g.setGradientFill (juce::ColourGradient::vertical (juce::Colour (0xff04060b), juce::Colour (0xff151b2c), bezel));
    g.fillRoundedRectangle (bezel, 5.0f);
    g.setColour (juce::Colours::white.withAlpha (0.1f));
    g.drawLine (bezel.getX() + 5.0f, bezel.getBottom() - 0.6f, bezel.getRight() - 5.0f, bezel.getBottom() - 0.6f);

    paintScreen (g, screen);
    paintScreenGlass (g, screen, 1.0f);
    // Drawn after the glass, so the curve lies on top of it.
    paintCurve (g, bounds.reduced (12.0f).withTrimmedBottom (labelHeight));

    g.setColour (synthColours::caption);
    g.setFont (juce::FontOptions (11.0f));
    g.drawText (std::abs (amount) < nearlyStraight
                    ? "LINEAR"
                    : (amount > 0.0f ? "CONCAVE - soft hits boosted" : "CONVEX - hard hits favoured"),
                bounds.withTop (bounds.getBottom() - labelHeight),
                juce::Justification::centred,
                false);
}

void VelocityCurveEditor::paintCurve (juce::Graphics& g, juce::Rectangle<float> plot) const
{
    const juce::Colour grid (0xff285279);
    g.setColour (grid.withAlpha (0.55f));

    for (const float share : { 0.25f, 0.5f, 0.75f })
    {
        g.drawLine ({ plot.getRelativePoint (share, 0.0f), plot.getRelativePoint (share, 1.0f) }, 0.6f);
        g.drawLine ({ plot.getRelativePoint (0.0f, share), plot.getRelativePoint (1.0f, share) }, 0.6f);
    }

    g.setColour (grid);
    g.drawLine ({ plot.getBottomLeft(), plot.getTopRight() });

    // A bend of 1 gives the exponent 0.5, which lifts a velocity of 0.25 to 0.5. A bend of -1
    // gives 2 and lowers it to 0.0625. At 0 the curve is the diagonal, and the ends at 0 and 1
    // stay put for every bend.
    const float exponent = std::exp2 (-bend.getFraction());
    const auto curve =
        makeCurve (plot, [&] (float velocity) { return plot.getBottom() - plot.getHeight() * std::pow (velocity, exponent); });

    // The wide, faint stroke has to come first, as a glow beneath the thin, bright one.
    for (const auto& [colour, thickness] :
         { std::pair (synthColours::lamp.withAlpha (0.3f), 6.0f), std::pair (synthColours::brightLamp, 2.0f) })
    {
        g.setColour (colour);
        g.strokePath (curve, { thickness, juce::PathStrokeType::curved, juce::PathStrokeType::rounded });
    }
}

} // namespace halcyne
