// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/Backdrop.h"
#include "tools/paint/Sky.h"

namespace halcyne::paint
{

/** A star has blown a cavity into a cloud. Its rim glows, and ragged dust stands in the wind. */
static juce::Image starNursery()
{
    Canvas sky (backdropWidth, backdropHeight);
    // The lambda ignores the old colour and so overwrites the canvas; the stars have to be added
    // after it.
    sky.change ([] (Vec2 p, Vec3) { return rgb (0x16283c) * (0.5f + 0.5f * fractal (p / 700.0f, 3)); });
    addStars (sky, { .seed = 11, .count = 12000, .brightest = 20.0f });

    const Vec3 star { 0.15f, -0.12f, 0.7f };
    Nebula nebula;
    nebula.star = star;
    nebula.starlight = Vec3 { 0.75f, 0.9f, 1.0f } * 0.35f;
    nebula.opacity = 3.4f;
    nebula.density = [star] (Vec3 p) {
        // Things are drawn out away from the viewer, or their details would blur each other.
        const Vec3 r { p.x, p.y, p.z * 0.35f };
        const Vec3 warp { noise (r * 1.3f), noise (r * 1.3f + Vec3 { 5.2f, 1.3f, 8.1f }),
                          noise (r * 1.3f + Vec3 { 2.8f, 7.7f, 3.1f }) };
        const auto q = r + warp * 0.35f;
        const auto offset = p + warp * 0.25f - star;
        const float cavity = length (Vec3 { offset.x * 0.62f, offset.y * 1.2f, offset.z });
        const float cloud = 0.75f * ridges (q * 1.7f, 6, 0.72f) + 0.5f * fractal (q * 1.3f, 5, 0.6f);
        // The distance to the star sets how dense the cloud must be to show. Where cavity is at
        // most 0.15, only cloud above 0.63 is left; from 0.95 on, cloud above 0.18 is enough. The
        // maximum keeps the density from going below zero.
        return 7.0f * std::max (0.0f, cloud - 0.36f + 0.45f * (smoothstep (0.15f, 0.95f, cavity) - 0.6f));
    };
    nebula.glow = [star] (Vec3 p, float reached) {
        // clang-format off
        static const Ramp gas { { 0.0f, 0x0c1a2c }, { 0.12f, 0x3a1a2c }, { 0.35f, 0xb04a38 },
                                { 0.6f, 0xe0a868 }, { 0.8f, 0x60b8b0 },  { 1.0f, 0x4080d0 } };
        // clang-format on
        const float distance = length (p - star);
        // Hue and brightness both fall with distance. With reached at 1, the brightness is about
        // 4.5 at the star and 1.36 one unit away, while the place on the ramp slides from 1.2 to
        // 0.78. The 0.35 keeps the division finite at the star.
        return gas (reached * (1.2f - 0.42f * distance)) * (0.25f + 1.5f * reached / (0.35f + distance * distance));
    };

    auto scene = renderNebula (nebula, sky);
    // The star goes on after the cloud and before the bloom, so that it spreads light too. Its
    // pixel position is written out by hand and has to move along with star.
    addBrightStar (scene, { 1106.0f, 476.0f }, 5.0f, { 1.0f, 1.2f, 1.5f });
    scene.bloom (0.18f);
    return develop (scene, 0.9f);
}

/** Young blue stars that shine on a passing cloud and comb it into silk. */
static juce::Image reflectingCloud()
{
    Canvas sky (backdropWidth, backdropHeight);
    sky.change ([] (Vec2 p, Vec3) { return rgb (0x101a3a) * (0.5f + 0.5f * fractal (p / 600.0f, 3)); });
    addStars (sky, { .seed = 23, .count = 14000, .brightest = 20.0f });

    Nebula nebula;
    nebula.star = { -0.35f, 0.05f, 0.55f };
    nebula.starlight = Vec3 { 0.35f, 0.6f, 1.0f } * 0.9f;
    nebula.dust = { 0.7f, 0.8f, 1.0f };
    nebula.opacity = 2.2f;
    nebula.density = [] (Vec3 p) {
        // Fibres lie along the way that the cloud drifts.
        const auto along = rotated (Vec2 { p.x, p.y }, -0.5f);
        // The noise runs slowly along the drift and fast across it, so its shapes come out about
        // 2.7 times as long as they are wide (1.5 / 0.55).
        const Vec3 r { along.x * 0.55f, along.y * 1.5f, p.z * 0.3f };
        const Vec3 warp { noise (r * 1.1f), noise (r * 1.1f + Vec3 { 4.2f, 9.3f, 1.1f }), 0.0f };
        const auto q = r + warp * 0.5f;
        const float silk = 0.8f * ridges (q * 1.8f, 6, 0.7f) + 0.5f * fractal (q * 0.9f + Vec3 { 3.0f, 0.0f, 0.0f }, 4);
        return 5.0f * std::max (0.0f, silk - 0.4f);
    };
    nebula.glow = [] (Vec3 p, float reached) {
        const auto tint = blend (rgb (0x1c2c80), rgb (0x8a4ab0), clamp01 (0.4f + 0.5f * p.x - 0.3f * p.y));
        return tint * (0.10f + 0.4f * reached);
    };

    auto scene = renderNebula (nebula, sky);
    // The first star stands for nebula.star and has to move with it. The other three are painted
    // over the finished cloud and play no part in how it is lit.
    addBrightStar (scene, { 835.0f, 567.0f }, 6.5f, { 0.7f, 0.9f, 1.4f });
    addBrightStar (scene, { 1205.0f, 402.0f }, 4.5f, { 0.7f, 0.9f, 1.4f });
    addBrightStar (scene, { 1010.0f, 700.0f }, 3.2f, { 0.8f, 0.9f, 1.3f });
    addBrightStar (scene, { 1402.0f, 640.0f }, 3.6f, { 0.7f, 0.85f, 1.4f });
    scene.bloom (0.2f);
    return develop (scene, 0.9f);
}

/** What a star threw off long ago: thin shells of gas, seen edge on where they glow. */
static juce::Image veil()
{
    Canvas sky (backdropWidth, backdropHeight);
    sky.change ([] (Vec2 p, Vec3) { return rgb (0x14101c) * (0.6f + 0.6f * fractal (p / 800.0f, 3)); });
    addStars (sky, { .seed = 37, .count = 22000, .brightest = 10.0f });

    // The gas gets a canvas of its own because shade works out each pixel afresh, without the old
    // colour, and would wipe out the stars.
    Canvas gas (backdropWidth, backdropHeight);
    gas.shade (
        [] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            Vec3 light;

            // Each sheet is bright where it turns along the line of sight.
            for (int sheet = 0; sheet < 3; ++sheet)
            {
                const float s = (float) sheet;
                const Vec3 r { p.x * 0.8f + 0.25f * p.y, p.y * 0.8f, 3.1f * s };
                const Vec2 warp { fractal (r, 4), fractal (r + Vec3 { 7.1f, 2.2f, 0.0f }, 4) };
                const Vec3 q { r.x + 0.9f * warp.x, r.y + 0.9f * warp.y, r.z };
                const float height = fractal (q * 1.3f, 6, 0.56f);
                // The fold peaks where height crosses zero, and the high power narrows it to a
                // thread: a height of 0.05 already leaves about a tenth. The minimum stops the
                // base at zero, as an even power would otherwise make far heights bright again.
                const float fold = std::pow (1.0f - std::min (std::abs (height) * 2.2f, 1.0f), 20.0f);
                const float body = 0.06f * smoothstep (-0.2f, 0.5f, height);
                const float where =
                    smoothstep (1.25f, 0.1f, std::abs (p.y + 0.35f * p.x + 0.25f * std::sin (2.0f * p.x + s)) * 1.3f);
                const auto tint = sheet % 2 == 0 ? blend (rgb (0xd84838), rgb (0xf09a60), clamp01 (0.5f + 2.0f * warp.x))
                                                 : blend (rgb (0x2c8cb8), rgb (0x78e0d0), clamp01 (0.5f + 2.0f * warp.y));
                light += tint * ((fold * 0.9f + body) * where * (0.55f + 0.45f * noise (q * 6.0f)));
            }

            return light;
        },
        1);

