// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/Backdrop.h"
#include "tools/paint/Sky.h"

#include <atomic>

namespace halcyne::paint
{

/** Curtains of northern light over a still lake. */
static juce::Image aurora()
{
    constexpr float horizon = 0.42f;
    Canvas stars (backdropWidth, backdropHeight);
    // The stars are painted once, so that the sky and its reflection sample the same ones.
    addStars (stars, { .seed = 71, .count = 7000, .brightest = 5.0f });

    // The skyline's height above the horizon depends on x alone, which makes the mountains a flat
    // silhouette.
    const auto mountains = [] (float x) {
        return 0.05f + 0.20f * ridges (Vec2 { x * 0.85f + 3.3f, 0.5f }, 6, 0.5f) * (0.55f + 0.45f * std::sin (x * 1.1f + 0.6f));
    };

    // Serves both the direct view and the lake's reflection. Callers must pass places above the
    // horizon, so that the height is positive.
    const auto skyAt = [&] (Vec2 p) {
        const float height = horizon - p.y;

        // Returning here keeps the curtains and stars from shining through the mountains.
        if (const float ridge = mountains (p.x); height < ridge)
            return mix (rgb (0x0a1a22), rgb (0x03070c), smoothstep (0.0f, ridge, height)) * 0.6f;

        auto light = mix (rgb (0x0c3038), rgb (0x050a1c), smoothstep (0.0f, 1.2f, height)) * 0.8f;
        // The added 0.10 keeps the ray rising even at the horizon, since the loop below divides by
        // ray.y.
        const auto ray = normalised (Vec3 { p.x, height + 0.10f, 1.25f });
        constexpr int layers = 56;

        // Walks up through the glowing layer from altitude 1.0 to 2.7 and adds up what the ray
        // meets there.
        for (int i = 0; i < layers; ++i)
        {
            // All samples of a pixel are shifted by the same hashed part of a step, which turns
            // visible layers into fine grain.
            const float rise = ((float) i + toUnit (hash ((int) (p.x * 3000.0f), (int) (p.y * 3000.0f)))) / layers;
            const float altitude = 1.0f + 1.7f * rise;
            // Stretches the ray until its height equals the altitude, and takes the place on the
            // ground beneath that point.
            const Vec2 ground = Vec2 { ray.x, ray.z } * (altitude / ray.y);
            const Vec2 q = ground * 0.33f;
            const float drift = noise (q * 0.55f + Vec2 { 4.0f, 0.0f });
            const float sheet = noise (Vec2 { q.x * 0.42f + 1.1f * drift, q.y * 0.85f + 0.8f * drift + 0.7f });
            // Only places where the noise is close to zero shine, which draws thin winding lines:
            // at 0.05 from zero the light is down to 0.37.
            const float curtain = std::exp (-std::abs (sheet) * 20.0f);
            const float pleats = 0.55f + 0.45f * noise (ground * 2.7f);
            // A sharp lower edge within the first 7 percent of the rise, then a long fade to about
            // 0.03 at the top.
            const float profile = smoothstep (0.0f, 0.07f, rise) * std::exp (-3.4f * rise);
            static const Ramp glow {
                { 0.0f, 0x58f0b8 }, { 0.25f, 0x28d898 }, { 0.5f, 0x2890b0 }, { 0.8f, 0x9040b8 }, { 1.0f, 0xc03070 }
            };
            light += glow (rise) * (curtain * pleats * profile * 0.17f);
        }

        // The stars come in gradually with height, so that none stand in the haze just over the
        // horizon.
        return light + stars.sample (toPixel (p)) * smoothstep (0.05f, 0.5f, height);
    };

    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [&] (Vec2 pixel) {
            const auto p = fromCentre (pixel);

            if (p.y < horizon)
                return skyAt (p);

            // The lake: long low waves, drawn out sideways and finer towards the shore.
            const float depth = p.y - horizon;
            // Grows towards the shore as perspective demands; the 0.012 limits it to 10 there. At
            // a depth of 0.5 it is about 0.23.
            const float distance = 0.12f / (depth + 0.012f);
            const float wave = fractal (Vec2 { p.x * distance * 3.0f, distance * 13.0f }, 4);
            // Both offsets only move the place up from the horizon, so skyAt gets a positive
            // height. A calm point 0.3 below the shore shows the sky 0.289 above it.
            const Vec2 mirrored { p.x + wave * 0.012f,
                                  horizon - depth * 0.95f - 0.004f - std::abs (wave) * 0.10f * smoothstep (0.0f, 0.3f, depth) };
            return skyAt (mirrored) * (0.72f - 0.4f * smoothstep (0.0f, 0.6f, depth)) + rgb (0x04101a) * 0.4f;
        },
        1);
    scene.bloom (0.2f);
    return develop (scene, 1.15f);
}

