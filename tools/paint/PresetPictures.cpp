// SPDX-License-Identifier: AGPL-3.0-or-later
#include "resources/Pictures.h"
#include "tools/paint/Picture.h"
#include "tools/paint/Relief.h"

namespace halcyne::paint
{

using namespace resources::pictures;

// The browser shows them as wide strips, faded into its light panel, with dark writing over them.
static constexpr int width = 2560, height = 320;

/** Layer upon layer of mist. */
static float ambient (Vec2 p)
{
    float level = 0.1f;

    for (int i = 0; i < 5; ++i)
    {
        // The second coordinate stands still, so the upper edge of a layer varies only along x.
        // The shift by 9 for each layer takes its edge from another stretch of the noise.
        const float line = 22.0f + 27.0f * (float) i + 34.0f * fractal (Vec2 { p.x / 260.0f + 9.0f * (float) i, 0.5f }, 4, 0.4f);
        // Each layer adds its 0.16 over 30 units downwards and keeps it below, so the level climbs
        // from 0.1 to at most 0.9.
        level += 0.16f * smoothstep (line - 4.0f, line + 26.0f, p.y);
    }

    return level;
}

/** Voices that wander together and apart. */
static float melodic (Vec2 p)
{
    float level = 0.12f;

    for (int i = 0; i < 7; ++i)
    {
        const float s = (float) i, x = p.x / 300.0f;
        // The voices are shifted one way in the slow wave and the other way in the quick one, so
        // the gaps between them open and close along the strip.
        const float middle = 80.0f + 42.0f * std::sin (x * 1.5f + 0.35f * s) + 16.0f * std::sin (x * 3.7f - 0.8f * s);
        // The derivative of middle by p.x: 42 * 1.5 is 63, 16 * 3.7 is about 59, and the 300 comes
        // from x. It has to follow any change to the waves, or the strands change thickness where
        // they are steep.
        const float slope = (63.0f * std::cos (x * 1.5f + 0.35f * s) + 59.0f * std::cos (x * 3.7f - 0.8f * s)) / 300.0f;
        // The maximum lets the higher strand cover the lower where they cross, where a sum would
        // pile up. The crests run from 0.45 to 0.87.
        level = std::max (level, (0.45f + 0.07f * s) * strand (p.y - middle, slope, 6.5f));
    }

    return level;
}

/** Beats of a bar, each with its accent. */
static float rhythmic (Vec2 p)
{
    constexpr float pitch = 20.0f;
    const int beat = floorToInt (p.x / pitch);
    static constexpr float accents[] { 1.0f, 0.3f, 0.55f, 0.3f, 0.8f, 0.3f, 0.45f, 0.65f };
    // The remainder of a negative beat is negative, so 8 is added before the second one: beat -1
    // gives 7, the last accent.
    const float accent = accents[((beat % 8) + 8) % 8] * (0.8f + 0.2f * std::sin ((float) beat * 0.21f));
    // The distance to an upright line around y = 80, the middle of the strip's 160 units. With the
    // radius of 7 the tallest bar reaches 73 units up and down, which still fits.
    const Vec2 away { std::abs (p.x - ((float) beat + 0.5f) * pitch), std::max (std::abs (p.y - 80.0f) - 66.0f * accent, 0.0f) };
    return 0.12f + (0.4f + 0.4f * accent) * cord (length (away), 7.0f);
}

/** Cracked glaze. */
static float textural (Vec2 p)
{
    // Bending the place by noise before the cells are looked up makes the cracks wander. The
    // offset of 5 gives the two directions different noise.
    const auto warped = p / 42.0f + Vec2 { noise (p / 70.0f), noise (p / 70.0f + Vec2 { 5.0f, 0.0f }) } * 0.7f;
    const auto large = cells (warped), small = cells (warped * 2.6f + Vec2 { 3.0f, 1.0f });
    return 0.1f + 0.45f * smoothstep (0.0f, 0.13f, large.border) * (0.6f + 0.4f * toUnit (large.id))
           + 0.25f * smoothstep (0.0f, 0.16f, small.border) * toUnit (small.id);
}

/** Light bent by one prism after another. */
static float effects (Vec2 p)
{
    float level = 0.1f;

    for (int i = 0; i < 5; ++i)
    {
        const float lean = 0.6f + 0.35f * (float) i,
                    across = (p.x + lean * (p.y - 80.0f)) / (210.0f + 47.0f * (float) i) + 0.37f * (float) i;
        // Folds the sawtooth into a triangle that is 1 at both ends and 0 in the middle, so there
        // is no step where the fraction wraps. Five of them reach at most 0.95.
        level += 0.17f * std::abs (fraction (across) * 2.0f - 1.0f);
    }

    return level;
}

/** Even waves on even ground. */
static float utility (Vec2 p)
{
    const Vec2 q { p.x / 26.0f, p.y / 26.0f };
    const float swell = 0.5f + 0.5f * std::sin (p.x / 130.0f) * std::cos (p.y / 55.0f);
    const Vec2 away { fraction (q.x) - 0.5f, fraction (q.y) - 0.5f };
    // The radius runs from 0.16 to 0.40 of a cell, below the half at which neighbouring dots would
    // touch.
    return 0.14f + (0.3f + 0.45f * swell) * cord (length (away), 0.16f + 0.24f * swell);
}

static Picture strip (int category, float (*shape) (Vec2), Ramp colours)
{
    // Painting happens after this function has returned, so shape and colours are captured by
    // value.
    return { std::string (presetCategories[(std::size_t) category]), [=] {
                const Relief relief {
                    .height = shape,
                    .glass = [=] (Vec2 p, float level) {
                        // There are two pixels to a unit, so p.x * 2 / width runs from 0 to 1
                        // across the strip. That 2 has to match the relief's fineness. Level 0.5
                        // in the middle gives 0.1 + 0.275 + 0.225 = 0.6, before the noise.
                        return colours (0.1f + 0.55f * level + 0.45f * (p.x * 2.0f / width) + 0.12f * noise (p / 200.0f));
                    },
                    .depth = 16.0f
                };
                auto canvas = carve (relief, width, height);
                canvas.change (
                    [] (Vec2, Vec3 colour) {
                        // Lifts lightness of 0.25 and less to 0.60 and brings 1 down to 0.95, so
                        // that dark writing stays readable. The middle, 0.625, becomes 0.775.
                        return withLightness (colour, mix (0.60f, 0.95f, smoothstep (0.25f, 1.0f, lightness (colour))));
                    });
                return print (canvas);
            } };
}

Pictures presetPictures()
{
    // The numbers index presetCategories, which also gives each picture its name, so the two have
    // to keep the same order.
    return {
        strip (0, ambient, { { 0.0f, 0x5a8cb8 }, { 0.5f, 0x8ab8c8 }, { 1.0f, 0xc8a8d0 } }),
        strip (1, melodic, { { 0.0f, 0xc87868 }, { 0.5f, 0xe0b070 }, { 1.0f, 0x88b890 } }),
        strip (2, rhythmic, { { 0.0f, 0xb85870 }, { 0.5f, 0xe09068 }, { 1.0f, 0xe8c070 } }),
        strip (3, textural, { { 0.0f, 0x5c9480 }, { 0.5f, 0xa8b880 }, { 1.0f, 0xd0a880 } }),
        strip (4, effects, { { 0.0f, 0x6868c8 }, { 0.5f, 0xb080d0 }, { 1.0f, 0x60b8d0 } }),
        strip (5, utility, { { 0.0f, 0x688098 }, { 0.5f, 0x88a8b8 }, { 1.0f, 0xa8b8b0 } }),
    };
}

} // namespace halcyne::paint