    sky.change ([&] (Vec2 p, Vec3 stars) { return stars + gas.at ((int) p.x, (int) p.y); });
    sky.bloom (0.25f, 1.1f);
    return develop (sky, 0.85f);
}

/** A great spiral, seen aslant. */
static juce::Image galaxy()
{
    Canvas sky (backdropWidth, backdropHeight);
    sky.shade (
        [] (Vec2 pixel) {
            const auto screen = rotated (fromCentre (pixel) + Vec2 { 0.026f, -0.019f }, 0.32f);
            constexpr float tilt = 0.42f; // how high the disc looks for its width
            constexpr int layers = 5;
            Vec3 light = rgb (0x080a14);
            float clear = 1.0f;

            // Five slices, shifted by -0.008 to 0.008 on the screen, give the disc its thickness.
            // They are walked from front to back, since the light of each is dimmed by the dust of
            // those before it.
            for (int layer = 0; layer < layers; ++layer)
            {
                const float height = ((float) layer / (layers - 1) - 0.5f) * 0.016f;
                // Dividing by tilt lays the slanted disc flat again: 0.42 units up the screen are
                // one unit on the disc.
                const Vec2 disc { screen.x, (screen.y + height) / tilt };
                const float radius = length (disc), angle = std::atan2 (disc.y, disc.x);
                const float edge = smoothstep (1.75f, 0.5f, radius);
                constexpr float thinness = 0.36f; // of one layer

                // Along an arm the angle grows with the logarithm of the distance.
                const float turn = angle - 2.5f * std::log (radius + 0.06f);
                const float wander = 0.9f * fractal (disc * 2.2f, 4);
                // The factor two makes two arms. Being whole, it also hides the jump of atan2,
                // where the angle leaps by a full turn.
                const float arm = 0.5f + 0.5f * std::cos (2.0f * turn + wander);
                const float arms = std::pow (arm, 4.0f) * smoothstep (0.1f, 0.4f, radius);
                // Turning by the same logarithm as the arms makes the clumps follow their winding.
                // The 0.06 keeps the logarithm finite at the centre.
                const auto stretched = rotated (disc, -2.5f * std::log (radius + 0.06f));
                const float clumps = ridges (stretched * 5.0f, 5, 0.65f);
                const float lane = std::pow (0.5f + 0.5f * std::cos (2.0f * (turn + 0.42f) + 1.4f * wander), 5.0f)
                                   * smoothstep (0.12f, 0.3f, radius);

                const float core = std::exp (-radius * 5.5f);
                const auto stars = blend (rgb (0xffc890), rgb (0x88a8f0), smoothstep (0.1f, 0.7f, radius));
                // The clamp has to come before the power, because a negative base with exponent
                // 3.5 gives no number.
                const float nursery = std::pow (clamp01 (noise (disc * 26.0f) * 1.5f), 3.5f) * arms * clumps;
                light += (stars * ((0.10f + 0.95f * arms * (0.12f + 2.1f * clumps * clumps)) * edge * std::exp (-radius * 1.3f))
                          + rgb (0xffd8a8) * (1.5f * core) + rgb (0xff6a88) * (1.3f * nursery * edge))
                         * (thinness * clear);
                // Dust dims what follows, after this slice has given its own light. With lane,
                // clumps and edge all at 1, a slice lets through exp (-0.936), about 39 percent.
                clear *= std::exp (-(2.4f * lane * clumps + 0.2f * clumps) * edge * thinness);
            }

            const float halo = length (Vec2 { screen.x, screen.y * 1.6f });
            return light + rgb (0xffd0a0) * (0.35f * std::exp (-halo * 9.0f) + 0.025f * std::exp (-halo * 2.5f));
        },
        1);
    addStars (sky, { .seed = 41, .count = 7000, .brightest = 14.0f });
    sky.bloom (0.2f);
    return develop (sky, 1.25f);
}