//==============================================================================
/** Ridge behind ridge in the mist before sunrise. */
static juce::Image dawnRidges()
{
    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            constexpr int ridgesShown = 9;
            static const Ramp sky {
                { 0.0f, 0x141a38 }, { 0.35f, 0x3a3258 }, { 0.62f, 0x8a5060 }, { 0.85f, 0xd08858 }, { 1.0f, 0xf0b878 }
            };
            const Vec2 sun { 0.42f, -0.16f };
            const float sunDistance = length ((p - sun) * Vec2 { 0.8f, 1.25f });
            const float streaks = fractal (Vec2 { p.x * 0.9f + 2.0f, p.y * 7.0f }, 5);
            // The place on the ramp rises downwards and towards the sun, so that the light end
            // gathers around the sun and low in the sky.
            auto light = sky (0.42f + 0.52f * p.y + 0.42f * std::exp (-sunDistance * 1.7f) + 0.07f * streaks) * 0.62f;
            // The edges of the disc fall from 0.047 to 0.052, which makes it 1 inside with a thin
            // soft rim. It uses the true distance and stays round, while the glow is stretched
            // sideways.
            light += rgb (0xffc080) * (0.5f * std::exp (-sunDistance * 7.0f))
                     + rgb (0xfff0d0) * (2.2f * smoothstep (0.052f, 0.047f, length (p - sun)));

            // Goes from the farthest ridge to the nearest. Each ridge that covers the pixel
            // replaces the light found so far, so the order decides which one is seen.
            for (int i = 0; i < ridgesShown; ++i)
            {
                const float near = (float) i / (ridgesShown - 1);
                const float size = mix (0.09f, 0.36f, near);
                const float wide = mix (2.6f, 0.75f, near);
                // The offset per ridge takes every skyline from another stretch of the noise, so
                // that they don't repeat each other.
                const Vec2 along { p.x * wide + 13.7f * (float) i, 0.5f };
                const float level = mix (-0.10f, 0.80f, std::pow (near, 1.15f));
                // y grows downwards, so what is subtracted from the level raises the skyline.
                float top = level
                            - size
                                  * (0.95f * fractal (along, 8, 0.5f)
                                     + 0.45f * ridges (along * 1.3f + Vec2 { 0.0f, 4.0f }, 5, 0.45f) - 0.2f);

                // On the nearest slopes one can tell the trees.
                if (i >= ridgesShown - 3)
                {
                    // With nine ridges the last three have near at 0.75, 0.875 and 1, which gives
                    // trees 1/26, 1/20.5 and 1/15 wide. Another number of ridges needs another
                    // mapping here.
                    const float tree = 1.0f / mix (26.0f, 15.0f, (near - 0.75f) * 4.0f);
                    const float spot = p.x / tree, column = (float) floorToInt (spot);
                    // The hash of column and ridge gives a tree the same height at every pixel it
                    // covers.
                    const float tall = toUnit (hash ((int) column, i)) * tree * 2.0f;
                    // A pointed crown that reaches zero 0.417 of a column from its middle and so
                    // leaves a gap between neighbours. The sine over y frays its sides.
                    top -= tall * std::max (0.0f, 1.0f - 2.4f * std::abs (spot - column - 0.5f))
                           * (0.8f + 0.2f * std::sin (p.y * 900.0f));
                }

                // Above this skyline the sky or a farther ridge stays as painted.
                if (p.y < top)
                    continue;

                static const Ramp slope {
                    { 0.0f, 0xc08468 }, { 0.25f, 0x825468 }, { 0.5f, 0x453a5c }, { 0.75f, 0x1c2040 }, { 1.0f, 0x080a18 }
                };
                const float wisps = fractal (Vec2 { p.x * 1.1f + 5.0f * (float) i, p.y * 6.0f }, 5);
                // The mist thickens downwards from about the ridge's level, over a longer stretch
                // on nearer ridges, so that the crests stay clear.
                const float mist = smoothstep (level - 0.03f, level + mix (0.07f, 0.26f, near), p.y + 0.10f * wisps);
                // The sun warms the slopes around its own column, less on nearer ridges and not at
                // all on the nearest.
                const float warm = std::exp (-1.8f * std::abs (p.x - sun.x)) * (1.0f - near);
                light = slope (near) * (0.42f + 0.4f * warm);
                // The mist takes the colour of a ridge 0.27 farther back, held at the ramp's start
                // for the farthest ones.
                light = mix (light, slope (std::max (near - 0.27f, 0.0f)) * (0.55f + 0.6f * warm),
                             0.9f * mist * (1.0f - 0.25f * near));
            }

            return light;
        },
        3);
    scene.bloom (0.16f);
    return develop (scene, 0.85f);
}

