// SPDX-License-Identifier: AGPL-3.0-or-later
#include "resources/Pictures.h"
#include "tools/paint/Picture.h"
#include "tools/paint/Relief.h"
#include "tools/paint/Sky.h"

namespace halcyne::paint
{

using namespace resources::pictures;

// Paints the panels, the cloth for alerts, a logo, an icon and a wide nebula, and hands them out
// by name as functions for the caller to run. The panels and the cloth share one path: a relief
// gives height and colour at each point, carve turns it into a canvas, and print makes the image.
// Two panels shift their tones on the canvas before that and get plates drawn on the finished
// image. The logo and the icon are drawn with JUCE alone, and the nebula is rendered over stars.
// This size is shared by three of the pictures.
static constexpr int synthPanelWidth = 1574, synthPanelHeight = 591;

/** The typeface of the editor's titles. */
static juce::Font titleFont (float height, float spacing)
{
    // The file is read on the first call only; later calls share the typeface. Initialising a
    // local static is guarded by the language, even when several threads come here at once.
    static const auto typeface = [] {
        juce::MemoryBlock file;
        juce::File (HALCYNE_INTER_MEDIUM).loadFileAsData (file);
        return juce::Typeface::createSystemTypefaceFor (file.getData(), file.getSize());
    }();
    return juce::Font (juce::FontOptions (typeface).withHeight (height)).withExtraKerningFactor (spacing);
}

/** Long smooth terraces that run through a whole panel. */
static float terraces (Vec2 p, float size, float steps)
{
    const auto q = p / size;
    // Noise pushes q sideways before the octaves are read, which bends the terraces. The height is
    // about -0.25..1.25 and is not clamped, so levels below 0 or above 1 can occur.
    const float height = 0.5f + 0.75f * fractal (q + Vec2 { 0.6f * noise (q * 0.7f), 3.0f }, 3, 0.4f);
    const float step = height * steps, level = (float) floorToInt (step);
    // The first 72 percent of a step is flat, and the rest climbs to exactly where the next one
    // starts, so there is no jump. With 8 steps, a height of 0.55 is step 4.4 and gives 4 / 8 =
    // 0.5.
    return (level + smoothstep (0.72f, 1.0f, step - level)) / steps;
}

//==============================================================================
/** Dark metal over which every section throws the light of its own colour. */
static juce::Image paintSynthPanel()
{
    struct Lamp
    {
        Vec2 place;
        float reach;
        std::uint32_t colour;
    };
    // clang-format off
    static constexpr Lamp lamps[] {
        { { 225.0f, 40.0f }, 230.0f, 0xe84a62 },   { { 270.0f, 250.0f }, 220.0f, 0x2fa0b0 },
        { { 270.0f, 430.0f }, 220.0f, 0x4a7bd0 },  { { 561.0f, 40.0f }, 170.0f, 0x6fcf5f },
        { { 777.0f, 40.0f }, 170.0f, 0x4aa3e0 },   { { 1000.0f, 40.0f }, 170.0f, 0xb368f0 },
        { { 600.0f, 360.0f }, 210.0f, 0x3fd898 },  { { 968.0f, 360.0f }, 210.0f, 0xf0569c },
        { { 1344.0f, 380.0f }, 260.0f, 0xf08a48 }, { { 44.0f, 420.0f }, 150.0f, 0xe07838 },
    };
    // clang-format on

    const Relief relief {
        .height = [] (Vec2 p) { return terraces (p, 460.0f, 8.0f); },
        .glass =
            [] (Vec2 p, float level) {
                auto colour = rgb (0x181d28) * (0.75f + 0.5f * level);

                // The lights are added up, so colours mix where lamps overlap. Shortening x to 0.8
                // widens each light: a reach of 230 down the panel is 287.5 across.
                for (const auto& lamp : lamps)
                    colour += rgb (lamp.colour) * (0.052f * bell (length ((p - lamp.place) * Vec2 { 0.8f, 1.0f }), lamp.reach));

                return colour;
            },
        .depth = 16.0f,
        .fineness = 1.0f
    };
    return print (carve (relief, synthPanelWidth, synthPanelHeight));
}

/** The cloth behind alerts. Alerts tile a part of it in mirror images, so nothing in it has a top or a side. */
static juce::Image paintAlertFrame()
{
    const Relief relief {
        .height = [] (Vec2 p) { return terraces (p, 420.0f, 7.0f); },
        .glass = [] (Vec2 p, float level) {
            // Colour follows the level and some noise, not the place within the panel, so mirrored
            // tiles show no lit side. Level 0.5 with noise 0 gives 0.4.
            const float place = clamp01 (0.1f + 0.6f * level + 0.3f * noise (p / 300.0f));
            return blend (rgb (0x182042), rgb (0x28426c), place) * 0.85f; },
        .depth = 20.0f,
        .fineness = 1.0f
    };
    return print (carve (relief, synthPanelWidth, synthPanelHeight));
}

//==============================================================================
/** Beads that drift over a panel, by their distance from the nearest one's middle. */
static float beads (Vec2 p)
{
    float level = 0.16f + 0.10f * fractal (p / 260.0f, 3);

    for (int layer = 0; layer < 3; ++layer)
    {
        // The layers have cells of 92, 66 and 40 pixels. Shifting each by 7 more cells keeps them
        // from reading the same cell ids near the origin, which would repeat the same beads at
        // three sizes.
        const float size = 92.0f - 26.0f * (float) layer;
        const auto cell = cells (p / size + Vec2 { 7.0f * (float) layer, 2.0f }, 0.9f);
        // Squaring favours small beads. The radius is 0.08..0.34 of a cell: an id halfway up the
        // range gives 0.145, or about 13 pixels in the first layer.
        const float radius = 0.08f + 0.26f * std::pow (toUnit (cell.id), 2.0f), t = cell.nearest / radius;

        // Testing t first also keeps the root's argument positive. The id is hashed again so that
        // whether a cell has a bead does not depend on the bead's size. The root gives a round
        // dome, and max lets the higher bead win instead of piling them up.
        if (t < 1.0f && toUnit (hash (cell.id)) < 0.62f)
            level = std::max (level, 0.2f + (0.42f + 0.14f * (float) layer) * std::sqrt (1.0f - t * t));
    }

    return level;
}

/** Writing and the place of its middle, or of its left end. */
struct Writing
{
    // Borrowed, not copied, so the characters must outlive the call. The callers here pass
    // literals.
    const char* text;
    float x, y;
};

static void write (juce::Graphics& g, std::initializer_list<Writing> all, juce::Justification place)
{
    constexpr float room = 240.0f, height = 20.0f;

    for (const auto& writing : all)
    {
        // Centred text gets a box around x: with x at 986 it runs from 866 to 1106. Colour and
        // font are whatever g holds, so callers set both first.
        const float left = place.testFlags (juce::Justification::left) ? writing.x : writing.x - room * 0.5f;
        g.drawText (writing.text, juce::Rectangle<float> (left, writing.y - height * 0.5f, room, height), place);
    }
}

/** Frosted plates for the groups of a panel's controls. */
static void addPlates (juce::Graphics& g, std::initializer_list<juce::Rectangle<float>> plates, float corner, juce::Colour shadow)
{
    for (const auto& plate : plates)
    {
        juce::Path outline;
        outline.addRoundedRectangle (plate, corner);
        // The shadow goes down before the fill, which is translucent and would otherwise be
        // darkened from above. Its size follows the corner: 7 gives a radius of 11 and a drop of
        // 3.
        juce::DropShadow (shadow, juce::roundToInt (corner * 1.6f), { 0, juce::roundToInt (corner * 0.4f) })
            .drawForPath (g, outline);
        g.setGradientFill ({ juce::Colours::white.withAlpha (0.80f), plate.getTopLeft(), juce::Colours::white.withAlpha (0.60f),
                             plate.getBottomLeft(), false });
        g.fillPath (outline);
        g.setColour (juce::Colours::white.withAlpha (0.9f));
        g.strokePath (outline, juce::PathStrokeType (corner * 0.18f));
    }
}

static juce::Image paintParticlePanel()
{
    const Relief relief { .height = beads,
                          .glass =
                              [] (Vec2 p, float level) {
                                  // The level does most of the work, and the place across the
                                  // panel adds -0.125..0.125, so the right is a little paler. Bead
                                  // tops can pass 1, hence the clamp.
                                  const float place = clamp01 (0.2f + 0.9f * level + 0.25f * (p.x / synthPanelWidth - 0.5f));
                                  return blend (blend (rgb (0x7cb8cc), rgb (0xa8d8e4), place), rgb (0xd0b8e0),
                                                0.45f * clamp01 (p.x / synthPanelWidth + 0.4f * noise (p / 300.0f)));
                              },
                          .depth = 26.0f,
                          .fineness = 1.0f };
    auto canvas = carve (relief, synthPanelWidth, synthPanelHeight);
    canvas.change ([] (Vec2, Vec3 colour) {
        // Squeezes lightness into 0.78..0.95, so that the relief remains as faint shading and the
        // dark captions stand out. Whatever is at 0.35 or below lands on 0.78.
        return withLightness (colour, mix (0.78f, 0.95f, smoothstep (0.35f, 1.0f, lightness (colour))));
    });
    auto image = print (canvas);

    juce::Graphics g (image);
    // The plates keep 14 pixels from the panel's edges and 12 from each other: 14 + 378 + 12 =
    // 404. The last one ends at 1128 and leaves the corner to its right bare.
    addPlates (g,
               { { 14, 14, 378, 222 },
                 { 404, 14, 378, 222 },
                 { 794, 14, 766, 222 },
                 { 14, 248, 768, 116 },
                 { 794, 248, 766, 116 },
                 { 14, 376, 1114, 201 } },
               7.0f, juce::Colour (0x50305868));

    // Fine lines part the last plate's four groups.
    g.setColour (juce::Colour (0x2830586a));
    // Each line stands 16 pixels left of the caption it precedes (338 and 354) and stops 16 short
    // of the plate's top and bottom. Move lines, plates and captions together.
    for (const float x : { 338.0f, 631.0f, 864.0f })
        g.fillRect (x, 392.0f, 1.0f, 169.0f);

    g.setColour (juce::Colour (0xff2a3a4a));
    g.setFont (titleFont (14.0f, 0.10f));
    write (g,
           { { "EMITTER", 30, 33 },
             { "SOUND", 420, 33 },
             { "PITCH", 810, 33 },
             { "MOTION", 30, 267 },
             { "CHILDREN", 810, 267 },
             { "AMP ENVELOPE", 30, 396 },
             { "ENVELOPE 2", 354, 396 },
             { "LFO 1", 647, 396 },
             { "LFO 2", 880, 396 } },
           juce::Justification::centredLeft);

    // Boxes have no captions of their own.
    g.setColour (juce::Colour (0xff4a5a6a));
    g.setFont (titleFont (11.0f, 0.08f));
    write (g,
           { { "MODE", 986, 74 },
             { "SCALE", 1140, 74 },
             { "ROOT", 1279, 74 },
             { "WAVETABLE", 640, 158 },
             { "DESTINATION", 454.6f, 514 } },
           juce::Justification::centred);

    return image;
}

//==============================================================================
/** Overtones that rise from the bass, in the colours of the sections that make them. */
static juce::Image paintExciterPanel()
{
    constexpr int width = 1944, height = 904;
    constexpr float scale = 4.0f; // pixels in one of the panel's units
    const Relief relief { .height =
                              [] (Vec2 p) {
                                  // Each arc stands for an overtone: they crowd together as they rise.
                                  const float radius = length ((p - Vec2 { -40.0f, 300.0f }) * Vec2 { 0.8f, 1.0f });
                                  // A crest falls wherever this is a whole number, as the cosine
                                  // is 1 there. The power above 1 narrows the gaps: the first
                                  // three crests lie at radii of about 44, 69 and 89.
                                  const float overtone = std::pow (radius / 44.0f, 1.55f);
                                  const float strength = 0.35f + 0.65f * std::exp (-radius / 260.0f);
                                  // Raising the wave to 2.5 thins the crests and widens the
                                  // troughs: halfway up, 0.5 becomes 0.18.
                                  return 0.12f + 0.62f * strength * std::pow (0.5f + 0.5f * std::cos (twoPi * overtone), 2.5f)
                                         + 0.12f * fractal (p / 130.0f, 2);
                              },
                          .glass =
                              [] (Vec2 p, float level) {
                                  // Leans the colour bands: at the top and bottom edges they are
                                  // shifted by about 28 units against the middle height of 113.
                                  const float x = (p.x + 0.25f * (p.y - 113.0f)) / 486.0f;
                                  const auto low = rgb (0xe0705c), clear = rgb (0x7cc4e4), high = rgb (0xf0cc48);
                                  // Both branches give the clear colour at 0.26, so the bands meet
                                  // without a seam. It holds until 0.28 and then turns to the high
                                  // one.
                                  const auto section = x < 0.26f ? blend (low, clear, smoothstep (0.10f, 0.26f, x))
                                                                 : blend (clear, high, smoothstep (0.28f, 0.46f, x));
                                  return blend (section, rgb (0xfff2d0), 0.35f + 0.3f * level);
                              },
                          .depth = 12.0f,
                          .fineness = 2.0f };
    // Carved at half size and enlarged after the tones are set. At a fineness of 2, the 972 pixels
    // cover the same 486 units that the scale of 4 spreads over the full width.
    auto canvas = carve (relief, width / 2, height / 2);
    canvas.change (
        [] (Vec2, Vec3 colour) {
            return withLightness (saturated (colour, 0.8f), mix (0.80f, 0.96f, smoothstep (0.4f, 1.0f, lightness (colour))));
        });
    auto image = print (canvas.resized (width, height));

    juce::Graphics g (image);
    // From here on, drawing is in the panel's units: the plate's left edge at 326 lands on pixel
    // 1304.
    g.addTransform (juce::AffineTransform::scale (scale));
    addPlates (g, { { 326, 48, 154, 172 } }, 5.0f, juce::Colour (0x30604818));
    return image;
}

//==============================================================================
static juce::Image paintFooterLogo()
{
    constexpr int width = 190, height = 36;
    juce::Image image (juce::Image::RGB, width, height, true, juce::SoftwareImageType());
    juce::Graphics g (image);

    // Waves that spread from a calm middle.
    const juce::Point<float> middle (20.0f, 18.0f);
    // The gradient is fixed to the picture and runs through the middle, so the dot and the arcs
    // look lit by one light.
    const juce::ColourGradient light (juce::Colour (0xff5ad8c8), 6.0f, 4.0f, juce::Colour (0xff3a78c8), 34.0f, 32.0f, false);
    g.setGradientFill (light);
    g.fillEllipse (juce::Rectangle<float> (6.4f, 6.4f).withCentre (middle));

    for (int ring = 0; ring < 2; ++ring)
    {
        juce::Path arcs;
        const float radius = 8.0f + 5.2f * (float) ring, reach = 0.62f + 0.2f * (float) ring;

        // Angles count from the top, so the two turns put one arc above the dot and one below,
        // leaving the sides open. Starting a new subpath each time keeps a line from joining them.
        for (const float side : { 0.0f, pi })
            arcs.addCentredArc (middle.x, middle.y, radius, radius, side, -reach, reach, true);

        g.strokePath (arcs, juce::PathStrokeType (2.1f, juce::PathStrokeType::curved, juce::PathStrokeType::rounded));
    }

    g.setColour (juce::Colour (0xffd8e4ec));
    g.setFont (titleFont (25.0f, 0.20f));
    g.drawText ("HALCYNE", juce::Rectangle<float> (44.0f, 0.0f, 150.0f, (float) height), juce::Justification::centredLeft, false);
    return image;
}

static juce::Image paintKeyboardIcon()
{
    constexpr float width = 347.0f, height = 185.0f, line = 9.0f;
    constexpr int whiteKeys = 7;
    juce::Image image (juce::Image::ARGB, (int) width, (int) height, true, juce::SoftwareImageType());
    juce::Graphics g (image);
    g.setColour (juce::Colour (0xff2fb8a8));

    // Pulling the frame in by a full line keeps the stroke, which spreads 4.5 to either side,
    // inside the picture. It leaves 329 pixels, or 47 for each white key.
    const auto frame = juce::Rectangle<float> (width, height).reduced (line);
    const float pitch = frame.getWidth() / whiteKeys;
    g.drawRoundedRectangle (frame, 16.0f, line);

    for (int key = 1; key < whiteKeys; ++key)
    {
        const float x = frame.getX() + pitch * (float) key;
        // Counting white keys from C, the third gap lies between E and F, which has no black key,
        // so its divider runs the full height.
        const bool hasBlackKey = key != 3;
        // Starts the divider at 58 percent, under a black key that reaches 60, so no gap shows
        // between them.
        const float top = hasBlackKey ? frame.getY() + frame.getHeight() * 0.58f : frame.getY();
        g.fillRect (juce::Rectangle<float> (x - line * 0.35f, top, line * 0.7f, frame.getBottom() - top));

        if (hasBlackKey)
            g.fillRoundedRectangle (x - pitch * 0.29f, frame.getY(), pitch * 0.58f, frame.getHeight() * 0.60f, 5.0f);
    }

    return image;
}

/** Whirling gas, long and low. */
static juce::Image paintSupermassiveVisualiser()
{
    Canvas sky (2000, 333);
    addStars (sky, { .seed = 83, .count = 1500, .brightest = 6.0f });

    Nebula nebula;
    nebula.star = { 0.6f, 0.0f, 0.5f };
    nebula.starlight = Vec3 { 0.5f, 1.0f, 0.9f } * 0.25f;
    nebula.opacity = 2.4f;
    nebula.density = [] (Vec3 p) {
        static constexpr Vec2 whirls[] { { -4.2f, 0.2f }, { -1.4f, -0.25f }, { 1.3f, 0.25f }, { 4.0f, -0.15f } };
        Vec2 q { p.x, p.y };

        for (const auto whirl : whirls)
        {
            const auto offset = q - whirl;
            // The turn is 3.4 radians at a whirl's middle and about 1 at a distance of 1. Each
            // whirl turns what the earlier ones have already moved, so their order shapes the gas.
            q = whirl + rotated (offset, 3.4f * std::exp (-length (offset) * 1.25f));
        }

        const Vec3 r { q.x * 0.5f, q.y * 1.2f, p.z * 0.4f };
        // Subtracting 0.34 clears the thin gas, and max keeps the density from going negative.
        // Ridges of 0.4 with a fractal of 0 come out empty.
        return 4.0f * std::max (0.0f, 0.85f * ridges (r * 1.5f, 5, 0.65f) + 0.4f * fractal (r, 3) - 0.34f);
    };
    nebula.glow = [] (Vec3 p, float) {
        // Two colours take turns along x, and a third gains weight as p.y falls: none at 0.8, 40
        // percent at 0.
        return blend (blend (rgb (0x19b266), rgb (0x47bad1), clamp01 (0.5f + 0.45f * std::sin (p.x * 0.9f))), rgb (0x478e23),
                      clamp01 (0.4f - 0.5f * p.y))
               * 0.55f;
    };

    auto scene = renderNebula (nebula, sky);
    scene.bloom (0.2f);
    return develop (scene, 1.1f);
}

//==============================================================================
Pictures panelPictures()
{
    // A new picture must be listed here to be painted. The functions are stored, not called, so a
    // picture found in the store costs no painting.
    return {
        { std::string (synthPanel), paintSynthPanel },
        { std::string (particlePanel), paintParticlePanel },
        { std::string (exciterPanel), paintExciterPanel },
        { std::string (alertFrame), paintAlertFrame },
        { std::string (footerLogo), paintFooterLogo },
        { std::string (keyboardIcon), paintKeyboardIcon },
        { std::string (supermassiveVisualiser), paintSupermassiveVisualiser },
    };
}

} // namespace halcyne::paint
