// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/KnobDrawing.h"

#include "ui/editor/ControlStyles.h"
#include "ui/editor/DesignSystem.h"
#include "ui/editor/HardwareDrawing.h"

namespace halcyne
{

namespace
{
using juce::Colour;
namespace Colours = juce::Colours;
using juce::PathStrokeType;
using juce::Point;

// Paints a rotary knob in layers, from the marks round its edge to the pointer on its cap. draw()
// turns the bounds into a set of radii (Rings) and the slider's properties into colours and flags
// (Style), then hands them to one function per layer. Positions are proportions from 0 to 1 that
// Travel turns into angles, so marks, value arc and pointer agree. The order of the calls is the
// stacking order, and nothing is kept from one call to the next.
constexpr float pi = juce::MathConstants<float>::pi;

/** Where the rings of a knob lie. */
struct Rings
{
    // A square of 100 gives a pad of 16.4 and an inner radius of 33.6, hence body 34.9, arcOuter
    // 40.7, ticks 46.4, knob 31.7 and cap 28.7. The arc and the ticks lie in the pad, which grows
    // with the area.
    explicit Rings (juce::Rectangle<float> area)
    {
        const float pad = 0.164f * juce::jmin (area.getWidth(), area.getHeight());
        const auto inner = area.reduced (pad);
        const float radius = 0.5f * juce::jmin (inner.getWidth(), inner.getHeight());

        centre = inner.getCentre();
        body = radius + 0.08f * pad;
        arcOuter = radius + 0.43f * pad;
        ticks = radius + 0.78f * pad;
        // The gap round the knob is 3.2, or a fifth of the body where that is less, which is so
        // for a body under 16.
        knob = juce::jmax (0.8f * body, body - 3.2f);
        // The rim is 15% of the knob, but at least 1.8 and at most 3: a knob radius of 10 gets 1.8
        // rather than 1.5.
        cap = knob - juce::jlimit (1.8f, 3.0f, 0.15f * knob);
    }

    float arcWidth() const noexcept { return arcOuter - body; }
    // A stroke of arcWidth() along this radius fills the band from body to arcOuter.
    float arcRadius() const noexcept { return 0.5f * (body + arcOuter); }

    // Angles are in radians, clockwise from twelve o'clock, as JUCE counts them for both points
    // and arcs.
    juce::Line<float> spoke (float angle, float from, float to) const
    {
        return { centre.getPointOnCircumference (from, angle), centre.getPointOnCircumference (to, angle) };
    }

    juce::Rectangle<float> circle (float radius) const
    {
        return juce::Rectangle<float> (2.0f * radius, 2.0f * radius).withCentre (centre);
    }

    juce::Path arc (float radius, float from, float to) const
    {
        juce::Path path;
        path.addCentredArc (centre.x, centre.y, radius, radius, 0.0f, from, to, true);
        return path;
    }

    Point<float> centre;
    float body, arcOuter, ticks, knob, cap;
};

/** What the knob's properties say about its look. */
struct Style
{
    // A number or flag that the slider doesn't have reads as zero or false, so a plain slider
    // shows no modulation and fills its arc from the start.
    Style (const juce::Slider& slider, Colour themeAccent)
        : accent (getColourProperty (slider, "ds_accent", themeAccent)),
          arcStart (getColourProperty (slider, "ds_gradStart", themeAccent)),
          arcEnd (getColourProperty (slider, "ds_gradEnd", themeAccent)),
          arcMiddle (getColourProperty (slider, "ds_gradMid", Colours::transparentBlack)),
          detents (getDetentPositions (slider)),
          modulation (slider.getProperties()["ds_modOffset"]),
          hasArcMiddle (slider.getProperties().contains ("ds_gradMid")),
          bipolar (slider.getProperties()["ds_bipolar"]),
          light (slider.getProperties()["ds_whiteTicks"])
    {
    }

