// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/synth/SynthKnobDrawing.h"

#include "theme/ControlStyles.h"
#include "theme/KeptPicture.h"
#include "theme/PathShadow.h"

namespace halcyne
{

namespace
{
// Draws one knob by layers in a fixed order, from the measures that the constructor has worked
// out. The well and the cap, which do not change with the value, go through drawKeptPicture, while
// the lamps, detents, value arc, pointer and modulation are drawn directly at every call. Angles
// count in radians clockwise from the top, and proportions from 0 to 1 become angles through
// angleAt. Two skins, told apart by the slider's "synth_skin" property, set the measures.
constexpr float pi = juce::MathConstants<float>::pi;
} // namespace

/** What distinguishes the two sizes; all but the inset are parts of a radius. */
struct SynthKnobDrawing::Skin
{
    bool hasLamps;
    // Not all are parts of the same radius: arc is a part of the body, the pointer and the
    // modulation dot are parts of the cap's radius, and the others of the whole radius. The inset
    // is in the units of the drawing, so the rim of the cap keeps its width at every knob size.
    float body, arc, track, detents, faceInset, pointer, modulationArc, modulationDot;
};

// The skins are static, so the reference that a drawing keeps stays valid. A slider without the
// property gets the small skin.
const SynthKnobDrawing::Skin& SynthKnobDrawing::findSkin (const juce::Slider& slider)
{
    static constexpr Skin large { true, 0.66f, 1.16f, 0.07f, 0.8f, 2.6f, 0.1f, 0.05f, 0.085f },
        small { false, 0.78f, 1.18f, 0.1f, 0.96f, 2.2f, 0.13f, 0.07f, 0.11f };
    return slider.getProperties()["synth_skin"].toString() == "knob_large" ? large : small;
}

// The later measures build on the earlier ones. A large knob of 100 by 100 has a radius of 50, an
// arc radius of 1.16 * 0.66 * 50 = 38.28, a track of 3.5 and a cap radius of 38.28 - 1.75 - 3.2 =
// 33.33.
SynthKnobDrawing::SynthKnobDrawing (juce::Rectangle<int> area, juce::Range<float> a, float p, const juce::Slider& s)
    : skin (findSkin (s)),
      accent (SynthAccent::of (s)),
      slider (s),
      centre (area.toFloat().getCentre()),
      angles (a),
      position (p),
      radius (0.5f * (float) juce::jmin (area.getWidth(), area.getHeight())),
      arcRadius (skin.arc * skin.body * radius),
      trackWidth (skin.track * radius),
      capRadius (arcRadius - 0.5f * trackWidth - 3.2f)
{
}

void SynthKnobDrawing::draw (juce::Graphics& g) const
{
    const auto area = circle (radius, centre);
    const juce::String size (skin.hasLamps ? "large " : "small ");

    // The name holds the size and both angles, which are all that the well depends on besides its
    // area. Anything else that drawWell came to use would have to go into the name too.
    drawKeptPicture (g,
                     area,
                     size + "synth knob well " + juce::String (angles.getStart()) + juce::String (angles.getEnd()),
                     [this] (auto& picture) { drawWell (picture); });

    if (skin.hasLamps)
        drawLamps (g);

    // The detents reach from just outside the cap to the track, so the value arc has to come after
    // them to run across their outer ends.
    drawDetents (g);
    drawValueArc (g);
    // Neither the value nor the accent may enter drawCap, as this name does not mention them; that
    // is why the pointer is drawn separately, on top.
    drawKeptPicture (g, area, size + "synth knob cap ", [this] (auto& picture) { drawCap (picture); });
    drawPointer (g);

    if ((int) slider.getProperties()["ds_modCount"] > 0)
        drawModulation (g);
}

//==============================================================================
bool SynthKnobDrawing::isReached (float proportion) const
{
    // Place and position are rounded differently, so a lamp or detent exactly at the value could
    // otherwise stay dark.
    constexpr float tolerance = 0.0001f;
    return position + tolerance >= proportion;
}

juce::Rectangle<float> SynthKnobDrawing::circle (float r, juce::Point<float> middle) const
{
    return juce::Rectangle<float> (2.0f * r, 2.0f * r).withCentre (middle);
}

// The rounded ends reach half the thickness beyond the range on either side.
void SynthKnobDrawing::strokeArc (juce::Graphics& g, float r, juce::Range<float> range, float thickness) const
{
    juce::Path arc;
    arc.addCentredArc (centre.x, centre.y, r, r, 0.0f, range.getStart(), range.getEnd(), true);
    g.strokePath (arc, { thickness, juce::PathStrokeType::curved, juce::PathStrokeType::rounded });
}

void SynthKnobDrawing::drawWell (juce::Graphics& g) const
{
    // The well ends 0.6 inside the track and the cap is 2.6 smaller still, so a dark ring of that
    // width stays visible between them.
    const auto well = circle (arcRadius - 0.5f * trackWidth - 0.6f, centre);
    g.setGradientFill (
        juce::ColourGradient::vertical (juce::Colour (0xff080a0f), well.getY(), juce::Colour (0xff1a1e2c), well.getBottom()));
    g.fillEllipse (well);

    // The widest stroke has the same width as the glow of the value arc, which therefore covers it
    // exactly where the value has reached.
    g.setColour (juce::Colour (0x29000000));
    strokeArc (g, arcRadius, angles, getGlowWidth());
    g.setColour (juce::Colour (0xad0d0f14));
    strokeArc (g, arcRadius, angles, trackWidth);
    g.setColour (juce::Colour (0x0dffffff));
    strokeArc (g, arcRadius, angles, 0.3f * trackWidth);
}

void SynthKnobDrawing::drawLamps (juce::Graphics& g) const
{
    constexpr int numLamps = 32;
    const float size = 0.055f * radius;
    // The ring keeps the default colours unless the slider asks for its accent here as well.
    const auto lamp = slider.getProperties()["synth_ringAccent"] ? accent : SynthAccent {};

    for (int i = 0; i < numLamps; ++i)
    {
        // Dividing by one less than the number puts the first lamp at the start angle and the last
        // at the end angle. At position 0.5 the lamps 0 to 15 are lit, as 15/31 is 0.484 and 16/31
        // is 0.516; at position 0 the first is still lit.
        const float place = (float) i / (numLamps - 1);
        const auto middle = centre.getPointOnCircumference (0.92f * radius, angleAt (place));

        if (isReached (place))
        {
            g.setColour (lamp.normal.withAlpha (0.3f));
            g.fillEllipse (circle (1.9f * size, middle));
            g.setColour (lamp.bright);
            g.fillEllipse (circle (size, middle));
        }
        else
        {
            g.setColour (juce::Colours::black.withAlpha (0.2f));
            g.fillEllipse (circle (1.7f * size, middle));
            g.setColour (juce::Colour (0xff20242d).withAlpha (0.72f));
            g.fillEllipse (circle (size, middle));
            g.setColour (juce::Colours::white.withAlpha (0.06f));
            g.drawEllipse (circle (size, middle), 0.6f);
        }
    }
}

void SynthKnobDrawing::drawDetents (juce::Graphics& g) const
{
    // On a large knob with a radius of 50 the marks run from 33.5 to 40, just clear of the cap's
    // 33.33.
    const float outer = skin.detents * radius, inner = outer - 0.13f * radius;

    for (const double detent : getDetentPositions (slider))
    {
        // A detent outside the travel is drawn at the nearer end of it.
        const float place = juce::jlimit (0.0f, 1.0f, (float) detent);
        const float angle = angleAt (place);
        g.setColour (juce::Colour (isReached (place) ? 0xbf32b8ff : 0xe620242d));
        g.drawLine ({ centre.getPointOnCircumference (inner, angle), centre.getPointOnCircumference (outer, angle) },
                    juce::jmax (1.0f, 0.05f * radius));
    }
}

void SynthKnobDrawing::drawValueArc (juce::Graphics& g) const
{
    // A range never has a negative length, so an end before the start gives an empty one and no
    // arc is drawn.
    const juce::Range<float> reached (angles.getStart(), angleAt (position));

    if (reached.getLength() > 0.001f)
    {
        g.setColour (accent.normal.withAlpha (0.35f));
        strokeArc (g, arcRadius, reached, getGlowWidth());
        g.setColour (accent.bright);
        strokeArc (g, arcRadius, reached, trackWidth);
    }
}

// Paints from the back to the front: shadow, metal rim, face, sheen and edges. The gradients run
// from the upper left to the lower right, so the light seems to come from the upper left, and the
// bright edge has to agree with that.
void SynthKnobDrawing::drawCap (juce::Graphics& g) const
{
    const auto cap = circle (capRadius, centre);
    // Gives a point in parts of r from the centre, with y downwards, so the gradients scale with
    // the cap.
    const auto at = [this] (float r, float x, float y) { return centre + juce::Point (x, y) * r; };
    juce::Path outline;
    outline.addEllipse (cap);
    drawPathShadow (g, outline, { juce::Colour (0xd9000000), 3, { 1, 2 } });

    juce::ColourGradient metal (
        juce::Colour (0xff6c7588), at (capRadius, -0.75f, -0.75f), juce::Colour (0xff07080b), at (capRadius, 0.75f, 0.75f), false);
    metal.addColour (0.45, juce::Colour (0xff252a35));
    g.setGradientFill (metal);
    g.fillPath (outline);

    const float faceRadius = capRadius - skin.faceInset;
    g.setGradientFill (
        { juce::Colour (0xff2b303c), at (faceRadius, -0.6f, -0.8f), juce::Colour (0xff15181f), at (faceRadius, 0.6f, 0.8f), false });
    g.fillEllipse (circle (faceRadius, centre));
    g.setColour (juce::Colour (0x59000000));
    g.drawEllipse (circle (faceRadius, centre), 0.6f);

    g.setGradientFill (
        { juce::Colour (0x21ffffff), at (capRadius, -0.35f, -0.45f), juce::Colour (0x00ffffff), at (capRadius, 0.55f, 0.45f), true });
    g.fillPath (outline);
    g.setColour (juce::Colour (0x33ffffff));
    // From -99 to 9 degrees, which is from the left side to just past the top.
    strokeArc (g, capRadius - 0.5f, { -0.55f * pi, 0.05f * pi }, 0.8f);
    g.setColour (juce::Colour (0x99000000));
    g.drawEllipse (cap, 0.6f);
}

void SynthKnobDrawing::drawPointer (juce::Graphics& g) const
{
    g.setColour (accent.bright);
    // The modulation dot sits at the same distance from the centre, so with no offset it lies in
    // the middle of the pointer.
    g.fillEllipse (
        circle (skin.pointer * capRadius, centre.getPointOnCircumference (0.66f * capRadius, angleAt (position))));
}

/** An arc from the knob's value to the place to which modulation has moved it, and a dot there. */
void SynthKnobDrawing::drawModulation (juce::Graphics& g) const
{
    const auto red = synthColours::modulation;
    const float offset = slider.getProperties()["ds_modOffset"];
    // Modulation beyond the travel stops at its end: 0.9 with an offset of 0.3 is shown at 1.
    const float moved = angleAt (juce::jlimit (0.0f, 1.0f, position + offset));
    const auto middle = centre.getPointOnCircumference (0.66f * capRadius, moved);

    g.setColour (red.withAlpha (0.85f));
    // between() puts the ends in order, so a negative offset works too: 0.6 with -0.2 gives the
    // arc from 0.4 to 0.6. A plain range would be empty there.
    strokeArc (g, arcRadius, juce::Range<float>::between (angleAt (position), moved), skin.modulationArc * radius);
    g.setColour (red.withAlpha (0.45f));
    g.fillEllipse (circle (1.8f * skin.modulationDot * capRadius, middle));
    g.setColour (red);
    g.fillEllipse (circle (skin.modulationDot * capRadius, middle));
}

} // namespace halcyne