/** A giant with rings in the light of a far sun. */
static juce::Image ringedGiant()
{
    Canvas sky (backdropWidth, backdropHeight);
    sky.change (
        [] (Vec2 p, Vec3) {
            const auto q = rotated (p / 540.0f, 0.5f);
            const float band = bell (q.y - 1.35f + 0.2f * fractal (q, 3), 0.55f);
            return rgb (0x0c1222) * 0.5f
                   + blend (rgb (0x24304c), rgb (0x5a3a4a), clamp01 (0.5f + fractal (q * 1.5f, 4)))
                         * (0.35f * band * (0.6f + fractal (q * 3.0f, 5)));
        });
    addStars (sky, { .seed = 53, .count = 12000, .brightest = 8.0f });

    const Vec3 centre { 0.62f, 0.1f, 0.0f };
    const float radius = 0.66f;
    const auto sun = normalised (Vec3 { -0.72f, -0.34f, -0.35f });
    const auto pole = normalised (Vec3 { 0.30f, -0.93f, -0.24f });
    // This copy holds the sky as it was, because shade writes over sky while the lambda still has
    // to read the background.
    const auto stars = sky;

    // Takes a distance in the picture's units and counts in planet radii from there. Nothing lies
    // outside 1.22 to 2.36 radii, and two gaps are cut at 1.98 and 2.24. The shadow on the planet
    // and the rings themselves both read it, so they match.
    const auto ringOpacity = [=] (float distance) {
        const float r = distance / radius;

        if (r < 1.22f || r > 2.36f)
            return 0.0f;

        const float fine = 0.72f + 0.5f * noise (Vec2 { r * 42.0f, 0.5f }) + 0.3f * noise (Vec2 { r * 140.0f, 3.5f });
        const float gap = 1.0f - 0.94f * bell (r - 1.98f, 0.028f) - 0.7f * bell (r - 2.24f, 0.008f);
        const float inner = smoothstep (1.22f, 1.55f, r);
        return clamp01 (fine * gap * (0.25f + 0.75f * inner) * smoothstep (2.36f, 2.33f, r));
    };

    sky.shade (
        [=, &stars] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            // All lines of sight run parallel to z, without perspective. Smaller z is nearer to
            // the viewer.
            const Vec3 ray { p.x, p.y, 0.0f };
            const auto offset = ray - centre;
            const float flat = length (Vec2 { offset.x, offset.y });
            auto light = stars.sample (pixel);
            float planetDepth = 1.0e9f;

            if (flat < radius)
            {
                // The negative root picks the half of the ball that faces the viewer.
                planetDepth = -std::sqrt (radius * radius - flat * flat);
                const Vec3 surface = Vec3 { offset.x, offset.y, planetDepth } / radius;
                const float latitude = dot (surface, pole);
                const auto side = surface - pole * latitude;
                const Vec3 flow { side.x * 1.4f, side.y * 1.4f + side.z, latitude * 7.0f };
                const float swirl = fractal (flow * 1.1f, 5, 0.55f);
                const float band = latitude * 5.5f + 0.32f * swirl + 0.9f * noise (Vec2 { latitude * 6.0f, 2.0f });
                static const Ramp belts {
                    { 0.0f, 0x2c4250 }, { 0.25f, 0x58787c }, { 0.5f, 0xb8a888 }, { 0.75f, 0xd8c4a0 }, { 1.0f, 0x8a6a58 }
                };
                const auto colour = belts (0.5f + 0.5f * std::sin (band * 2.1f)) * (0.85f + 0.4f * swirl);

                // Rings between the sun and this spot darken it.
                const float towardsRing = -dot (surface, pole) / dot (sun, pole);
                // This is where the way to the sun meets the plane of the rings, in planet radii,
                // hence the factor radius below. If towardsRing is negative, the plane lies away
                // from the sun and casts no shadow. The divisor above is about 0.21; a sun in the
                // plane of the rings would make it zero.
                const auto crossing = surface + sun * towardsRing;
                const float shade = towardsRing > 0.0f ? 1.0f - 0.85f * ringOpacity (length (crossing) * radius) : 1.0f;

                const float facing = dot (surface, sun);
                const float day = smoothstep (-0.12f, 0.9f, facing);
                const float rim = std::pow (1.0f - std::abs (surface.z), 3.5f);
                const float edge = smoothstep (0.0f, 0.006f, radius - flat);
                const auto body =
                    colour * (0.62f * day * shade) + rgb (0x78b0d0) * (rim * smoothstep (-0.25f, 0.6f, facing) * 0.7f);
                light = mix (light, body + rgb (0x0a1420) * 0.25f, edge);
            }
            else
                light += rgb (0x5898c8)
                         * (0.25f * std::exp (-(flat - radius) * 60.0f) * smoothstep (-0.2f, 0.8f, dot (offset / flat, sun)));

            // The plane of the rings.
            const float ringDepth = -(offset.x * pole.x + offset.y * pole.y) / pole.z;
            // The depth is solved from the rule that a point on the rings is at right angles to
            // pole, which needs pole.z not to be zero.
            const Vec3 onRing { offset.x, offset.y, ringDepth };
            const float distance = length (onRing);

            if (const float opacity = ringOpacity (distance); opacity > 0.0f && ringDepth < planetDepth)
            {
                // A ring point is in shadow if it lies on the far side from the sun, with behind
                // below zero, and is nearer than the planet's radius to the line through the
                // centre. The edge is softened by 1.5 percent each way.
                const float behind = dot (onRing, sun);
                const float fromAxis = length (onRing - sun * behind);
                const float shadow = behind < 0.0f ? smoothstep (radius * 0.985f, radius * 1.015f, fromAxis) : 1.0f;
                const auto ice = blend (rgb (0x9a8470), rgb (0xe8dcc8), 0.5f + 0.5f * noise (Vec2 { distance * 30.0f, 8.0f }));
                light = mix (light, ice * (0.02f + 0.5f * shadow), opacity * 0.92f);
            }

            return light;
        },
        3);
    sky.bloom (0.14f);
    return develop (sky, 1.1f);
}