//==============================================================================
/** The light that a rippled surface focuses onto the ground, seen from above, repeating. */
static Canvas caustics (std::uint32_t seed)
{
    // The size must be a power of two, because the mask used for counting relies on it.
    constexpr int size = 1024, photonsAcross = 2400, waves = 22;
    struct Wave
    {
        Vec2 direction;
        float phase, slope;
    };

    Random random (seed);
    std::vector<Wave> surface;

    for (int i = 0; i < waves; ++i)
    {
        // Whole numbers of waves fit the square, so that it repeats.
        const float length = 2.0f + 9.0f * std::pow (random.next(), 1.6f), angle = random.next (0.0f, twoPi);
        const Vec2 direction { std::round (length * std::cos (angle)), std::round (length * std::sin (angle)) };
        // The slope is divided by the wave's length as a vector, so that short and long waves bend
        // the light equally far, at most about 0.0106 of the square each. The lower bound guards
        // the division.
        surface.push_back (
            { direction * twoPi, random.next (0.0f, twoPi), 0.0105f / std::sqrt (std::max (dot (direction, direction), 1.0f)) });
    }

    // Counting whole photons gives the same sum in any order.
    std::vector<std::atomic<std::uint32_t>> hits (size * size);
    // Photons of different rows can land on the same pixel, which is why the counters are atomic.
    forEachRow (photonsAcross,
                [&] (int row) {
                    for (int column = 0; column < photonsAcross; ++column)
                    {
                        const Vec2 start { ((float) column + 0.5f) / photonsAcross, ((float) row + 0.5f) / photonsAcross };
                        Vec2 bend;

                        // Sums the slopes of the waves at the start; the light is displaced along
                        // this sum and crowds together where the surface focuses it.
                        for (const auto& wave : surface)
                            bend += wave.direction * (wave.slope * 0.16f * std::cos (dot (wave.direction, start) + wave.phase));

                        // Photons that leave one side come in at the opposite one, so that the
                        // pattern continues over its edges.
                        const int x = (int) (fraction (start.x + bend.x) * size), y = (int) (fraction (start.y + bend.y) * size);
                        // A fraction that rounds to exactly 1 gives 1024, which the mask turns
                        // into 0 instead of an index out of range.
                        ++hits[(std::size_t) ((y & (size - 1)) * size + (x & (size - 1)))];
                    }
                });

    Canvas light (size, size);
    // About 5.5 photons fall on a pixel on average. Dividing by this makes 1 the mean brightness,
    // so 11 hits count as about 2.
    constexpr float average = (float) photonsAcross * photonsAcross / (size * size);
    light.change (
        [&] (Vec2 p, Vec3) {
            const float value = (float) hits[(std::size_t) ((int) p.y * size + (int) p.x)] / average;
            return Vec3 { value, value, value };
        });
    return light.blurred (1.1f);
}

