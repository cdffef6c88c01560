// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/KnobDrawing.h"

#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "theme/HardwareDrawing.h"
#include "theme/LightRing.h"
#include "theme/PicturePixels.h"

namespace halcyne
{

namespace
{
using juce::Colour;
using juce::Point;
namespace Colours = juce::Colours;

constexpr float pi = juce::MathConstants<float>::pi;

/** Where the rings of a knob lie. */
struct Rings
{
    // Everything follows from the shorter side. For 100 by 100, pad is 16.4 and the radius 33.6,
    // which puts body at 34.9, arcOuter at 40.7, ticks at 46.4, knob at 31.7 and cap at 28.7. The
    // longest marks reach 3 beyond ticks, to 49.4, and so just stay inside the picture.
    explicit Rings (juce::Rectangle<float> area)
    {
        const float pad = 0.164f * juce::jmin (area.getWidth(), area.getHeight());
        const auto inner = area.reduced (pad);
        const float radius = 0.5f * juce::jmin (inner.getWidth(), inner.getHeight());

        centre = inner.getCentre();
        body = radius + 0.08f * pad;
        arcOuter = radius + 0.43f * pad;
        ticks = radius + 0.78f * pad;
        // The gap beside the body is 3.2, but at most a fifth of the body's radius. Below a radius
        // of 16 the fifth takes over: a body of 10 gets a knob of 8 rather than 6.8.
        knob = juce::jmax (0.8f * body, body - 3.2f);
        cap = knob - juce::jlimit (1.8f, 3.0f, 0.15f * knob);
    }

    float arcWidth() const noexcept { return arcOuter - body; }
    float arcRadius() const noexcept { return 0.5f * (body + arcOuter); }

    // Angles start at the top and grow clockwise, as in Travel.
    juce::Line<float> spoke (float angle, float from, float to) const
    {
        return { centre.getPointOnCircumference (from, angle), centre.getPointOnCircumference (to, angle) };
    }

    juce::Rectangle<float> circle (float radius) const
    {
        return juce::Rectangle<float> (2.0f * radius, 2.0f * radius).withCentre (centre);
    }

    // The rounded caps reach beyond both angles by half the thickness.
    void strokeArc (juce::Graphics& g, float radius, float from, float to, float thickness) const
    {
        juce::Path path;
        path.addCentredArc (centre.x, centre.y, radius, radius, 0.0f, from, to, true);
        g.strokePath (path, { thickness, juce::PathStrokeType::curved, juce::PathStrokeType::rounded });
    }

    Point<float> centre;
    float body, arcOuter, ticks, knob, cap;
};
} // namespace

//==============================================================================
/** All that the still parts of a knob depend on. */
struct KnobDrawing::Look
{
    // Copies what it needs out of the slider and the theme, so that a cached look doesn't refer to
    // either. A property that isn't set reads as false.
    Look (juce::Rectangle<int> area, const Travel& travel, const juce::Slider& slider, const DesignSystem& theme, float s)
        : width (area.getWidth()), height (area.getHeight()), scale (s), startAngle (travel.startAngle),
          endAngle (travel.endAngle), light (slider.getProperties()["ds_whiteTicks"]),
          hasArcMiddle (slider.getProperties().contains ("ds_gradMid")), detents (getDetentPositions (slider)),
          texture (theme.knobTexture)
    {
        const auto themeAccent = theme.getPaletteColour (DesignSystem::themeAccent);
        accent = getColourProperty (slider, "ds_accent", themeAccent);
        arcStart = getColourProperty (slider, "ds_gradStart", themeAccent);
        // This gets a colour whether or not the slider has the property, which is why hasArcMiddle
        // is kept beside it.
        arcMiddle = getColourProperty (slider, "ds_gradMid", themeAccent);
        arcEnd = getColourProperty (slider, "ds_gradEnd", themeAccent);
    }

    // This decides whether cached pictures fit, so whatever the still parts use has to be a member
    // here. Images are equal when they share the same pixel data, not when they merely look alike.
    bool operator== (const Look&) const = default;

    // The position is left at 0, as the still parts don't depend on it.
    Travel travel() const noexcept { return { 0.0f, startAngle, endAngle }; }

    /** A colour of the knob's metal, taken a little towards the accent. */
    Colour tinted (Colour colour, float amount) const { return colour.interpolatedWith (accent, amount); }