/** Light goes astray around a black hole: the disc behind it is seen above and below it. */
static juce::Image blackHole()
{
    // Bent rays read sky at places far from their own pixel, so it must stay untouched while scene
    // is written.
    Canvas sky (backdropWidth, backdropHeight), scene (backdropWidth, backdropHeight);
    sky.change ([] (Vec2 p, Vec3) {
        return blend (rgb (0x060a18), rgb (0x241a38), clamp01 (0.5f + 1.2f * fractal (p / 620.0f, 5))) * 0.7f;
    });
    addStars (sky, { .seed = 67, .count = 9000, .brightest = 8.0f });

    scene.shade (
        [&sky] (Vec2 pixel) {
            const auto screen = rotated (fromCentre (pixel) + Vec2 { 0.0f, 0.037f }, -0.16f);
            constexpr float innerEdge = 2.7f, outerEdge = 11.0f;
            Vec3 place { 0.0f, -1.9f, -21.0f };
            const auto forward = normalised (-place);
            const auto right = normalised (cross (Vec3 { 0.0f, 1.0f, 0.0f }, forward));
            const auto down = cross (forward, right);
            auto velocity = normalised (forward * 2.35f + right * screen.x + down * screen.y);
            const auto spin = cross (place, velocity);
            // The pull points at the centre, so in theory this squared angular momentum stays the
            // same along the ray, and it is worked out once.
            const float momentum = dot (spin, spin);
            Vec3 light;
            float clear = 1.0f;

            for (int step = 0; step < 260; ++step)
            {
                const float squared = dot (place, place), radius = std::sqrt (squared);

                // The ray has fallen in. No sky is added, but the light gathered from the disc in
                // front stays.
                if (radius < 1.0f)
                    return light;

                if (radius > 24.0f && dot (place, velocity) > 0.0f)
                    break;

                const float stride = std::clamp (0.1f * radius, 0.03f, 0.9f);
                // The well-known equation for light around a Schwarzschild hole whose horizon has
                // radius 1: a pull that falls with the fourth power of the radius. The fifth power
                // here also takes out the length of place. The velocity is changed first and then
                // used for the step.
                velocity += place * (-1.5f * momentum * stride / (squared * squared * radius));
                const auto next = place + velocity * stride;

                // A change of sign means that the step crossed the plane of the disc, and it
                // ensures that the division below is not by zero. One ray may cross several times,
                // which shows the far side again.
                if ((place.y > 0.0f) != (next.y > 0.0f))
                {
                    const auto hit = mix (place, next, place.y / (place.y - next.y));
                    const float distance = length (hit);

                    if (distance > innerEdge && distance < outerEdge)
                    {
                        // Matter turns faster further in, which draws its clouds out into streaks.
                        const float orbit = std::atan2 (hit.z, hit.x) + 9.0f / std::sqrt (distance);
                        // The angle is turned into a point on a circle, so the streaks join up
                        // where atan2 jumps.
                        const Vec3 flow { std::cos (orbit) * 1.6f, std::sin (orbit) * 1.6f, distance * 1.9f };
                        const float streaks =
                            0.45f + 0.9f * fractal (flow, 5, 0.6f) + 0.35f * noise (Vec2 { distance * 7.0f, 1.0f });
                        const float body =
                            smoothstep (innerEdge, innerEdge + 0.8f, distance) * smoothstep (outerEdge, 5.0f, distance);
                        const float density = clamp01 (streaks * 1.3f) * body;

                        // What comes towards us is brighter and bluer.
                        const auto tangent = normalised (Vec3 { -hit.z, 0.0f, hit.x });
                        // The distance exceeds 2.7 here, so the root is of a positive number and
                        // speed stays under 0.48. The divisor of shift therefore stays above 0.47,
                        // and near the inner edge shift runs from about 0.66 to 2.1.
                        const float speed = 0.62f / std::sqrt (distance - 1.0f);
                        const float shift = 1.0f / (1.0f + 1.1f * speed * dot (tangent, normalised (velocity)));
                        const float heat = std::pow (innerEdge / distance, 0.9f) * shift;
                        static const Ramp glow {
                            { 0.0f, 0x2a0a10 }, { 0.3f, 0xa83c18 }, { 0.55f, 0xf09840 }, { 0.8f, 0xffe0b0 }, { 1.0f, 0xd8e8ff }
                        };
                        light += glow (heat * 0.72f) * (density * clear * 2.6f * heat * heat * shift);
                        clear *= 1.0f - 0.75f * density;
                    }
                }

                place = next;
            }

            const auto direction = normalised (velocity);
            // The ray's final direction, not its pixel, picks the place in the sky. The lower
            // limit of 0.35 keeps rays that leave sideways or backwards from dividing by zero or
            // less.
            const Vec2 seen { dot (direction, right), dot (direction, down) };
            return light + sky.sample (toPixel (seen * (1.67f / std::max (dot (direction, forward), 0.35f)))) * clear;
        },
        2);
    scene.bloom (0.22f, 1.1f);
    return develop (scene, 1.0f);
}

Pictures spaceBackdrops()
{
    // The list holds the functions and does not call them. Each one is tied to a file name by its
    // number, so swapping two functions swaps the pictures under those names.
    const auto& set = backdropSets[2];
    // clang-format off
    return {
        { set.fileName (0), starNursery }, { set.fileName (1), galaxy }, { set.fileName (2), reflectingCloud },
        { set.fileName (3), ringedGiant }, { set.fileName (4), veil },   { set.fileName (5), blackHole },
    };
    // clang-format on
}

} // namespace halcyne::paint