/** Sunlight that plays over the sea bed. */
static juce::Image seaBed()
{
    const auto pattern = caustics (5);
    const auto dancing = [&] (Vec2 ground, float blur) {
        // The factor must equal the size of the square that caustics returns.
        const float sharp = pattern.sample (Vec2 { fraction (ground.x), fraction (ground.y) } * 1024.0f).x;
        // Blurring is done by fading to 1, the pattern's mean, so that the distance loses the net
        // but not its brightness.
        return mix (sharp, 1.0f, clamp01 (blur));
    };

    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [&] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            constexpr float horizon = -0.02f;
            static const Ramp water { { 0.0f, 0x020a18 }, { 0.35f, 0x06304a }, { 0.7f, 0x0c6478 }, { 1.0f, 0x50b8b0 } };
            const Vec2 sun { -0.35f, -1.75f };
            const auto fromSun = p - sun;
            const float nearSun = std::exp (-0.75f * length (fromSun));
            auto light = water (0.10f + 1.1f * nearSun) * 0.55f;

            if (p.y > horizon)
            {
                // The distance along the sea bed: about 15.7 at the horizon, where the 0.035
                // limits it, and about 1.03 half a unit below.
                const float far = 0.55f / (p.y - horizon + 0.035f);
                // Scaling x by the distance makes equal steps on the ground look narrower towards
                // the horizon.
                const Vec2 ground { p.x * far * 0.55f + 0.3f, far };
                const float dunes = fractal (Vec2 { ground.x * 1.3f, ground.y * 1.1f }, 4);
                // The ripples are full up to a distance of 1 and gone from 7, before they get too
                // fine for the pixels.
                const float ripple =
                    std::sin ((ground.y * 26.0f + 5.0f * noise (ground * 1.7f) + 9.0f * dunes)) * smoothstep (7.0f, 1.0f, far);
                // Dunes and ripples displace the net a little, so that it seems to lie on them. It
                // is sharp up to a distance of 1.5 and even light from 10.5.
                const float net = dancing (ground * 0.42f + Vec2 { 0.04f * dunes, 0.03f * ripple }, (far - 1.5f) / 9.0f);
                const auto sand = blend (rgb (0x14586a), rgb (0x5a9a8c), clamp01 (0.45f + 0.8f * dunes + 0.08f * ripple));
                const float lit = 0.22f + 0.5f * std::pow (net, 1.25f);
                // Reaches 0.99 at the horizon, so that the sand ends in the colour of the water
                // without a seam.
                const float haze = 1.0f - std::exp (-far * 0.30f);
                // Here the old light is still the plain water; the shafts come later and so lie
                // over sand and water alike.
                light = mix (sand * (lit * (0.35f + 0.65f * std::exp (-0.5f * std::abs (p.x + 0.3f)))), light, haze);
            }

            // Shafts of light, each with a life of its own.
            const float angle = std::atan2 (fromSun.x, fromSun.y);
            // The clamp must come before the power, as a negative base with this exponent gives no
            // number.
            const float shafts = std::pow (
                clamp01 (0.5f + 0.75f * noise (Vec2 { angle * 13.0f, 1.5f }) + 0.4f * noise (Vec2 { angle * 34.0f, 0.4f * p.y })),
                2.2f);
            light += rgb (0x58c0b8) * (0.30f * shafts * std::exp (-0.9f * (p.y + 1.0f)) * std::exp (-1.3f * std::abs (angle)));
            return light;
        },
        2);

    Random random (19);

    // The fifth power leaves few bright specks: a draw of 0.5 gives 0.03 of the full light. They
    // are added before the bloom, so they glow too.
    for (int i = 0; i < 900; ++i)
    {
        const Vec2 place { random.next (0.0f, backdropWidth), random.next (0.0f, backdropHeight) };
        scene.splat (place, rgb (0x90e0d0) * (0.25f * std::pow (random.next(), 5.0f)));
    }

    scene.bloom (0.2f);
    return develop (scene, 1.0f);
}