    int width, height;
    float scale, startAngle, endAngle;
    bool light, hasArcMiddle;
    Colour accent, arcStart, arcMiddle, arcEnd;
    std::vector<double> detents;
    juce::Image texture;
};

//==============================================================================
/** The still parts of one look: the seat lies under the ring of light, the body over it. */
class KnobDrawing::Pictures
{
public:
    // The look is copied, because the one passed in may be a temporary while the pictures stay in
    // the cache. The painters run in the body of the constructor, when look and rings are ready.
    explicit Pictures (const Look& l)
        : look (l), rings (juce::Rectangle<int> (l.width, l.height).toFloat()), ring (makeRing()), arcColours (makeArcColours())
    {
        // Each step covers the one before: the well lies over the marks and the track over the
        // well.
        seat = paint (
            [this] (juce::Graphics& g) {
                paintMarks (g);
                paintWell (g);
                paintTrack (g);
            });
        body = paint (
            [this] (juce::Graphics& g) {
                paintRim (g);
                paintCap (g);
                paintLight (g);
            });
    }

    // The ring has one picture and lights it anew on each call, so the result has to be drawn
    // before the next arc is asked for.
    const juce::Image& lightArc (float from, float to) { return ring.light (from, to, arcColours); }

    const Look look;
    const Rings rings;
    juce::Image seat, body;

private:
    // Rounds up so that the edge isn't cut off: 41 at a scale of 1.5 is 61.5 and becomes 62
    // pixels.
    int toPixels (int length) const { return juce::jmax (1, (int) std::ceil ((float) length * look.scale)); }

    template <typename Painter>
    juce::Image paint (Painter&& painter) const
    {
        juce::Image image (
            juce::Image::ARGB, toPixels (look.width), toPixels (look.height), true, juce::SoftwareImageType());
        juce::Graphics g (image);
        // The painters work in the knob's own units, and this transform turns them into pixels.
        g.addTransform (juce::AffineTransform::scale (look.scale));
        painter (g);
        return image;
    }

    // The ring works in pixels, so each length is multiplied by the scale, but the angle isn't.
    // The middle of the travel goes in as the middle angle, which puts the seam where angles wrap
    // around into the gap between end and start.
    LightRing makeRing() const
    {
        constexpr float glow = 3.0f;
        const auto [position, start, end] = look.travel();
        return { { rings.centre * look.scale,
                   rings.arcRadius() * look.scale,
                   rings.arcWidth() * look.scale,
                   glow * look.scale,
                   0.5f * (start + end) },
                 toPixels (look.width),
                 toPixels (look.height) };
    }

    LightRing::Colours makeArcColours() const
    {
        LightRing::Colours colours;

        // Samples the middle of each step: with 48 colours the first lies at 0.5 / 48, about 0.01,
        // and the last at about 0.99.
        for (size_t i = 0; i < colours.size(); ++i)
            colours[i] = arcColourAt (((float) i + 0.5f) / (float) colours.size());

        return colours;
    }

    Colour arcColourAt (float position) const
    {
        // Each half of the arc has its own blend: 0.25 is halfway from start to middle, and 0.75
        // gives 2 * 0.75 - 1 = 0.5, halfway from middle to end.
        if (look.hasArcMiddle)
            return position < 0.5f ? interpolateColourHSB (look.arcStart, look.arcMiddle, 2.0f * position)
                                   : interpolateColourHSB (look.arcMiddle, look.arcEnd, 2.0f * position - 1.0f);

        // Without a middle colour just the hues of the two ends count. Saturation and brightness
        // are set to full.
        const auto pure = [] (Colour colour) { return Colour::fromHSV (colour.getHue(), 1.0f, 1.0f, 1.0f); };
        return interpolateColourHSB (pure (look.arcStart), pure (look.arcEnd), position);
    }

    //==============================================================================
    void paintMarks (juce::Graphics& g) const
    {
        // A knob with detents shows a mark at each of them in place of the evenly spaced ticks.
        if (! look.detents.empty())
        {
            g.setColour (Colour (0xcc2244aa));

            for (const auto detent : look.detents)
                g.drawLine (
                    rings.spoke (look.travel().angleAt ((float) detent), rings.ticks - 5.0f, rings.ticks + 3.0f), 1.5f);

            return;
        }

        constexpr int numTicks = 7;
        g.setColour (look.light ? Colours::white : Colour (0x88888888));

        // Dividing by one less than the count puts the first and last tick on the ends of the
        // travel, and i = 3 at 0.5, its middle.
        for (int i = 0; i < numTicks; ++i)
            g.drawLine (rings.spoke (look.travel().angleAt ((float) i / (numTicks - 1)), rings.ticks - 3.5f, rings.ticks + 1.5f),
                        1.0f);
    }