    const Colour accent, arcStart, arcEnd, arcMiddle;
    const std::vector<double> detents;
    const float modulation;
    // hasArcMiddle is needed beside arcMiddle because the transparent fallback must not be blended
    // into the arc.
    const bool hasArcMiddle, bipolar, light;
};

//==============================================================================
void drawMarks (juce::Graphics& g, const Rings& rings, const KnobDrawing::Travel& travel, const Style& style)
{
    // Detents replace the regular ticks; the two are not drawn together.
    if (! style.detents.empty())
    {
        g.setColour (Colour (0xcc2244aa));

        for (const auto detent : style.detents)
            g.drawLine (rings.spoke (travel.angleAt ((float) detent), rings.ticks - 5.0f, rings.ticks + 3.0f), 1.5f);

        return;
    }

    constexpr int numTicks = 7;
    g.setColour (style.light ? Colours::white : Colour (0x88888888));

    // The ticks include both ends of the travel: 0, 1/6, 2/6 and so on up to 1. The cast keeps
    // this from being an integer division.
    for (int i = 0; i < numTicks; ++i)
        g.drawLine (rings.spoke (travel.angleAt ((float) i / (numTicks - 1)), rings.ticks - 3.5f, rings.ticks + 1.5f), 1.0f);
}

void drawWell (juce::Graphics& g, const Rings& rings)
{
    const auto well = rings.circle (rings.body - 0.6f);
    g.setGradientFill (juce::ColourGradient::vertical (Colour (0xff080a0f), well.getY(), Colour (0xff1a1e2c), well.getBottom()));
    g.fillEllipse (well);
}

void drawTrack (juce::Graphics& g, const Rings& rings, const KnobDrawing::Travel& travel, const Style& style)
{
    // The whole travel is painted faintly, at 20/255 of full opacity; the value arc later covers
    // the part that is lit.
    g.setColour (style.accent.withAlpha ((juce::uint8) 0x14));
    g.strokePath (rings.arc (rings.arcRadius(), travel.startAngle, travel.endAngle),
                  PathStrokeType (rings.arcWidth(), PathStrokeType::curved, PathStrokeType::rounded));
}

Colour arcColourAt (const Style& style, float position)
{
    // Each half blends its own pair of colours: 0.25 is halfway from start to middle, 0.75 halfway
    // from middle to end.
    if (style.hasArcMiddle)
        return position < 0.5f ? interpolateColourHSB (style.arcStart, style.arcMiddle, 2.0f * position)
                               : interpolateColourHSB (style.arcMiddle, style.arcEnd, 2.0f * position - 1.0f);

    // Without a middle colour just the hues of the two ends count; saturation, brightness and
    // opacity are set to full before blending.
    const auto pure = [] (Colour colour) { return Colour::fromHSV (colour.getHue(), 1.0f, 1.0f, 1.0f); };
    return interpolateColourHSB (pure (style.arcStart), pure (style.arcEnd), position);
}

void drawValueArc (juce::Graphics& g, const Rings& rings, const KnobDrawing::Travel& travel, const Style& style)
{
    constexpr int numSegments = 48;
    constexpr float smallestAngle = 0.01f;

    const float value = travel.angleAt (travel.position);
    const float origin = travel.angleAt (style.bipolar ? 0.5f : 0.0f);
    // A bipolar value below the middle lies before its origin, so the ends are sorted to let the
    // segments run from the smaller angle to the larger.
    const float from = juce::jmin (origin, value), to = juce::jmax (origin, value);

    if (to - from <= smallestAngle)
        return;

    // Each of the 48 pieces takes the colour at its own middle, from 0.5/48 to 47.5/48. The blend
    // spans the lit part and not the whole travel, so a short arc shows the full range of colours
    // too.
    for (int i = 0; i < numSegments; ++i)
    {
        const auto angleAt = [&] (int segment) { return from + (to - from) * (float) segment / numSegments; };
        const auto segment = rings.arc (rings.arcRadius(), angleAt (i), angleAt (i + 1));
        const auto colour = arcColourAt (style, ((float) i + 0.5f) / numSegments);

        // The glow is 3 wider than the band, 1.5 on either side, and goes first so that the band
        // covers its middle.
        g.setColour (colour.withAlpha ((juce::uint8) 0x4c));
        g.strokePath (segment, PathStrokeType (rings.arcWidth() + 3.0f));
        g.setColour (colour);
        g.strokePath (segment, PathStrokeType (rings.arcWidth()));
    }
}

//==============================================================================
void drawBody (juce::Graphics& g, const Rings& rings, const Style& style, const juce::Image& texture)
{
    const auto centre = rings.centre;
    const float k = rings.knob;
    // Takes x and y as multiples of the radius, measured from the centre. As y points down,
    // (-0.75, -0.75) lies at the upper left, the bright side of the rim.
    const auto at = [centre] (float radius, float x, float y) { return centre + Point<float> (x, y) * radius; };
    const auto knobCircle = rings.circle (k), capCircle = rings.circle (rings.cap);
    const bool light = style.light;
    const auto tinted = [&style] (Colour colour, float amount) { return colour.interpolatedWith (style.accent, amount); };

    juce::Path knob;
    knob.addEllipse (knobCircle);
    // The shadow comes before the knob, which then hides all but its offset edge.
    juce::DropShadow (Colours::black.withAlpha ((juce::uint8) 0xd9), 3, { 1, 2 }).drawForPath (g, knob);

    juce::ColourGradient rim (light ? tinted (Colours::white, 0.25f) : tinted (Colour (0xff6c7588), 0.35f),
                              at (k, -0.75f, -0.75f),
                              Colour (light ? 0xff5f6573 : 0xff07080b),
                              at (k, 0.75f, 0.75f),
                              false);
    rim.addColour (0.45, Colour (light ? 0xffc9ced8 : 0xff252a35));
    g.setGradientFill (rim);
    g.fillEllipse (knobCircle);

    const float capTint = light ? 0.06f : 0.05f;
    g.setGradientFill ({ tinted (Colour (light ? 0xfff3f5f9 : 0xff2b303c), capTint),
                         at (rings.cap, -0.6f, -0.8f),
                         tinted (Colour (light ? 0xffd0d5de : 0xff15181f), capTint),
                         at (rings.cap, 0.6f, 0.8f),
                         false });
    g.fillEllipse (capCircle);

    if (texture.isValid())
    {
        // The clip region and opacity are meant for the texture alone; without this they would
        // also limit the outlines and highlights that follow.
        const juce::Graphics::ScopedSaveState state (g);
        juce::Path cap;
        cap.addEllipse (capCircle);
        g.reduceClipRegion (cap);
        g.setOpacity ((float) (light ? 0x1a : 0x2e) / 255.0f);
        g.drawImage (texture, capCircle);
    }

    g.setColour (Colours::black.withAlpha (light ? 0.18f : 0.35f));
    g.drawEllipse (capCircle, 0.6f);

    // This gradient is radial: brightest at the first point and gone at the distance of the
    // second, about 1.27 knob radii away.
    g.setGradientFill ({ Colours::white.withAlpha (light ? 0.35f : 0.13f),
                         at (k, -0.35f, -0.45f),
                         Colours::white.withAlpha (0.0f),
                         at (k, 0.55f, 0.45f),
                         true });
    g.fillEllipse (knobCircle);

    g.setColour (Colours::white.withAlpha (light ? 0.45f : 0.2f));
    // Runs from about -99 to 9 degrees, along the upper left edge.
    g.strokePath (rings.arc (k - 0.5f, -0.55f * pi, 0.05f * pi),
                  PathStrokeType (0.8f, PathStrokeType::curved, PathStrokeType::rounded));
    g.setColour (Colours::black.withAlpha ((juce::uint8) 0x99));
    g.drawEllipse (knobCircle, 0.6f);
}

void drawPointer (juce::Graphics& g, const Rings& rings, float angle, bool light)
{
    const auto pointer = rings.spoke (angle, 0.1f * rings.knob, rings.knob - 3.0f);
    // The wide, faint line has the opposite tone to the narrow one drawn over it, which sets the
    // pointer off from the cap.
    g.setColour (light ? Colours::white.withAlpha ((juce::uint8) 0x40) : Colours::black.withAlpha ((juce::uint8) 0x30));
    g.drawLine (pointer, 3.5f);
    g.setColour (Colour (light ? 0xff2a2e3a : 0xfff0f2f5));
    g.drawLine (pointer, 1.8f);
}

/** Where the modulation has the parameter at the moment. */
void drawModulatedPosition (juce::Graphics& g, const Rings& rings, float angle)
{
    const Colour red (0xfffc2a29);
    const auto needle = rings.spoke (angle, 0.1f * rings.knob, rings.knob - 3.0f);
    g.setColour (red.withAlpha ((juce::uint8) 0x80));
    g.drawLine (needle, 1.5f);
    g.setColour (red.withAlpha ((juce::uint8) 0xb2));
    g.fillEllipse (juce::Rectangle<float> (4.0f, 4.0f).withCentre (needle.getEnd()));
}
} // namespace

//==============================================================================
void KnobDrawing::draw (juce::Graphics& g,
                        juce::Rectangle<int> area,
                        const Travel& travel,
                        const juce::Slider& slider,
                        const DesignSystem& theme)
{
    const Rings rings (area.toFloat());
    const Style style (slider, theme.getPaletteColour (DesignSystem::themeAccent));

    drawMarks (g, rings, travel, style);
    drawWell (g, rings);
    drawTrack (g, rings, travel, style);
    drawValueArc (g, rings, travel, style);
    drawBody (g, rings, style, theme.knobTexture);
    drawPointer (g, rings, travel.angleAt (travel.position), style.light);

    constexpr float smallestModulation = 0.001f;

    // Offsets of either sign count. The sum is held within the travel: a position of 0.9 with an
    // offset of 0.3 is drawn at 1.
    if (std::abs (style.modulation) > smallestModulation)
        drawModulatedPosition (
            g, rings, travel.angleAt (juce::jlimit (0.0f, 1.0f, travel.position + style.modulation)));
}

} // namespace halcyne