//==============================================================================
/** Dunes under a low moon. */
static juce::Image dunes()
{
    // The one description of the ground, used to find the sand, its slope and its shadows, so that
    // the three agree.
    const auto height = [] (Vec2 ground) {
        // The wind gives every dune a long back and a steep front, and lets it end in horns.
        const auto row = [] (Vec2 q, float wander) {
            // The whole part of the phase numbers the dune and the fraction is the place across
            // it. The noise bends the rows.
            const float phase = q.y + wander * noise (q * Vec2 { 0.55f, 0.30f }) + 0.25f * noise (q * 1.3f);
            const float along = fraction (phase);
            // 0.972 is the rise's value at 0.72, so the back ends at 1, close to the 0.987 at
            // which the front starts. The front is back at 0 where the next dune begins.
            const float shape = along < 0.72f ? smoothstep (0.0f, 0.80f, along) / 0.972f : smoothstep (1.0f, 0.70f, along);
            // Each dune has its own height. The change of number makes no step, because the shape
            // is 0 on both sides of it.
            return shape * (0.55f + 0.75f * noise (Vec2 { q.x * 0.6f, (float) floorToInt (phase) * 3.7f }));
        };
        return 1.35f * row (rotated (ground, 0.45f) * 0.17f, 0.9f) + 0.16f * row (rotated (ground, 0.2f) * 0.42f, 0.7f);
    };

    Canvas scene (backdropWidth, backdropHeight);
    const auto moon = normalised (Vec3 { -0.88f, 0.27f, 0.34f });
    scene.shade (
        [&] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            const Vec3 eye { 0.0f, 2.5f, 0.0f };
            // y turns over, as it grows downwards in the picture and upwards in space. The -0.22
            // tips the view down.
            const auto ray = normalised (Vec3 { p.x, -p.y - 0.22f, 1.75f });
            const float up = ray.y;
            const float streaks = fractal (Vec2 { p.x * 0.7f, p.y * 5.0f }, 4);
            const auto sky = blend (rgb (0x8a5a62), rgb (0x0c1230), smoothstep (-0.05f, 0.42f, up + 0.03f * streaks)) * 0.40f;
            // Keeps the last distance that was still above the sand, as the near end for the
            // refinement below.
            float distance = 0.4f, previous = 0.0f;
            bool hit = false;

            // A ray that meets no sand within 110 steps or 60 units shows the sky.
            for (int i = 0; i < 110 && distance < 60.0f; ++i)
            {
                const auto place = eye + ray * distance;

                // A rising ray above all dunes can't meet one any more. With noise within -1..1
                // they stay below 1.97, so the limit must be raised if they grow.
                if (place.y > 2.1f && ray.y > 0.0f)
                    break;

                const float gap = place.y - height ({ place.x, place.z });

                if (gap < 0.0f)
                {
                    hit = true;
                    break;
                }

                previous = distance;
                // The gap is measured straight down, not along the ray, so only part of it is
                // stepped. The minimum keeps grazing rays moving and grows with distance, where
                // detail is small.
                distance += std::max (0.03f + 0.006f * distance, 0.42f * gap);
            }

            if (! hit)
                return sky;

            // Halves the last step seven times, to 1/128 of it. distance remains the end below the
            // sand and previous the end above.
            for (int i = 0; i < 7; ++i)
            {
                const float middle = 0.5f * (previous + distance);
                const auto place = eye + ray * middle;
                (place.y < height ({ place.x, place.z }) ? distance : previous) = middle;
            }

            const auto place = eye + ray * distance;
            const Vec2 ground { place.x, place.z };
            // The slope is measured over a wider step farther away, which keeps distant sand from
            // flickering between pixels.
            const float step = 0.004f * distance + 0.004f, here = height (ground);
            const float east = (height (ground + Vec2 { step, 0.0f }) - here) / step,
                        north = (height (ground + Vec2 { 0.0f, step }) - here) / step;

            // Small ripples stand across the wind and fade with the distance.
            const float ripple = std::cos ((ground.x * 0.8f + ground.y * 1.9f + 1.2f * noise (ground * 0.9f)) * 22.0f) * 0.16f
                                 * std::exp (-distance * 0.16f);
            // The ripples only tilt the normal; the height lacks them, so they change neither
            // outlines nor shadows.
            const auto normal = normalised (Vec3 { -east - ripple * 0.4f, 1.0f, -north - ripple });
            float shadow = 1.0f;

            // Walks towards the moon in growing steps, from 0.042 to about 5.1 away, so that
            // contact shadows are fine and long ones are still found.
            for (int i = 1; i < 12; ++i)
            {
                const auto between = place + moon * (0.12f * (float) i * (float) i * 0.35f);
                // The clearance counts less farther out, which softens distant shadows. The value
                // can leave 0..1, so both uses clamp it.
                shadow = std::min (shadow, 0.5f + 7.0f * (between.y - height ({ between.x, between.z })) / (float) i);
            }

            const float lit = std::max (0.0f, dot (normal, moon)) * clamp01 (shadow);
            // Moonlight falls off with the power 1.5, while a blue light from the sky remains in
            // the shadows.
            const auto sand = rgb (0xe0a070) * (1.7f * lit * std::sqrt (lit)) + rgb (0x283458) * (0.16f + 0.12f * normal.y);
            // The glint is strongest where the normal halves the angle between the moon and the
            // eye; -ray points back to the eye.
            const float glint = std::pow (std::max (0.0f, dot (normalised (moon - ray), normal)), 40.0f) * clamp01 (shadow);
            // The haze covers about half the sand at a distance of 20 and 0.87 at 60, so that the
            // farthest dunes melt into the sky.
            return mix (sand + rgb (0xffd8b0) * (0.10f * glint), sky * 1.05f + rgb (0x3a2a40) * 0.10f,
                        1.0f - std::exp (-distance * 0.034f));
        },
        2);
    scene.bloom (0.14f);
    return develop (scene, 1.05f);
}

