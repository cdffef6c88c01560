// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/EngineMotifs.h"

#include "tools/paint/Relief.h"

namespace halcyne::paint
{

//==============================================================================
// Shapes that several motifs are made of. Their edges are about a pixel wide.

/** 1 below a line, with a soft edge. */
static float below (float y, float line, float softness = 1.5f)
{
    // The y axis points down, so larger values lie lower in the picture. With the default softness
    // the result is 0 at 1.5 pixels above the line, one half on it and 1 at 1.5 pixels beneath it.
    return smoothstep (line - softness, line + softness, y);
}

/** Like below(), with the ground settling in a few ripples behind the edge. */
static float stratum (float y, float line)
{
    const float behind = std::max (y - line, 0.0f);
    // The ripple starts at nothing on the line itself, so the edge keeps its full height. About 8
    // pixels further down comes the first and deepest dip, to roughly 0.78, and the later ones die
    // away.
    return below (y, line) * (1.0f - 0.30f * std::exp (-behind / 26.0f) * (0.5f - 0.5f * std::cos (behind / 2.6f)));
}

static float disc (float distance, float radius, float softness = 1.5f)
{
    // The edges are given in falling order, which turns the step around: 1 inside the radius, 0
    // outside.
    return smoothstep (radius + softness, radius - softness, distance);
}

static float rectangle (Vec2 offset, Vec2 halfSize, float corner)
{
    // Signed distance to a rounded rectangle, negative inside. The half size includes the
    // rounding. At the centre of a 10 by 5 half size with corner 2, q is (-8, -3) and the result
    // is -3 - 2 = -5, the way to the nearest side.
    const Vec2 q { std::abs (offset.x) - halfSize.x + corner, std::abs (offset.y) - halfSize.y + corner };
    return length (Vec2 { std::max (q.x, 0.0f), std::max (q.y, 0.0f) }) + std::min (std::max (q.x, q.y), 0.0f) - corner;
}

static float cosine (float turns)
{
    // Angles here and in sine() are whole turns, not radians, so cosine (0.5) is -1. A distance
    // divided by n therefore repeats every n pixels.
    return std::cos (twoPi * turns);
}

static float sine (float turns)
{
    return std::sin (twoPi * turns);
}

/** A gentle swell that keeps empty ground from looking dead. */
static float ground (Vec2 p)
{
    return 0.06f + 0.05f * noise (p / 110.0f);
}

//==============================================================================
// Filters

/** Four slopes, each steeper than the one above it. */
static float lowPassSlopes (Vec2 p, Vec2 panel)
{
    float level = 0.08f;

    for (int i = 0; i < 4; ++i)
    {
        // Each layer is shifted a little to the left and has a higher order, from 2 up to 8.6,
        // which makes its fall steeper.
        const float x = p.x / panel.x * 1.35f - 0.08f * (float) i, order = 2.0f + 2.2f * (float) i;
        // The curve of a Butterworth filter: at x = 0.62 every order gives 0.707. Negative x must
        // be cut to 0 first, because a negative base with a fractional power is not a number.
        const float pass = 1.0f / std::sqrt (1.0f + std::pow (std::max (x, 0.0f) / 0.62f, 2.0f * order));
        const float peak = (0.10f + 0.05f * (float) i) * bell (x - 0.56f, 0.16f);
        // A larger pass lifts the line, since y points down. The four layers are added, so the
        // ground under all of them comes to about 0.08 + 4 * 0.21 = 0.92 before ripples.
        level += 0.21f * stratum (p.y, panel.y * (0.96f - 0.62f * (pass + peak) + 0.085f * (float) i));
    }

    return level;
}

/** A resonance that sweeps through the spectrum. */
static float sweptResonance (Vec2 p, Vec2 panel)
{
    const float y = p.y / panel.y, x = p.x / panel.x;
    // The cutoff wanders from about 0.36 of the width at the top to 0.78 at the bottom.
    const float cutoff = 0.28f + 0.5f * y + 0.13f * sine (0.9f * y + 0.1f);
    const float away = (x - cutoff) / 0.2f;
    // A soft step that is near 1 left of the cutoff, one half on it and near 0 to the right. The
    // next terms add the peak on the cutoff and steps that widen with distance.
    const float pass = 1.0f / (1.0f + std::exp (7.0f * away));
    const float terraces = 0.05f * cosine (6.0f * std::log1p (std::abs (away) * 2.2f)) * std::exp (-0.5f * std::abs (away));
    return 0.08f + 0.42f * pass + 0.42f * std::exp (-std::abs (away) * 2.4f) + terraces;
}

/** Rings that turn against each other. */
static float spiralPhase (Vec2 p, Vec2 panel)
{
    const auto q = p - panel * Vec2 { 0.55f, 0.52f };
    // The angle jumps from half a turn to minus half a turn on the left side. The waves below
    // multiply it by whole numbers, 3 and 2, so no seam shows there.
    const float radius = length (q), angle = std::atan2 (q.y, q.x) / twoPi;
    // The logarithm makes the arms open wider with distance, and the added 9 keeps it finite at
    // the centre. The angle and radius have opposite signs here but equal ones in notch, so the
    // two spirals wind in opposite directions.
    const float arms = 0.5f + 0.5f * cosine (3.0f * angle - 1.55f * std::log (radius + 9.0f));
    const float notch = 0.5f + 0.5f * cosine (radius / 30.0f + 2.0f * angle);
    return 0.1f + 0.62f * arms * arms * smoothstep (0.0f, 34.0f, radius) + 0.2f * notch;
}

/** Five voices that sing nearly the same. */
static float braidedVoices (Vec2 p, Vec2 panel)
{
    float level = ground (p);

    for (int i = 0; i < 6; ++i)
    {
        const float s = (float) i, x = p.x / panel.x;
        const float middle =
            panel.y * (0.55f + 0.25f * sine (x * (0.82f + 0.07f * s) + 0.085f * s) + 0.055f * sine (2.1f * x + 0.31f * s));
        // An estimate of the curve's steepness, taken from the large wave alone.
        const float slope = 0.25f * twoPi * panel.y / panel.x * cosine (x * (0.82f + 0.07f * s) + 0.085f * s);
        // Dividing the vertical distance by this root gives nearly the distance square to the
        // curve. Without it, a cord would look thinner wherever it runs steeply. At slope 1, a
        // vertical 14 counts as about 9.9.
        const float distance = (p.y - middle) / std::sqrt (1.0f + slope * slope);
        level = std::max (level, (0.45f + 0.09f * s) * cord (distance, 12.0f));
    }

    return level;
}

/** A comb whose teeth drift apart. */
static float combTeeth (Vec2 p, Vec2 panel)
{
    const float y = p.y / panel.y;
    // The teeth are about 11 pixels apart at the top, 26 near the middle and 10 at the bottom.
    // Tooth n stands at n * spacing - 14, so teeth further to the right bend more.
    const float spacing = 17.0f + 9.0f * sine (0.75f * y - 0.12f);
    const float tooth = 0.5f + 0.5f * cosine ((p.x + 14.0f) / spacing);
    // The last factor fades the teeth from full strength at the left edge to 0.3 at the right.
    return 0.1f + 0.75f * std::pow (tooth, 1.6f) * (0.65f + 0.35f * cosine (0.5f * p.x / panel.x));
}

/** A shelf, a bell and a shelf, one behind the other. */
static float threeBands (Vec2 p, Vec2 panel)
{
    const float x = p.x / panel.x;
    const auto bump = [x] (float centre, float width) { return bell (x - centre, width); };
    float level = 0.08f;
    // The first layer is raised at the left, the second in the middle and the third at the right.
    // Beside each shelf, the small bump is added to y and so makes a slight dip before the rise.
    level += 0.26f * stratum (p.y, panel.y * (0.72f - 0.40f * smoothstep (0.42f, 0.12f, x) + 0.05f * bump (0.48f, 0.08f)));
    level += 0.26f * stratum (p.y, panel.y * (0.83f - 0.46f * bump (0.5f, 0.15f)));
    level += 0.26f * stratum (p.y, panel.y * (0.94f - 0.42f * smoothstep (0.58f, 0.86f, x) + 0.05f * bump (0.54f, 0.08f)));
    return level;
}

/** Ten bands, each an octave finer than its neighbour. */
static float octaves (Vec2 p, Vec2 panel)
{
    const float band = panel.x / 10.0f, column = (float) floorToInt (p.x / band);
    const float inside = std::abs (p.x - (column + 0.5f) * band);
    // Each column holds about 1.54 times as many waves as the one before it: 0.75 over the panel's
    // height in the first, about 36 in the tenth.
    const float waves = 0.75f * std::exp2 (column * 0.62f);
    const float wave = 0.5f + 0.5f * cosine (waves * (p.y / panel.y) + 0.25f * column);
    const float gentle = mix (1.0f, 0.45f, column / 9.0f);
    // The step fades out between 0.40 and 0.46 of the band's width from its middle, which leaves a
    // dark gap between neighbours. Finer waves have less contrast, down to 0.45.
    return 0.08f + smoothstep (band * 0.46f, band * 0.40f, inside) * (0.28f + 0.5f * wave * gentle);
}

//==============================================================================
// Delays and pitch

/** One disc and its echoes, each smaller and lower. */
static float recedingEchoes (Vec2 p, Vec2 panel)
{
    float level = ground (p);

    // Runs from the smallest disc to the largest, so that each larger one is painted over those
    // behind it.
    for (int i = 7; i >= 0; --i)
    {
        const float fade = std::pow (0.76f, (float) i);
        // Place, size and brightness all follow fade, so the steps shrink together: the centres
        // start at 0.22 and 0.44 of the width and would gather at 1.14.
        const Vec2 centre { panel.x * (0.22f + 0.92f * (1.0f - fade)), panel.y * (0.60f - 0.34f * (1.0f - fade)) };
        const float radius = 66.0f * fade, distance = length (p - centre);
        // The value is both shape and opacity. Away from the rim a disc covers only 0.78 of what
        // lies behind it, so smaller discs shimmer through.
        const float rim = disc (distance, radius) * (0.78f + 0.22f * smoothstep (radius * 0.8f, radius, distance));
        level = mix (level, 0.10f + 0.82f * fade, rim);
    }

    return level;
}

/** Grains washed along by a stream, coarse to fine. */
static float pebbles (Vec2 p, Vec2 panel)
{
    const float x = p.x / panel.x;
    const float finer = 1.0f + 1.5f * x;
    // Along the middle line, one unit of q is 24 pixels wide and 38 high at the left, but 60 wide
    // and about 15 high at the right. Grains are thus drawn out along the stream while their area
    // stays nearly the same.
    const Vec2 q { std::log (finer) / 1.5f * panel.x / 24.0f, (p.y + 15.0f * sine (0.8f * x) - panel.y * 0.5f) * finer / 38.0f };
    const auto cell = cells (q, 0.85f);
    const float size = 0.30f + 0.16f * toUnit (cell.id);
    // Rises from 0 at the cell's border to 1 at the depth of size. The square root below turns
    // this into a quarter circle, so a grain is steep at its rim and flat on top.
    const float round = clamp01 ((cell.border) / size);
    return 0.08f + (0.35f + 0.5f * toUnit (hash (cell.id))) * std::sqrt (1.0f - (1.0f - round) * (1.0f - round));
}

/** A ball that is thrown from side to side and loses height. */
static float pingPong (Vec2 p, Vec2 panel)
{
    float level = ground (p), from = -0.06f;

    for (int i = 0; i < 7; ++i)
    {
        // Every hop has 0.8 of the width and height of the last. Starting at -0.06, seven hops end
        // at about 1.007, which just covers the panel.
        const float fade = std::pow (0.80f, (float) i), width = 0.27f * fade, to = from + width;
        const float t = (p.x / panel.x - from) / width;

        // A tenth of a hop is added at both ends so that the thick line of one arc runs into the
        // next. With a limit of exactly 0 to 1 it would be cut off upright at the floor.
        if (t > -0.1f && t < 1.1f)
        {
            const float top = panel.y * 0.90f - 4.0f * t * (1.0f - t) * panel.y * 0.72f * fade;
            // The exact derivative of top along x. It must be changed together with the parabola
            // above, or the line's thickness will vary along the arc.
            const float slope = -4.0f * (1.0f - 2.0f * t) * panel.y * 0.72f * fade / (width * panel.x);
            const float distance = (p.y - top) / std::sqrt (1.0f + slope * slope);
            level = std::max (level, (0.35f + 0.55f * fade) * cord (distance, 11.0f * fade + 3.0f));
            level = std::max (level, 0.30f * fade * below (p.y, top));
        }

        from = to;
    }

    return level;
}

/** Three heads over one wavering tape, each with its halo. */
static float haloTaps (Vec2 p, Vec2 panel)
{
    const float x = p.x / panel.x;
    const float tape = panel.y * (0.56f + 0.07f * sine (1.3f * x + 0.1f) + 0.025f * sine (3.7f * x));
    // The tape is a band about 35 pixels to either side of its middle, with fine lines every 8
    // pixels that follow its bends.
    float level = ground (p) + 0.16f * smoothstep (36.0f, 34.0f, std::abs (p.y - tape))
                  + 0.05f * cosine ((p.y - tape) / 8.0f) * smoothstep (36.0f, 30.0f, std::abs (p.y - tape));

    for (int i = 0; i < 3; ++i)
    {
        // The head's height repeats the tape's large wave at the same x and leaves out its small
        // one. If the tape's formula changes, this one has to follow or the heads will leave the
        // tape.
        const Vec2 centre { panel.x * (0.19f + 0.30f * (float) i),
                            panel.y * (0.56f + 0.07f * sine (1.3f * (0.19f + 0.30f * (float) i) + 0.1f)) };
        const float distance = length (p - centre), size = 1.0f - 0.2f * (float) i;
        const float rings = 0.5f + 0.5f * cosine (distance / (15.0f * size));
        level +=
            (0.62f - 0.12f * (float) i) * rings * std::exp (-distance / (46.0f * size)) + 0.25f * disc (distance, 9.0f * size);
    }

    // Halos are added to one another and to the tape, so their sum can pass 1 and is cut here.
    return std::min (level, 1.0f);
}

/** The same wave on higher and higher steps. */
static float risingSteps (Vec2 p, Vec2 panel)
{
    constexpr int steps = 6;
    float level = 0.07f;

    for (int i = 0; i < steps; ++i)
    {
        // The first step starts left of the picture, at -0.25 of a step, so the ground is covered
        // from the edge on.
        const float s = (float) i, left = panel.x * (s - 0.25f) / steps;
        // The wavelength halves every three steps, from 62 pixels on the first to about 20 on the
        // last.
        const float top = panel.y * (0.90f - 0.125f * s) + 5.0f * sine (p.x / (62.0f * std::exp2 (-s / 3.0f)));
        // Here below() is used sideways: it is 1 to the right of left. Steps are added, so the
        // ground grows brighter towards the right as more of them overlap.
        level += 0.14f * below (p.x, left, 2.0f) * stratum (p.y, top);
    }

    return level;
}

//==============================================================================
// Rooms

/** Billows under a night sky, with a few sparks in it. */
static float nightClouds (Vec2 p, Vec2 panel)
{
    float level = 0.08f;

    for (int i = 0; i < 5; ++i)
    {
        const float s = (float) i, x = p.x / panel.x;
        // Folding the noise at zero makes sharp creases with round swells between them, which
        // gives the clouds their outline. The terms with s move every layer to another part of the
        // noise.
        const float puffs = std::abs (noise (Vec2 { x * 2.3f + 5.1f * s, s }))
                            + 0.45f * std::abs (noise (Vec2 { x * 5.3f + 2.0f * s, 4.0f + s }));
        level += 0.16f * below (p.y, panel.y * (0.44f + 0.135f * s) - 62.0f * puffs, 2.5f);
    }

    const auto star = cells (p / 30.0f);
    // Cells whose number is 0.55 or less stay empty. The size is drawn from a second hash, because
    // the first number is already known to be high in the cells that remain.
    const float spark = toUnit (star.id) > 0.55f ? bell (star.nearest, 0.06f + 0.05f * toUnit (hash (star.id))) : 0.0f;
    // Open sky has level 0.08 and shows a star fully. One layer of cloud brings it to 0.24, past
    // the limit of 0.22, and hides it.
    return level + 0.65f * spark * smoothstep (0.22f, 0.1f, level);
}

/** Eight loops, every one tied to all the others. */
static float eightLoops (Vec2 p, Vec2 panel)
{
    const auto q = p - panel * Vec2 { 0.5f, 0.54f };
    float level = ground (p);

    for (int i = 0; i < 8; ++i)
    {
        const float turn = (float) i / 8.0f, radius = 62.0f;
        // The centres lie 52 pixels from the middle and the loops have a radius of 62. Even
        // opposite centres are 104 apart, less than the 124 of two radii, so every pair of loops
        // crosses.
        const auto offset = q - Vec2 { cosine (turn), sine (turn) } * 52.0f;
        // The angle along the loop, counted from its outward direction, so all loops are shaded
        // alike. The brightness varies along the loop, and at a crossing the maximum lets the
        // brighter strand show on top.
        const float along = std::atan2 (offset.y, offset.x) / twoPi - turn;
        // Each loop passes over one neighbour and under the other.
        level = std::max (level, (0.55f + 0.28f * sine (along)) * cord (length (offset) - radius, 7.5f));
    }

    return level;
}

/** Space that falls into a well. */
static float gravityWell (Vec2 p, Vec2 panel)
{
    const auto q = (p - panel * Vec2 { 0.60f, 0.52f }) * Vec2 { 1.0f, 1.45f };
    const float radius = length (q), angle = std::atan2 (q.y, q.x) / twoPi;
    // Is 0 in the centre, one half at 46 pixels and nears 1 far away. Its square darkens the well.
    const float fall = radius / (radius + 46.0f);
    // The logarithm crowds the rings towards the centre, and the single turn of angle joins them
    // into one spiral. The 18 spokes below also use a whole number, so neither has a seam.
    const float rings = 0.5f + 0.5f * cosine (4.6f * std::log (radius + 7.0f) + angle);
    const float spokes = 0.5f + 0.5f * cosine (18.0f * angle + 1.6f * std::log (radius + 7.0f));
    return clamp01 (0.95f * fall * fall + 0.16f * std::pow (rings, 2.0f) * (1.0f - 0.4f * fall) + 0.05f * spokes * fall);
}

/** Whirls that feed each other. */
static float whirls (Vec2 p, Vec2 panel)
{
    struct Whirl
    {
        Vec2 centre;
        float turns, size;
    };
    // Centres are parts of the panel, sizes are pixels. The sign of turns sets the direction.
    static constexpr Whirl stirs[] { { { 0.24f, 0.62f }, 0.85f, 52.0f },
                                     { { 0.62f, 0.36f }, -0.95f, 60.0f },
                                     { { 0.92f, 0.78f }, 0.8f, 46.0f } };
    auto q = p;

    for (const auto& whirl : stirs)
    {
        const auto offset = q - panel * whirl.centre;
        // Each whirl bends the place that the earlier ones have already moved, so their order
        // matters. The first turns its centre by 0.85 of a turn, and by about 0.31 at 52 pixels
        // away.
        q = panel * whirl.centre + rotated (offset, twoPi * whirl.turns * std::exp (-length (offset) / whirl.size));
    }

    // The pattern itself is plain level stripes. All swirls come from reading it at the moved
    // place q instead of p.
    const float bands = 0.5f + 0.5f * cosine (q.y / 44.0f + 0.25f * noise (q / 70.0f));
    return 0.1f + 0.72f * bands * bands + 0.08f * fractal (q / 30.0f, 3);
}

/** Cut stones, seen from above. */
static float facets (Vec2 p, Vec2 panel)
{
    const auto stone = [p] (Vec2 centre, float size) {
        const auto q = rotated (p - centre, 0.2f) / size;

        // The outermost of all planes is the one that shows.
        const auto planes = [q] (int count, float offset, float top, float steepness) {
            // Splits the circle into equal sectors, one for each plane, and finds the angle from
            // the nearest plane's middle. The cosine then turns the radius into distance along
            // that plane's direction, which makes the facet flat.
            const float sector = twoPi / (float) count, angle = std::atan2 (q.y, q.x);
            const float away = (fraction (angle / sector + offset + 0.5f) - 0.5f) * sector;
            return top - steepness * length (q) * std::cos (away);
        };
        // The lowest plane wins, as on a solid cut from all sides. Around the centre that is the
        // flat top at 0.86, and the steeper planes take over towards the rim. Turning some rings
        // by half a sector makes their facets interlock.
        return std::min (
            { 0.86f, planes (8, 0.0f, 1.12f, 0.62f), planes (8, 0.5f, 1.34f, 1.02f), planes (16, 0.5f, 1.78f, 1.62f) });
    };

    const float level = std::max ({ stone (panel * Vec2 { 0.60f, 0.58f }, 122.0f), stone (panel * Vec2 { 0.13f, 0.66f }, 70.0f),
                                    stone (panel * Vec2 { 0.95f, 0.22f }, 58.0f) });
    // Beyond its rim a stone sinks under the ground level, so the maximum shows the ground there.
    return std::max (level, ground (p) + 0.05f * cosine (length (p - panel * Vec2 { 0.60f, 0.58f }) / 42.0f));
}

/** A clap and its echo dying in a hall. */
static float impulse (Vec2 p, Vec2 panel)
{
    constexpr float pitch = 9.0f;
    // x is taken at the column's middle, so all pixels of a bar agree on its height.
    const float column = (float) floorToInt (p.x / pitch), x = (column + 0.5f) * pitch / panel.x;
    // Silent up to 0.04 of the width, full at 0.09, then dying away to about 0.07 at the right
    // edge.
    const float strength = std::exp (-2.9f * std::max (x - 0.09f, 0.0f)) * smoothstep (0.04f, 0.09f, x);
    // The first four bars keep their full height so that the clap stays clear. Later ones are
    // shortened by a hash of the column, which gives the same picture every time.
    const float chance = column < 3.5f ? 1.0f : 0.45f + 0.55f * toUnit (hash ((int) column, 3));
    const float tall = 4.0f + panel.y * 0.43f * strength * chance;
    const float distance = rectangle (p - Vec2 { (column + 0.5f) * pitch, panel.y * 0.55f }, { 3.1f, tall }, 3.0f);
    const float hall = 0.5f + 0.5f * cosine (length ((p - panel * Vec2 { 0.1f, 0.55f })) / 34.0f);
    return 0.08f + 0.16f * hall * std::exp (-1.3f * p.x / panel.x)
           + (0.30f + 0.46f * strength) * smoothstep (1.0f, -1.5f, distance);
}

//==============================================================================
// Space between the ears

/** Wave fronts that close in on a head from both sides. */
static float bothEars (Vec2 p, Vec2 panel)
{
    const auto q = p - panel * Vec2 { 0.5f, 0.54f };
    // Taking the absolute x mirrors the picture, so one source 128 pixels from the middle serves
    // both sides.
    const Vec2 side { std::abs (q.x) - 128.0f, q.y };
    const float distance = length (side), head = length (q * Vec2 { 1.12f, 0.9f });
    const float fronts = 0.5f + 0.5f * cosine (distance / 19.0f);
    // Keeps the waves out of the head, which is drawn separately as an upright oval.
    const float outside = smoothstep (36.0f, 40.0f, head);
    return 0.1f + 0.62f * outside * std::pow (fronts, 1.5f) * std::exp (-distance / 150.0f) + 0.85f * cord (head, 36.0f);
}

/** A weight that swings from left to right. */
static float pendulum (Vec2 p, Vec2 panel)
{
    float level = ground (p);

    for (int i = 0; i < 7; ++i)
    {
        // The path runs down the panel, so x is found from y and the slope is sideways change per
        // pixel of height. Each later strand lags by 0.05 of a turn and is dimmer, like a trail.
        const float s = (float) i, phase = p.y / panel.y * 1.15f - 0.05f * s;
        const float x = panel.x * (0.5f + 0.34f * sine (phase));
        const float slope = panel.x * 0.34f * twoPi * 1.15f / panel.y * cosine (phase);
        level = std::max (level, (0.92f - 0.11f * s) * strand (p.x - x, slope, 9.0f));
    }

    return level;
}

/** A fan that opens to both sides. */
static float openFan (Vec2 p, Vec2 panel)
{
    const auto q = p - panel * Vec2 { 0.5f, 1.02f };
    // With the arguments in this order the angle is 0 straight up and grows to the right. The
    // pivot lies just under the lower edge.
    const float angle = std::atan2 (q.x, -q.y), radius = length (q);
    const float blades = 15.0f, blade = angle / pi * blades;
    // The nearest blade, with 0 upright in the middle. across runs from -0.5 to 0.5 over a blade
    // of 12 degrees, and fold is highest along the blade's middle and 0 where two meet.
    const float index = (float) floorToInt (blade + 0.5f), across = blade - index;
    const float reach = panel.y * (0.98f - 0.022f * std::abs (index));
    const float fold = 0.5f - std::abs (across);
    return 0.08f
           + (0.30f + 0.75f * fold + 0.10f * cosine (radius / 46.0f)) * disc (radius, reach, 2.0f)
                 * smoothstep (14.0f, 22.0f, radius);
}

/** A fader and its balance. */
static float balance (Vec2 p, Vec2 panel)
{
    // This is the height of the wedge's upper edge, not a gradient: 0.86 of the panel at the left,
    // 0.28 at the right. The stripes below are measured from it and so run parallel to it.
    const float slope = panel.y * (0.86f - 0.58f * p.x / panel.x);
    const float wedge = 0.34f * below (p.y, slope);
    const auto q = p - panel * Vec2 { 0.5f, 0.45f };
    return 0.10f + wedge + 0.07f * cosine ((p.y - slope) / 15.0f) * below (p.y, slope) + 0.55f * cord (length (q), 19.0f);
}

//==============================================================================
// Dynamics and drive

/** A full reel, and the tape that leaves it. */
static float reel (Vec2 p, Vec2 panel)
{
    const auto q = p - panel * Vec2 { 0.70f, 0.55f };
    const float radius = length (q), angle = std::atan2 (q.y, q.x) / twoPi;
    // A ring from about 44 to 88 pixels with a groove every 3.6. The hub fills the space inside
    // it, with three windows and a darker hole in the middle.
    const float windings = disc (radius, 88.0f) * smoothstep (43.0f, 45.0f, radius) * (0.40f + 0.08f * cosine (radius / 3.6f));
    const float windows = smoothstep (0.30f, 0.36f, 0.5f + 0.5f * cosine (3.0f * angle + 0.1f))
                          * smoothstep (18.0f, 20.0f, radius) * disc (radius, 38.0f);
    const float hub = disc (radius, 43.0f) * (0.82f - 0.55f * windows) - 0.5f * disc (radius, 8.0f);
    // The tape leaves the reel 82 pixels above its centre and sinks gently to the left. Swapping
    // the arguments of below() keeps the part left of the centre.
    const float tape = smoothstep (8.0f, 6.5f, std::abs (p.y - panel.y * 0.55f + 82.0f + 0.045f * (p.x - panel.x * 0.70f)))
                       * below (panel.x * 0.70f, p.x, 2.0f);
    return clamp01 (0.08f + std::max (std::max (windings, hub), 0.5f * tape));
}

/** Layers of nodes, all joined. */
static float network (Vec2 p, Vec2 panel)
{
    static constexpr int counts[] { 3, 5, 5, 3 };
    const auto node = [&] (int layer, int i) {
        // Layers are spread evenly in x, and each one is centred on 0.54 of the height whatever
        // its count.
        return Vec2 { panel.x * (0.10f + 0.267f * (float) layer),
                      panel.y * (0.54f + 0.155f * ((float) i - 0.5f * (float) (counts[layer] - 1))) };
    };
    float level = ground (p);

    for (int layer = 0; layer < 4; ++layer)
        for (int i = 0; i < counts[layer]; ++i)
        {
            const auto from = node (layer, i);
            const float size = 6.0f + 5.0f * toUnit (hash (layer, i));
            level = std::max (level, 0.95f * cord (length (p - from), size));

            // The test for the last layer must come first, since counts has no entry after it.
            for (int j = 0; layer < 3 && j < counts[layer + 1]; ++j)
            {
                const auto to = node (layer + 1, j);
                const float t = clamp01 ((p.x - from.x) / (to.x - from.x));
                // The eased curve leaves and reaches its nodes level. slope is its exact
                // derivative.
                const float middle = mix (from.y, to.y, t * t * (3.0f - 2.0f * t)),
                            slope = 6.0f * t * (1.0f - t) * (to.y - from.y) / (to.x - from.x);
                const float weight = toUnit (hash (layer * 10 + i, j, 5));

                // Outside the two nodes t is clamped, so without this test the strand would go on
                // as a level line across the whole panel.
                if (p.x > from.x && p.x < to.x)
                    level = std::max (level, (0.25f + 0.35f * weight) * strand (p.y - middle, slope, 1.6f + 2.4f * weight));
            }
        }

    return level;
}

/** Slats that turn open as the sound grows. */
static float slats (Vec2 p, Vec2 panel)
{
    constexpr float pitch = 24.0f;
    // Every slat has one opening for its whole width, from 0 at the left to 1 before the right
    // edge.
    const float column = (float) floorToInt (p.x / pitch), open = clamp01 (column * pitch / panel.x * 1.1f - 0.05f);
    // Half the slat's width, from 0.98 down to 0.16 of half the pitch. It never reaches 0, so the
    // division below holds.
    const float width = pitch * 0.5f * mix (0.98f, 0.16f, open * open * (3.0f - 2.0f * open));
    const float across = (p.x - (column + 0.5f) * pitch) / width;
    const float behind = 0.10f + 0.14f * open * (0.5f + 0.5f * cosine (p.y / 26.0f + 0.6f * sine (p.x / 120.0f)));
    return std::abs (across) < 1.0f ? 0.42f + 0.4f * (0.5f - 0.5f * across) : behind;
}

/** A wave that is pressed flat. */
static float pressedWave (Vec2 p, Vec2 panel)
{
    const float x = p.x / panel.x, squeeze = mix (1.0f, 0.20f, smoothstep (0.12f, 0.85f, x));
    float level = ground (p);

    for (int i = 0; i < 9; ++i)
    {
        // Runs from -1 to 1, so the nine strands mirror each other around a straight one in the
        // middle.
        const float s = ((float) i - 4.0f) / 4.0f;
        const float phase = x * 4.4f, amplitude = panel.y * 0.36f * squeeze * s;
        const float middle = panel.y * 0.55f + amplitude * sine (phase),
                    slope = amplitude * twoPi * 4.4f / panel.x * cosine (phase);
        level = std::max (level, (0.38f + 0.5f * std::abs (s)) * strand (p.y - middle, slope, 4.2f));
    }

    // Half the height left open between the plates: 0.455 of the panel at the left, 0.135 at the
    // right. The waves reach 0.36 and 0.072 there, so they stay between the plates.
    const float press = panel.y * (0.40f * squeeze + 0.055f);
    return std::max (level, 0.22f * below (std::abs (p.y - panel.y * 0.55f), press, 2.0f));
}

/** Smooth hills, counted in steps. */
static float foldedSteps (Vec2 p, Vec2 panel)
{
    const float coarse = mix (4.0f, 22.0f, smoothstep (0.1f, 0.95f, p.x / panel.x));
    // Rounds to a power of two, so blocks are 4, 8 or 16 pixels wide. A width that changed
    // smoothly would tear the grid, because each pixel finds its block by dividing by it.
    const float block = std::exp2 (std::round (std::log2 (coarse)));
    const Vec2 q { ((float) floorToInt (p.x / block) + 0.5f) * block, ((float) floorToInt (p.y / block) + 0.5f) * block };
    const float wave = 1.9f * noise (q / 74.0f + Vec2 { 4.0f, 1.0f }) + 0.45f;
    // Folds any value back into 0 to 1 as a triangle wave, so hills that grow too high turn round.
    // The next line rounds this to eight levels.
    const float folded = std::abs (fraction (wave * 0.5f + 0.25f) * 2.0f - 1.0f);
    return 0.08f + 0.8f * std::round (folded * 7.0f) / 7.0f;
}

//==============================================================================
// Spectra

/** The blades of an iris. */
static float iris (Vec2 p, Vec2 panel)
{
    constexpr int blades = 9;
    constexpr float opening = 46.0f;
    const auto q = p - panel * Vec2 { 0.5f, 0.54f };
    // How far a place lies beyond a blade's curved inner edge. A blade shows where its own value
    // is positive and the next one's is negative. Blade 9 is turned by a full circle and equals
    // blade 0, which closes the ring.
    const auto fromEdge = [q] (int blade) {
        const auto turned = rotated (q, twoPi * (float) blade / blades);
        return turned.x - opening - 0.0018f * turned.y * turned.y;
    };

    const float band = 0.5f + 0.5f * cosine (q.y / 11.0f);
    float level = 0.08f + 0.14f * band;

    // Every blade lies on the one before it and under the next.
    for (int i = 0; i < blades; ++i)
        if (const float here = fromEdge (i), next = fromEdge (i + 1); here > 0.0f && next < 0.0f)
            level = 0.36f + 0.50f * clamp01 (-next / 130.0f);

    return level;
}

/** A stream that froze as it ran. */
static float frozenStream (Vec2 p, Vec2 panel)
{
    const Vec2 q { p.x / 150.0f, p.y / 52.0f };
    const float drift = noise (q * Vec2 { 0.8f, 0.5f }) + 0.5f * noise (q * Vec2 { 1.7f, 1.0f } + Vec2 { 5.0f, 0.0f });
    const float lines = 0.5f + 0.5f * cosine (p.y / 25.0f + 1.25f * drift);
    const float crystals = smoothstep (0.35f, 1.0f, p.x / panel.x);
    // The cells are shifted by the same drift as the lines, so the crystals follow the flow. They
    // start to appear at 0.35 of the width.
    const auto cell = cells (p / 17.0f + Vec2 { drift, drift } * 1.2f);
    return 0.1f
           + 0.72f
                 * mix (std::pow (lines, 1.5f),
                        std::pow (lines, 1.5f) * (0.55f + 0.8f * toUnit (cell.id) * clamp01 (cell.border * 4.0f)),
                        0.75f * crystals);
}

/** Sand on a sounding plate, from low tones to high ones. */
static float soundingPlate (Vec2 p, Vec2 panel)
{
    const float x = p.x / panel.x;
    const float n = 1.0f + 2.6f * x, m = 3.0f + 3.2f * x;
    const Vec2 q { (p.x - panel.x * 0.5f) / panel.y, p.y / panel.y - 0.5f };
    // Two standing waves with n and m exchanged. Sand gathers where they cancel, so the brightest
    // lines are where their difference is 0.
    const float one = cosine (0.5f * n * q.x * 1.3f) * cosine (0.5f * m * q.y),
                two = cosine (0.5f * m * q.x * 1.3f) * cosine (0.5f * n * q.y);
    const float rest = std::abs (one - two);
    return 0.10f + 0.36f * (1.0f - clamp01 (rest)) + 0.48f * std::exp (-rest * rest * 46.0f);
}

/** Strings pulled out of their even spacing. */
static float bentStrings (Vec2 p, Vec2 panel)
{
    const float x = p.x / panel.x;
    float level = ground (p);

    for (int i = 0; i < 11; ++i)
    {
        // The power moves the inner strings up and leaves the outer two in place: the middle one
        // goes from 0.56 to about 0.37 of the height.
        const float s = (float) i / 10.0f, even = 0.14f + 0.84f * s, bent = 0.14f + 0.84f * std::pow (s, 1.9f);
        const float pull = smoothstep (0.12f, 0.88f, x), middle = panel.y * mix (even, bent, pull);
        // A bell around the middle stands in for the derivative of the smooth step, which is
        // accurate enough for an even thickness.
        const float slope = panel.y * (bent - even) / panel.x * 1.5f * std::exp (-12.0f * (x - 0.5f) * (x - 0.5f));
        const float coil = 1.0f + 0.28f * cosine (p.x / 5.5f + s * 3.0f);
        level = std::max (level, (0.45f + 0.45f * (1.0f - s)) * strand (p.y - middle, slope, 4.6f * coil));
    }

    return level;
}

/** A ring whose width beats. */
static float beatingRing (Vec2 p, Vec2 panel)
{
    const auto q = p - panel * Vec2 { 0.5f, 0.55f };
    // Shrinking y before measuring makes the ring taller than wide: 29 pixels to the side, about
    // 40 up and down. Its width beats eight times around, between 2.5 and 11.5.
    const float angle = std::atan2 (q.y, q.x) / twoPi, radius = length (q * Vec2 { 1.0f, 0.72f });
    const float width = 7.0f + 4.5f * cosine (8.0f * angle);
    const float waves = 0.5f + 0.5f * cosine (p.y / 23.0f) * cosine (p.x / 29.0f);
    return 0.10f + 0.24f * waves + 0.62f * cord (radius - 29.0f, width);
}

/** Circles that become squares. */
static float morphingTiles (Vec2 p, Vec2 panel)
{
    const float pitch = panel.x / 6.0f;
    const float column = (float) floorToInt (p.x / pitch), row = (float) floorToInt ((p.y - 4.0f) / pitch);
    const auto q = p - Vec2 { (column + 0.5f) * pitch, (row + 0.5f) * pitch + 4.0f };
    const float blend = column / 5.0f, corner = mix (0.44f, 0.05f, blend) * pitch;
    // The tiles also turn on their way, by at most an eighth of pi around the middle columns and
    // not at all in the first and last.
    const float distance =
        rectangle (rotated (q, 0.25f * pi * blend * (1.0f - blend) * 4.0f * 0.5f), { pitch * 0.42f, pitch * 0.42f }, corner);
    return 0.10f
           + 0.72f * smoothstep (0.0f, -pitch * mix (0.34f, 0.08f, blend), distance)
                 * (0.75f + 0.25f * cosine (0.25f * (column + row)));
}

/** Bands that together form a vowel. */
static float formants (Vec2 p, Vec2 panel)
{
    constexpr float bands = 17.0f;
    const float pitch = panel.x / bands, column = (float) floorToInt (p.x / pitch), x = (column + 0.5f) / bands;
    // Three peaks of falling height. The constant 0.12, with the 4 pixels added below, keeps a
    // short bar visible between them.
    const float envelope =
        0.12f + 0.80f * bell (x - 0.22f, 0.12f) + 0.58f * bell (x - 0.55f, 0.10f) + 0.40f * bell (x - 0.83f, 0.09f);
    const float distance = rectangle (p - Vec2 { (column + 0.5f) * pitch, panel.y * 0.55f },
                                      { pitch * 0.36f, panel.y * 0.42f * envelope + 4.0f }, pitch * 0.34f);
    // Contour lines around the middle height that open from 0.2 at the sides to full in the
    // centre, like a mouth.
    const float lips =
        0.5f
        + 0.5f
              * cosine ((std::abs (p.y - panel.y * 0.55f) - panel.y * 0.38f * (0.2f + 0.8f * sine (0.5f * p.x / panel.x)))
                        / 40.0f);
    return 0.08f + 0.18f * lips + (0.36f + 0.36f * envelope) * smoothstep (0.8f, -2.2f, distance);
}

/** Two ripples that pass through each other. */
static float crossingRipples (Vec2 p, Vec2 panel)
{
    const float one = length (p - panel * Vec2 { 0.12f, 0.30f }), two = length (p - panel * Vec2 { 0.94f, 0.82f });
    const float a = 0.5f + 0.5f * cosine (one / 23.0f), b = 0.5f + 0.5f * cosine (two / 23.0f);
    // The product is bright only where two crests meet. It does not fade with distance, unlike the
    // single ripples.
    return 0.08f + 0.30f * (a * std::exp (-one / 260.0f) + b * std::exp (-two / 260.0f)) + 0.5f * a * b;
}

/** A wall of shutters, some of them open. */
static float shutters (Vec2 p, Vec2 panel)
{
    const Vec2 pitch { panel.x / 8.0f, panel.y / 11.0f };
    const float column = (float) floorToInt (p.x / pitch.x), row = (float) floorToInt (p.y / pitch.y);
    // The noise is read once for each column and row, so a shutter has one brightness. Values
    // above 0.35, where the noise is positive, count as open.
    const float energy = noise (Vec2 { column * 0.43f + 1.3f, row * 0.30f + 6.0f }) * 1.5f + 0.35f;
    const float distance =
        rectangle (p - Vec2 { (column + 0.5f) * pitch.x, (row + 0.5f) * pitch.y }, { pitch.x * 0.44f, pitch.y * 0.40f }, 3.0f);
    return 0.12f + smoothstep (0.8f, -1.6f, distance) * (energy > 0.35f ? 0.35f + 0.55f * clamp01 (energy) : 0.10f);
}

/** Strokes of a loaded brush that follow one another around. */
static float brushwork (Vec2 p, Vec2 panel)
{
    const auto q = p - panel * Vec2 { 0.62f, 0.46f };
    const float swirl = std::exp (-length (q) / 95.0f);
    // Turns by up to 4.4 radians at the centre and less further out, which winds straight strokes
    // into a swirl.
    const auto turned = rotated (q, 4.4f * swirl + 0.5f * noise (p / 80.0f));
    // Stretched to 130 pixels along the stroke but 6.5 across it, the noise becomes long, thin
    // hairs.
    const float bristles = fractal (Vec2 { turned.x / 130.0f, turned.y / 6.5f }, 3, 0.6f);
    const float strokes = 0.5f + 0.5f * cosine (turned.y / 38.0f + 0.35f * noise (turned / 60.0f));
    return clamp01 (0.14f + 0.60f * strokes + 0.26f * bristles);
}

/** Two bundles of threads that weave through each other. */
static float wovenStreams (Vec2 p, Vec2 panel)
{
    const float x = p.x / panel.x;
    float level = ground (p);

    for (int bundle = 0; bundle < 2; ++bundle)
        for (int i = 0; i < 5; ++i)
        {
            const float s = (float) i - 2.0f, side = bundle == 0 ? 1.0f : -1.0f;
            const float middle =
                panel.y * 0.55f + side * panel.y * 0.27f * cosine (0.95f * x + 0.02f) + s * (15.0f - 4.0f * sine (x));
            const float slope = -side * panel.y * 0.27f * twoPi * 0.95f / panel.x * sine (0.95f * x + 0.02f);
            // The sign changes at every ninth of the width, just where sine (4.5x) is 0, so the
            // brightness does not jump.
            const float over = 0.5f + 0.5f * side * ((i + floorToInt (x * 9.0f)) % 2 == 0 ? 1.0f : -1.0f) * sine (4.5f * x);
            level = std::max (level, (0.46f + 0.20f * over + (bundle == 0 ? 0.22f : 0.0f)) * strand (p.y - middle, slope, 6.4f));
        }

    return level;
}

//==============================================================================
static constexpr Motif motifs[] {
    { "lpf", lowPassSlopes, 20.0f },
    { "vcf", sweptResonance, 30.0f },
    { "delay", recedingEchoes, 18.0f },
    { "granular", pebbles, 10.0f },
    { "autopan", pendulum, 12.0f },
    { "phaser", spiralPhase, 16.0f },
    { "chorus", braidedVoices, 14.0f },
    { "flanger", combTeeth, 12.0f },
    { "nightsky", nightClouds, 18.0f },
    { "fdnreverb", eightLoops, 12.0f },
    { "blackhole", gravityWell, 30.0f },
    { "supermassive", whirls, 18.0f },
    { "lustre", facets, 95.0f, 0.30f },
    { "convolve", impulse, 10.0f },
    { "binaural", bothEars, 16.0f },
    { "stereoecho", pingPong, 14.0f },
    { "nimbraldelay", haloTaps, 14.0f },
    { "pitchshifter", risingSteps, 18.0f },
    { "tapesim", reel, 14.0f, 0.45f },
    { "stereowidener", openFan, 14.0f },
    { "parametriceq", threeBands, 18.0f },
    { "neuralamp", network, 12.0f, 0.45f },
    { "noisegate", slats, 12.0f, 0.10f, 0.86f },
    { "octave_filter", octaves, 12.0f, 0.06f, 0.18f },
    { "levelpan", balance, 16.0f, 0.10f, 0.34f },
    { "bitfold", foldedSteps, 16.0f },
    { "aperture", iris, 18.0f },
    { "flow", frozenStream, 14.0f },
    { "resonance_field", soundingPlate, 16.0f },
    { "compressor", pressedWave, 10.0f },
    { "filament", bentStrings, 10.0f },
    { "ringmod", beatingRing, 14.0f },
    { "spectralmorph", morphingTiles, 12.0f },
    { "vocoder", formants, 10.0f },
    { "liveconvolve", crossingRipples, 16.0f },
    { "spectralgate", shutters, 8.0f },
    { "spectralstyle", brushwork, 14.0f, 0.45f },
    { "crosssynthesis", wovenStreams, 12.0f },
};

// The name must match exactly, including case. The result points into the constant table, so it
// stays valid and must not be deleted; it is null for an unknown name, which callers have to
// check.
const Motif* findMotif (std::string_view engine)
{
    const auto found =
        std::find_if (std::begin (motifs), std::end (motifs), [=] (auto& motif) { return motif.engine == engine; });
    return found != std::end (motifs) ? found : nullptr;
}

} // namespace halcyne::paint