    void paintWell (juce::Graphics& g) const
    {
        const auto well = rings.circle (rings.body - 0.6f);
        g.setGradientFill (
            juce::ColourGradient::vertical (Colour (0xff080a0f), well.getY(), Colour (0xff1a1e2c), well.getBottom()));
        g.fillEllipse (well);
    }

    // A faint trace of the whole travel, with an alpha of 20 out of 255. The lit arc is drawn over
    // it with the same radius and width.
    void paintTrack (juce::Graphics& g) const
    {
        g.setColour (look.accent.withAlpha ((juce::uint8) 0x14));
        rings.strokeArc (g, rings.arcRadius(), look.startAngle, look.endAngle, rings.arcWidth());
    }

    //==============================================================================
    /** A point in units of a radius from the centre. */
    Point<float> at (float radius, float x, float y) const { return rings.centre + Point<float> (x, y) * radius; }

    // The shadow comes first, so that the metal covers the part of it that lies under the knob. It
    // falls to the lower right, away from the light at the upper left.
    void paintRim (juce::Graphics& g) const
    {
        const auto circle = rings.circle (rings.knob);
        juce::Path outline;
        outline.addEllipse (circle);
        juce::DropShadow (Colours::black.withAlpha ((juce::uint8) 0xd9), 3, { 1, 2 }).drawForPath (g, outline);

        juce::ColourGradient metal (look.light ? look.tinted (Colours::white, 0.25f) : look.tinted (Colour (0xff6c7588), 0.35f),
                                    at (rings.knob, -0.75f, -0.75f),
                                    Colour (look.light ? 0xff5f6573 : 0xff07080b),
                                    at (rings.knob, 0.75f, 0.75f),
                                    false);
        // The stop just before the middle keeps the bright metal to the upper left part of the
        // rim.
        metal.addColour (0.45, Colour (look.light ? 0xffc9ced8 : 0xff252a35));
        g.setGradientFill (metal);
        g.fillEllipse (circle);
    }

    // The cap is smaller than the rim, so a ring of the rim's metal stays visible around it.
    void paintCap (juce::Graphics& g) const
    {
        const auto circle = rings.circle (rings.cap);
        const float tint = look.light ? 0.06f : 0.05f;
        g.setGradientFill ({ look.tinted (Colour (look.light ? 0xfff3f5f9 : 0xff2b303c), tint),
                             at (rings.cap, -0.6f, -0.8f),
                             look.tinted (Colour (look.light ? 0xffd0d5de : 0xff15181f), tint),
                             at (rings.cap, 0.6f, 0.8f),
                             false });
        g.fillEllipse (circle);

        if (look.texture.isValid())
        {
            // The clip and the opacity are for the texture alone. Were the clip still in force
            // below, it would cut off the outer half of the outline.
            const juce::Graphics::ScopedSaveState state (g);
            juce::Path cap;
            cap.addEllipse (circle);
            g.reduceClipRegion (cap);
            g.setOpacity ((look.light ? 26.0f : 46.0f) / 255.0f);
            g.drawImage (halveDownTo (look.texture, toPixels ((int) circle.getWidth())), circle);
        }

        g.setColour (Colours::black.withAlpha (look.light ? 0.18f : 0.35f));
        g.drawEllipse (circle, 0.6f);
    }

    /** The lamp is above, to the left. */
    void paintLight (juce::Graphics& g) const
    {
        const float radius = rings.knob;
        const auto circle = rings.circle (radius);
        // A radial gradient whose reach is the distance between the two points, about 1.27 radii,
        // so the light fades out towards the lower right.
        g.setGradientFill ({ Colours::white.withAlpha (look.light ? 0.35f : 0.13f),
                             at (radius, -0.35f, -0.45f),
                             Colours::white.withAlpha (0.0f),
                             at (radius, 0.55f, 0.45f),
                             true });
        g.fillEllipse (circle);

        g.setColour (Colours::white.withAlpha (look.light ? 0.45f : 0.2f));
        // The bright edge runs from -99 to 9 degrees, which is from just below nine o'clock, over
        // the upper left, to just past twelve.
        rings.strokeArc (g, radius - 0.5f, -0.55f * pi, 0.05f * pi, 0.8f);
        g.setColour (Colours::black.withAlpha ((juce::uint8) 0x99));
        g.drawEllipse (circle, 0.6f);
    }