//==============================================================================
/** The bands of a cut agate around its hollow of crystals. */
static juce::Image agate()
{
    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            const Vec2 warp { fractal (p * 1.1f, 4), fractal (p * 1.1f + Vec2 { 5.0f, 9.0f }, 4) };
            // The bands follow the warped place, but the crystals below use p, so that their
            // facets stay straight.
            const auto q = p + warp * 0.42f;

            // Distance from two hollows that grew together.
            const float one = length ((q - Vec2 { 0.36f, 0.10f }) * Vec2 { 0.72f, 1.15f });
            // The added 0.16 makes this hollow smaller: alone it reaches the crystals' limit of
            // 0.36 at 0.20.
            const float two = length ((q - Vec2 { -0.78f, -0.22f }) * Vec2 { 0.9f, 1.25f }) + 0.16f;
            const float k = 0.32f, h = clamp01 (0.5f + 0.5f * (two - one) / k);
            // A minimum with a rounded join. If both distances are 0.44, h is 0.5 and 0.08 comes
            // off, which gives 0.36; if they differ by 0.32 or more, the smaller one stays as it
            // is.
            const float depth = mix (two, one, h) - k * h * (1.0f - h) + 0.02f * fractal (q * 7.0f, 3);

            if (const float crystals = 0.36f; depth < crystals)
            {
                // Quartz points, each facet with its own tilt to the light.
                const auto cell = cells (p * 15.0f);
                // The place is scaled by 15 like the one given to cells, as the centre is in those
                // units.
                const float facet = std::atan2 (p.y * 15.0f - cell.centre.y, p.x * 15.0f - cell.centre.x);
                // Cuts the turn into sixths, shifted by an amount of the cell's own, and hashes
                // each with the cell's id. Negative numbers wrap around, which does no harm to a
                // hash.
                const float side = toUnit (hash (cell.id + (std::uint32_t) floorToInt (facet / twoPi * 6.0f + toUnit (cell.id))));
                const float inward = smoothstep (crystals, 0.05f, depth);
                const auto quartz = blend (rgb (0x3a6a90), rgb (0x120c34), inward);
                // The high power lets only facets close to 1 flash: 0.9 is already down to 0.10.
                // The last term draws a pale line where crystals meet bands.
                return quartz * (0.12f + 0.75f * side * side * (1.0f - 0.6f * inward))
                       + rgb (0xc8e8ff) * (0.10f * bell (cell.border, 0.02f) + 0.9f * std::pow (side, 22.0f))
                       + rgb (0xf0e0c8) * (0.35f * bell (depth - crystals, 0.006f));
            }

            // Bands of uneven width: a slow clock that sometimes hurries.
            const float clock = depth * 21.0f + 2.6f * std::sin (depth * 9.0f) + 1.3f * std::sin (depth * 23.0f + 1.0f);
            // The two sines can outweigh the steady part and turn the clock back, so the same band
            // can appear more than once.
            const int band = floorToInt (clock);
            // The colour depends on the band's number alone, so a band that returns has the same
            // colour.
            const auto shadeOf = [] (int index) {
                // clang-format off
                static const Ramp stone { { 0.0f, 0x071c2c }, { 0.25f, 0x0c4858 }, { 0.45f, 0x2a8088 }, { 0.62f, 0x14284c },
                                          { 0.8f, 0x5a3a5c }, { 0.92f, 0xb87858 }, { 1.0f, 0xe8d0b0 } };
                // clang-format on
                const float pick = toUnit (hash ((std::uint32_t) index + 40));
                return stone (pick);
            };
            // The last 28 percent of a band pass into the next one's colour, so that there is no
            // jump when the number changes.
            const auto colour = mix (shadeOf (band), shadeOf (band + 1), smoothstep (0.72f, 1.0f, clock - (float) band));
            // About 2.7 fine lines to a band, as 17 / (2 pi) is 2.7; the noise makes them waver.
            const float fine = 0.86f + 0.14f * std::sin (clock * 17.0f + 2.0f * noise (q * 5.0f));
            const float cloud = 0.75f + 0.5f * fractal (q * 2.6f, 4);
            const float fade = mix (0.85f, 0.30f, smoothstep (0.3f, 1.6f, depth));
            return colour * (fine * cloud * fade * 0.85f);
        },
        3);
    scene.bloom (0.16f);
    return develop (scene, 1.0f);
}

