// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/IconOrb.h"

#include "theme/DrawingBasics.h"
#include "theme/PathShadow.h"

namespace halcyne
{

namespace
{
/** A gradient whose light falls in from the upper left. */
juce::ColourGradient lightFrom (juce::Point<float> centre,
                                float radius,
                                float offset,
                                juce::Colour inner,
                                juce::Colour outer)
{
    // The radial gradient reaches from the shifted light point to a point beyond the lower right
    // edge. With an offset of 0.4 its reach is 1.98 radii, while the orb's far edge lies 1.57
    // radii away, so the orb stops at about 79% of the way to the outer colour.
    return { inner, centre.translated (-offset * radius, -offset * radius), outer, centre.translated (radius, radius), true };
}

void drawGlow (juce::Graphics& g, const juce::Path& orb, juce::Point<float> centre, float radius, float glow, juce::Colour colour)
{
    // A tiny orb's blur would round to nothing: a radius of 0.4 gives 0.48 and so 0, which is
    // raised to 1.
    drawPathShadow (g, orb, { colour.withAlpha (glow * 0.75f), juce::jmax (1, juce::roundToInt (radius * 1.2f)), {} });

    auto light = lightFrom (centre, radius, 0.3f, juce::Colours::white.withAlpha (glow), colour);
    light.addColour (0.35, colour.brighter (0.6f).withAlpha (glow));
    g.setGradientFill (light);
    g.fillPath (orb);
}
} // namespace

// Paints from back to front: bezel, unlit orb, outline, glow if there is one, and last the
// reflection, which must stay on top.
void drawIconOrb (juce::Graphics& g, float centreX, float centreY, float diameter, float glow, juce::Colour colour)
{
    const juce::Point centre (centreX, centreY);
    const auto radius = diameter * 0.5f;
    // The glow feeds alpha values, which have to stay within 0..1.
    const auto lit = juce::jlimit (0.0f, 1.0f, glow);

    // The bezel reaches 1.3 beyond the orb all round, and the orb then covers all but that rim.
    const auto bezel = circleAround (centre, 2.0f * (radius + 1.3f));
    g.setGradientFill ({ juce::Colour (0xff05060a), bezel.getTopLeft(), juce::Colour (0xff3a4258), bezel.getBottomRight(), false });
    g.fillEllipse (bezel);

    juce::Path orb;
    orb.addEllipse (circleAround (centre, 2.0f * radius));

    const auto unlit = colour.withMultipliedBrightness (0.32f);
    g.setGradientFill (lightFrom (centre, radius, 0.4f, unlit.brighter (0.3f), unlit.darker (0.6f)));
    g.fillPath (orb);

    g.setColour (colour.withAlpha ((juce::uint8) 46));
    g.drawEllipse (circleAround (centre, 2.0f * radius), 0.8f);

    if (lit > 0.001f)
        drawGlow (g, orb, centre, radius, lit, colour);

    // The reflection's alpha goes from 0.35 when unlit to 0.85 at full glow.
    g.setColour (juce::Colours::white.withAlpha (0.35f + 0.5f * lit));
    g.fillEllipse (centreX - 0.55f * radius, centreY - 0.6f * radius, 0.55f * radius, 0.42f * radius);
}

} // namespace halcyne