    // Has to be declared after look and rings, as members are initialised in this order and
    // makeRing reads both.
    LightRing ring;
    const LightRing::Colours arcColours;
};

//==============================================================================
namespace
{
// The wider, translucent line goes first and leaves 0.85 on either side of the pointer, which sets
// it off against the cap.
void drawPointer (juce::Graphics& g, const Rings& rings, float angle, bool light)
{
    const auto pointer = rings.spoke (angle, 0.1f * rings.knob, rings.knob - 3.0f);
    g.setColour (light ? Colours::white.withAlpha ((juce::uint8) 0x40) : Colours::black.withAlpha ((juce::uint8) 0x30));
    g.drawLine (pointer, 3.5f);
    g.setColour (Colour (light ? 0xff2a2e3a : 0xfff0f2f5));
    g.drawLine (pointer, 1.8f);
}

/** A red needle at the place to which modulation has moved the value. */
void drawModulationNeedle (juce::Graphics& g, const Rings& rings, float angle)
{
    const Colour red (0xfffc2a29);
    // The same spoke as the pointer's, so with little modulation the two nearly coincide. The dot
    // sits on its outer end.
    const auto needle = rings.spoke (angle, 0.1f * rings.knob, rings.knob - 3.0f);
    g.setColour (red.withAlpha ((juce::uint8) 0x80));
    g.drawLine (needle, 1.5f);
    g.setColour (red.withAlpha ((juce::uint8) 0xb2));
    g.fillEllipse (juce::Rectangle<float> (4.0f, 4.0f).withCentre (needle.getEnd()));
}
} // namespace

//==============================================================================
KnobDrawing::KnobDrawing() = default;
// Defined here because destroying the cache needs the complete type of Pictures, which the header
// only declares.
KnobDrawing::~KnobDrawing() = default;

// Finds the pictures of a look or makes them, and leaves them at the end of the cache either way.
// The reference holds until they are dropped to make room. Growth of the vector doesn't move them,
// as it holds pointers.
KnobDrawing::Pictures& KnobDrawing::getPictures (const Look& look)
{
    constexpr size_t mostLooks = 64;
    const auto known = std::find_if (cache.begin(), cache.end(), [&] (const auto& p) { return p->look == look; });

    if (known != cache.end())
    {
        // Moves the entry found to the end and keeps the order of the others: A, B, C becomes B,
        // C, A when A is used.
        std::rotate (known, known + 1, cache.end());
    }
    else
    {
        // The first entry is the one that has gone unused for longest. Erasing before adding keeps
        // the cache at 64 looks.
        if (cache.size() >= mostLooks)
            cache.erase (cache.begin());

        cache.push_back (std::make_unique<Pictures> (look));
    }

    return *cache.back();
}

// Lays the seat, the lit arc, the body and the pointers over each other, in this order. The body
// has to follow the arc, as it covers the light that spills inwards.
void KnobDrawing::draw (juce::Graphics& g,
                        juce::Rectangle<int> area,
                        const Travel& travel,
                        const juce::Slider& slider,
                        const DesignSystem& theme)
{
    constexpr float smallestArc = 0.01f, smallestModulation = 0.001f;

    if (area.isEmpty())
        return;

    const float scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    auto& pictures = getPictures ({ area, travel, slider, theme, scale });
    const auto& rings = pictures.rings;

    const juce::Graphics::ScopedSaveState state (g);
    const auto origin = area.getPosition().toFloat();
    // From here on the origin is the area's corner, which is where the rings and pictures start.
    g.addTransform (juce::AffineTransform::translation (origin + getOffsetToPixel (slider, origin, scale)));
    // The pictures are in physical pixels, so they are scaled back to the units of the context.
    const auto pixels = juce::AffineTransform::scale (1.0f / scale);

    // Images take on the context's opacity, which the caller may have left at another value.
    g.setOpacity (1.0f);
    g.drawImageTransformed (pictures.seat, pixels);

    const float value = travel.angleAt (travel.position);
    // A bipolar knob is lit from the middle of its travel: at position 0.25 the arc runs from 0.25
    // to 0.5.
    const float zero = travel.angleAt (slider.getProperties()["ds_bipolar"] ? 0.5f : 0.0f);

    // The arc needs its smaller angle first, and below the zero point that is the value. A knob
    // resting at zero shows no light at all.
    if (std::abs (value - zero) > smallestArc)
        g.drawImageTransformed (pictures.lightArc (juce::jmin (zero, value), juce::jmax (zero, value)), pixels);

    g.drawImageTransformed (pictures.body, pixels);
    drawPointer (g, rings, value, pictures.look.light);

    // An unset property reads as 0 and draws no needle. The sum is limited so that the needle
    // stays within the travel: 0.9 with an offset of 0.3 ends at 1.
    if (const float modulation = slider.getProperties()["ds_modOffset"]; std::abs (modulation) > smallestModulation)
        drawModulationNeedle (g, rings, travel.angleAt (juce::jlimit (0.0f, 1.0f, travel.position + modulation)));
}

} // namespace halcyne