//==============================================================================
/** The moon's path over open water. */
static juce::Image moonlitSea()
{
    constexpr float horizon = -0.08f;
    const Vec2 moon { -0.30f, -0.52f };

    // The water asks for the sky without the moon's disc, because its glints are painted
    // separately.
    const auto skyAt = [=] (Vec2 p, bool withMoon) {
        const float height = horizon - p.y, fromMoon = length (p - moon);
        auto light = mix (rgb (0x23455c), rgb (0x070d22), smoothstep (0.0f, 0.9f, height)) * 0.62f;
        // Dividing by the height crowds the clouds together towards the horizon; the 0.35 keeps
        // the divisor well above zero there.
        const Vec2 drift { p.x * 0.8f / (height + 0.35f), 1.2f / (height + 0.35f) };
        const float cloud = smoothstep (-0.05f, 0.5f, fractal (drift * Vec2 { 1.0f, 1.6f } + Vec2 { 1.7f, 0.0f }, 6, 0.55f));
        const float silver = std::exp (-2.6f * fromMoon);
        // Thin cloud near the moon shines more than thick cloud, and even the thickest lets 15
        // percent of the sky through.
        light = mix (light, rgb (0x18283c) * 0.5f + rgb (0xa8c8d8) * (0.62f * silver * (1.0f - 0.55f * cloud)), 0.85f * cloud);
        light += rgb (0x98b8d0) * (0.22f * std::exp (-4.0f * fromMoon));
        return withMoon ? light + rgb (0xfff6e4) * (3.2f * smoothstep (0.060f, 0.055f, fromMoon) * (1.0f - 0.8f * cloud)) : light;
    };

    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [&] (Vec2 pixel) {
            const auto p = fromCentre (pixel);

            if (p.y < horizon)
                return skyAt (p, true);

            // Waves shrink towards the horizon until one sees only their average.
            const float down = p.y - horizon, far = 1.0f / (down + 0.012f);
            // far is about 83 at the horizon and 2.4 at 0.4 below it; scaling x by it gives the
            // waves their perspective.
            const Vec2 ground { p.x * far, far * 2.2f };
            // 0 from about 0.39 below the horizon downwards, and 1 within about 0.03 of it, where
            // the waves would be finer than the pixels.
            const float calm = smoothstep (2.5f, 26.0f, far);
            const float swell = noise (ground * Vec2 { 0.35f, 0.5f });
            const float chop = fractal (ground * Vec2 { 3.2f, 6.5f } + Vec2 { swell, 0.0f }, 5, 0.6f) + 0.30f * swell;
            const float tilt = fractal (ground * Vec2 { 4.0f, 5.0f } + Vec2 { 9.0f, swell }, 4, 0.6f);
            const float facing = mix (clamp01 (0.5f + 1.2f * chop), 0.42f, calm);
            // The steepness of a wave picks the height of the sky that it mirrors, from 0.05 to
            // 0.95 above the horizon, so skyAt never gets a place below it.
            const auto sky = skyAt ({ p.x + 0.2f * tilt, horizon - 0.05f - 0.9f * facing }, false);
            auto light = rgb (0x04141e) * 0.5f + sky * (0.10f + 0.75f * facing * facing * std::exp (-0.5f * down));

            // Glints: those waves that happen to show the moon.
            const float path = bell (p.x - moon.x - 0.16f * tilt, 0.09f + 0.42f * down);
            // The sixth power makes sparse sparks: level water gives 0.01, a chop of 0.48 the full
            // 3. Far out, a steady 0.42 takes their place.
            const float glint = mix (std::pow (clamp01 (0.40f + 1.25f * chop), 6.0f) * 3.0f, 0.42f, calm);
            // The path widens from 0.09 at the horizon to 0.30 half a unit below, and the waves'
            // tilt breaks its edges.
            light += rgb (0xd8e8f0) * (path * glint);
            // Comes last so that it also covers the glints: 70 percent sky at the horizon hides
            // the seam, and at 0.05 below it is under 10 percent.
            return mix (light, skyAt ({ p.x, horizon - 0.01f }, false), std::exp (-down * 40.0f) * 0.7f);
        },
        2);
    scene.bloom (0.18f);
    return develop (scene, 1.0f);
}

// Pairs each file name with the function that paints it, without painting yet. The index decides
// the name, so changing the order puts pictures under other names.
Pictures inspireBackdrops()
{
    const auto& set = backdropSets[1];
    // clang-format off
    return {
        { set.fileName (0), aurora }, { set.fileName (1), dawnRidges }, { set.fileName (2), seaBed },
        { set.fileName (3), dunes },  { set.fileName (4), agate },      { set.fileName (5), moonlitSea },
    };
    // clang-format on
}

} // namespace halcyne::paint
