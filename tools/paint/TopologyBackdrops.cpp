// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/Backdrop.h"
#include "tools/paint/Film.h"
#include "tools/paint/Solid.h"

#include <complex>

namespace halcyne::paint
{

static constexpr float half = backdropCentre.y; // pixels in a unit

/** A dark room that is a little lighter around the place. */
static Vec3 room (Vec2 p, Vec2 lamp, Vec3 tint)
{
    // At the lamp this gives 0.65 of the tint, one unit above it about 0.32, and far away it
    // settles at 0.10. The factor 0.7 makes the pool of light wider than it is high.
    return tint * (0.10f + 0.55f * std::exp (-0.9f * length ((p - lamp) * Vec2 { 0.7f, 1.0f })));
}

//==============================================================================
/** A land of isolines. */
static juce::Image contours()
{
    Canvas scene (backdropWidth, backdropHeight);
    const auto height = [] (Vec2 p) {
        const Vec2 warp { fractal (p * 0.6f, 3), fractal (p * 0.6f + Vec2 { 8.0f, 3.0f }, 3) };
        return 1.25f * fractal (p * 0.62f + warp * 0.35f + Vec2 { 2.0f, 7.0f }, 5, 0.36f);
    };

    scene.shade (
        [&] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            constexpr float step = 0.004f;
            const float here = height (p);
            const Vec2 slope { (height (p + Vec2 { step, 0.0f }) - here) / step,
                               (height (p + Vec2 { 0.0f, step }) - here) / step };
            const auto normal = normalised (Vec3 { -slope.x * 0.8f, -slope.y * 0.8f, 1.0f });
            const float lit = std::max (0.0f, dot (normal, normalised (Vec3 { -0.7f, -0.6f, 0.45f })));

            static const Ramp land {
                { 0.0f, 0x0c2038 }, { 0.35f, 0x14405a }, { 0.6f, 0x1c7070 }, { 0.8f, 0x8a8a60 }, { 1.0f, 0xf0b070 }
            };
            const float level = clamp01 (0.42f + 0.85f * here);
            auto light = land (level) * (0.10f + 0.75f * lit);

            // Lines of equal height keep their width on every slope.
            const float lines = here * 40.0f, steepness = std::max (length (slope) * 40.0f / half, 1.0e-4f);
            // The nearest whole value of lines is the nearest isoline. Dividing by steepness, in
            // lines per pixel, turns that gap into pixels: lines at 12.1 with a steepness of 0.05
            // is 0.1 / 0.05, so 2 pixels away. The least steepness above keeps flat ground from
            // dividing by zero.
            const float away = std::abs (fraction (lines + 0.5f) - 0.5f) / steepness;
            const bool isMain = (floorToInt (lines + 0.5f) % 5) == 0;
            // Lines fade once they crowd: they are fully drawn while four or more pixels apart and
            // gone when about 1.1 pixels apart.
            light += land (level * 0.8f + 0.25f)
                     * (bell (away, isMain ? 1.0f : 0.62f) * (isMain ? 0.85f : 0.34f) * smoothstep (0.9f, 0.25f, steepness));
            return light;
        },
        2);
    scene.bloom (0.16f);
    return develop (scene, 1.75f);
}

//==============================================================================
/** A knot in polished metal. */
static juce::Image knot()
{
    // The two and a half turns make this a single knot. After one round the pair of tubes has
    // turned by five half turns, which swaps them, so each runs into the other. A whole number
    // would give separate rings.
    constexpr float windings = 2.5f;
    const auto body = [] (Vec3 p) {
        const float angle = std::atan2 (p.z, p.x);
        auto q = rotated ({ length (Vec2 { p.x, p.z }) - 1.0f, p.y }, angle * windings);
        // The absolute value stands for two tubes at once, 0.36 to either side. It also hides the
        // jump of atan2: there q changes to -q, which leaves the result the same.
        q.x = std::abs (q.x) - 0.36f;
        // Twisting makes the plain distance too long in places. Halving it keeps march from
        // stepping through a tube, at the price of more steps.
        return (length (q) - 0.185f) * 0.5f;
    };

    const Camera camera ({ 0.5f, 4.1f, -1.2f }, { 0.12f, 0.0f, -0.42f }, 3.5f, 0.5f);
    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [&] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            const auto ray = camera.ray (p);
            const float distance = march (body, camera.eye, ray, 2.6f, 6.0f, 260);

            if (distance < 0.0f)
                return room (p, { -0.5f, -0.4f }, rgb (0x1c3050)) * 0.55f;

            const auto place = camera.eye + ray * distance;
            const auto normal = normalOf (body, place);
            const auto mirrored = ray - normal * (2.0f * dot (ray, normal));
            // The body gives halved distances, so doubling them gives openness the real scale.
            const float open = openness ([&] (Vec3 q) { return body (q) * 2.0f; }, place, normal, 0.35f);
            const float rim = std::pow (1.0f + dot (ray, normal), 3.0f);
            const auto metal = blend (rgb (0x2c98a0), rgb (0x9858b8), clamp01 (0.5f + 0.45f * place.x + 0.3f * place.z));
            const float facing = std::max (0.0f, dot (normal, normalised (Vec3 { -0.45f, 0.85f, -0.3f })));
            return (metal * studio (mirrored) * 1.2f + studio (mirrored) * (0.12f + 0.6f * rim)
                    + metal * (0.10f + 0.42f * facing))
                   * (0.2f + 0.8f * open);
        },
        3);
    scene.bloom (0.2f);
    return develop (scene, 0.85f);
}

//==============================================================================
/** A ball cut from the surface that divides space into two equal mazes. */
static juce::Image labyrinth()
{
    constexpr float density = 4.3f, ball = 1.62f;
    // A gyroid: zero on the dividing surface, positive in one maze and negative in the other.
    const auto side = [] (Vec3 p) {
        const auto q = p * density;
        return std::sin (q.x) * std::cos (q.y) + std::sin (q.y) * std::cos (q.z) + std::sin (q.z) * std::cos (q.x);
    };
    // Turns the surface into a wall by keeping what lies within 0.17 of zero, then cuts it to the
    // ball; the larger of the two distances is their overlap. The division by density undoes the
    // scaling in side, and 0.62 shortens the steps, since the sines are not a true distance.
    const auto body = [&] (Vec3 p) { return std::max ((std::abs (side (p)) - 0.17f) / density * 0.62f, length (p) - ball); };

    const Camera camera ({ 1.2f, 1.7f, -4.2f }, { 0.0f, 0.0f, 0.0f }, 2.9f, 0.3f);
    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [&] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            const auto ray = camera.ray (p);
            const auto dark = room (p, { 0.3f, -0.2f }, rgb (0x24304c)) * 0.42f;
            // The eye is about 4.69 units from the middle, so the ball lies between 3.07 and 6.31
            // units away. The search from 2.6 to 6.8 covers it whole.
            const float distance = march (body, camera.eye, ray, 2.6f, 6.8f, 120);

            if (distance < 0.0f)
                return dark;

            const auto place = camera.eye + ray * distance;
            const auto normal = normalOf (body, place);
            const auto mirrored = ray - normal * (2.0f * dot (ray, normal));
            const float open = openness ([&] (Vec3 q) { return body (q) * 1.6f; }, place, normal, 0.25f),
                        depth = length (place) / ball;
            const float rim = std::pow (1.0f - std::abs (dot (ray, normal)), 3.0f);

            // Each side of the wall has its colour, its edge shows the bare cut, and a lamp burns in the middle.
            const float maze = side (place);
            const auto wall = depth > 0.995f ? rgb (0x8a8478)
                              : maze > 0.0f  ? rgb (0x248c98)
                                             : rgb (0x84485c);
            // Faces turned to the middle catch the lamp, more weakly further out: the exponential
            // gives 0.33 at half depth and 0.11 at the cut.
            const float inner = std::max (0.0f, dot (normal, -normalised (place))) * std::exp (-2.2f * depth);
            const float facing = 0.5f + 0.5f * dot (normal, normalised (Vec3 { 0.3f, 0.7f, -0.65f }));
            const auto lit = wall * (0.10f + 0.62f * facing * facing) + studio (mirrored) * (0.05f + 0.3f * rim)
                             + wall * rgb (0xffc890) * (3.5f * inner);
            return lit * (0.25f + 0.75f * open) * (0.3f + 0.7f * depth);
        },
        2);
    scene.bloom (0.2f);
    return develop (scene, 1.1f);
}

//==============================================================================
/** Light that has run along curves, developed over a dark room. */
static juce::Image developTraces (const Film& film, float strength, Vec2 lamp, Vec3 tint)
{
    Canvas scene (backdropWidth, backdropHeight);
    scene.change (
        [&] (Vec2 pixel, Vec3) {
            // Dense places grow brighter ever more slowly.
            const auto light = film.at ((int) pixel.x, (int) pixel.y) * strength;
            const float sum = luminance (light);
            // Scaling all three channels by one factor keeps the hue. A luminance of 1 becomes
            // 0.69, and 100 becomes 4.6. The lower limit avoids zero divided by zero where no
            // trace fell.
            return room (fromCentre (pixel), lamp, tint) * 0.35f + light * (std::log1p (sum) / std::max (sum, 1.0e-6f));
        });
    scene.bloom (0.24f, 1.05f);
    return develop (scene, 1.0f);
}

/** Every fibre of the Hopf map is a circle, and any two of them are linked. */
static juce::Image linkedCircles()
{
    const Camera camera ({ 0.0f, 2.9f, -5.6f }, { 0.0f, 0.0f, 0.0f }, 2.9f, -0.3f);
    Film film (backdropWidth, backdropHeight);
    constexpr int rings = 7, circles = 150, points = 5200;

    // One row draws one circle, and the row number holds both ring and position: row 320 is ring
    // 2, circle 20, at 48 degrees.
    forEachRow (rings * circles,
                [&] (int row) {
                    const int ring = row / circles;
                    const float latitude = mix (0.30f, 2.15f, (float) ring / (rings - 1));
                    const float longitude = twoPi * (float) (row % circles) / circles;
                    const auto colour = blend (blend (rgb (0x28b0a8), rgb (0x5068d8), clamp01 (ring / 3.0f)), rgb (0xe08850),
                                               clamp01 ((ring - 3.0f) / 3.0f));
                    const float pulse = 0.25f + 0.75f * std::pow (0.5f + 0.5f * std::cos (longitude * 3.0f + ring), 2.0f);

                    for (int i = 0; i < points; ++i)
                    {
                        const float turn = twoPi * (float) i / points;
                        // Here a and b are the cosine and sine of one angle, so x, y, z and w
                        // together lie on the unit sphere in four dimensions. Adding the longitude
                        // to the first pair alone is what sets the circles of a ring apart.
                        const float a = std::cos (latitude * 0.5f), b = std::sin (latitude * 0.5f);
                        const float x = a * std::cos (turn + longitude), y = a * std::sin (turn + longitude);
                        const float z = b * std::cos (turn), w = b * std::sin (turn);
                        // Stereographic projection from the pole at w = 1. The largest b is about
                        // 0.88, so scale stays below 8.4; the 1.0001 matters once a latitude comes
                        // close to pi.
                        const float scale = 1.0f / (1.0001f - w);
                        const Vec3 place { x * scale, z * scale, y * scale };
                        const auto seen = camera.project (place);

                        if (seen.z > 0.5f)
                        {
                            // Equal steps of turn land farther apart the farther the place is from
                            // the middle. The weight grows with that distance, or the wide arcs
                            // would look dim.
                            const float speed = length (place) + 0.5f;
                            film.add (toPixel ({ seen.x, seen.y }),
                                      colour * (0.016f * pulse * speed * std::exp (-0.16f * (seen.z - 4.0f))));
                        }
                    }
                });

    return developTraces (film, 6.0f, { 0.2f, 0.0f }, rgb (0x142438));
}

/** Where a simple rule takes a point, repeated for ever. */
static juce::Image attractor()
{
    Film film (backdropWidth, backdropHeight);
    constexpr int walkers = 960, steps = 42000;
    constexpr float a = -1.7f, b = 1.5f, c = -0.5f, d = 0.7f;

    forEachRow (
        walkers,
        [&] (int walker) {
            // Each walker seeds its own generator from its number, so its path does not depend on
            // the order in which rows are run.
            Random random ((std::uint32_t) walker + 900);
            Vec2 p { random.next (-1.0f, 1.0f), random.next (-1.0f, 1.0f) };

            for (int i = 0; i < steps; ++i)
            {
                // Both parts need the old p, so the new point is built apart and p is replaced
                // afterwards. The sines and cosines bound it: x stays within 1.5 and y within 1.7.
                const Vec2 next { std::sin (a * p.y) + c * std::cos (a * p.x), std::sin (b * p.x) + d * std::cos (b * p.y) };
                const float leap = length (next - p);
                p = next;

                // The first 21 points still show the random start and are left out, which leaves
                // 41979 for each walker.
                if (i > 20)
                {
                    static const Ramp hue { { 0.0f, 0xe87848 }, { 0.35f, 0xb04878 }, { 0.65f, 0x4858c0 }, { 1.0f, 0x30b8c0 } };
                    film.add (toPixel (rotated (p, 0.62f) * 0.86f + Vec2 { 0.42f, 0.0f }), hue (leap * 0.36f) * 0.010f);
                }
            }
        });

    return developTraces (film, 0.55f, { -0.3f, 0.1f }, rgb (0x1c1c3c));
}

/** Threads carried by a slow whirling stream. */
static juce::Image currents()
{
    Film film (backdropWidth, backdropHeight);
    constexpr int threads = 5200, steps = 900;
    // The threads follow lines along which this value is constant. The term in p.y gives the
    // stream a steady drift to the right beneath the whirls.
    const auto potential = [] (Vec2 p) { return fractal (p * 0.72f + Vec2 { 3.0f, 1.0f }, 3, 0.4f) + 0.22f * p.y; };

    forEachRow (threads,
                [&] (int thread) {
                    Random random ((std::uint32_t) thread + 100);
                    Vec2 p { random.next (-2.3f, 2.3f), random.next (-1.25f, 1.25f) };
                    const float strength = std::pow (random.next(), 3.0f), tone = random.next();
                    const auto cool = blend (rgb (0x28b8a8), rgb (0x5a68e0), clamp01 (0.5f + 0.35f * p.x + 0.4f * (tone - 0.5f)));
                    const auto colour = thread % 7 == 0 ? blend (cool, rgb (0xffa058), 0.8f) : cool;

                    for (int i = 0; i < steps; ++i)
                    {
                        constexpr float d = 0.01f;
                        // This is the slope of potential turned by a right angle, so it points
                        // along a line of equal height and not up it. Its length does not matter,
                        // as the next line normalises it.
                        const Vec2 flow { potential (p + Vec2 { 0.0f, d }) - potential (p - Vec2 { 0.0f, d }),
                                          potential (p - Vec2 { d, 0.0f }) - potential (p + Vec2 { d, 0.0f }) };
                        // Steps of equal length give the threads equal length too: 900 times
                        // 0.0013, or 1.17 units.
                        p += normalised (flow) * 0.0013f;
                        const float life = (float) i / steps, fade = 4.0f * life * (1.0f - life);
                        film.add (toPixel (p), colour * (fade * (0.03f + 0.42f * strength)));
                    }
                });

    return developTraces (film, 2.6f, { 0.2f, -0.1f }, rgb (0x123044));
}

//==============================================================================
/** A band with one side only. */
static juce::Image oneSided()
{
    // Gives the place in the band's cross-section, which turns by half a turn on one round. There
    // q meets -q, and as body uses absolute values, the ends join without a seam. That half turn
    // gives the band its single side.
    const auto around = [] (Vec3 p) {
        return rotated ({ length (Vec2 { p.x, p.z }) - 1.25f, p.y }, 0.5f * std::atan2 (p.z, p.x));
    };
    const auto body = [&] (Vec3 p) {
        const auto q = around (p);
        const Vec2 outside { std::max (std::abs (q.x) - 0.011f, 0.0f), std::max (std::abs (q.y) - 0.56f, 0.0f) };
        return (length (outside) - 0.008f) * 0.75f;
    };

    const Camera camera ({ -1.1f, 1.75f, -2.9f }, { 0.0f, -0.02f, 0.0f }, 2.25f, -0.2f);
    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [&] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            const auto ray = camera.ray (p);
            auto light = room (p, { 0.5f, -0.3f }, rgb (0x2a2448)) * 0.5f;
            float clear = 1.0f, from = 1.0f;

            // One sees through the glass to the band's far parts.
            for (int layer = 0; layer < 4 && clear > 0.05f; ++layer)
            {
                const float distance = march (body, camera.eye, ray, from, 7.0f, 130);

                if (distance < 0.0f)
                    break;

                const auto place = camera.eye + ray * distance;
                auto normal = normalOf (body, place);
                const float facing = std::abs (dot (ray, normal));
                const auto mirrored = ray - normal * (2.0f * dot (ray, normal));
                const auto q = around (place);
                const float turn = std::atan2 (place.z, place.x) / twoPi;
                // There are 56 lines around, a whole number, and the ones across lie alike on both
                // sides of the middle, so the grid also joins where q changes to -q.
                const float grid =
                    std::max (bell (fraction (turn * 56.0f) - 0.5f, 0.06f), bell (fraction (q.y / 0.56f * 5.0f) - 0.5f, 0.05f));
                const float border = smoothstep (0.50f, 0.56f, std::abs (q.y));
                const float rim = std::pow (1.0f - facing, 3.0f);
                const auto film = blend (blend (rgb (0x2c88a8), rgb (0x6a58c8), 0.5f + 0.5f * std::sin (twoPi * turn + 1.0f)),
                                         filmColour (1.2f + 0.7f / std::max (facing, 0.2f)), 0.28f);
                const auto glass =
                    film * studio (mirrored) * 0.75f + studio (mirrored) * (0.14f + 0.9f * rim) + film * (0.035f + 0.10f * rim);
                const auto lines = blend (rgb (0x58c8d8), rgb (0xf0a878), 0.5f + 0.5f * std::sin (twoPi * turn))
                                   * (0.20f * grid + 0.85f * border);
                light = light * 1.0f + (glass + lines) * clear - light * (0.25f * clear);
                // Face on, a layer passes 0.62 of the light; edge on, 0.22. Two grazing layers
                // leave 0.048, which is below the limit of 0.05, and the loop ends early.
                clear *= 0.62f - 0.4f * rim;
                // The next march starts beyond this wall, which is 0.038 thick, or it would hit
                // the same surface again. At a slant the way through is longer, so the push grows
                // from 0.09 to at most 0.36.
                from = distance + 0.09f / std::max (facing, 0.25f);
            }

            return light;
        },
        2);
    scene.bloom (0.2f);
    return develop (scene, 0.95f);
}

//==============================================================================
/** Heptagons, three at each corner: no flat plane has room for them. */
static juce::Image hyperbolicTiles()
{
    using Complex = std::complex<float>;
    constexpr int sides = 7, atCorner = 3;
    // The mirror opposite the centre of a tile is a circle that meets the disc's rim at right angles.
    const float s = std::sin (pi / sides), t = std::cos (pi / atCorner);
    // With three heptagons t is 0.5 and s about 0.434, so the root is real; with six sides both
    // would be 0.5 and the plane flat. The radius comes to 1.746 and the centre to 2.012. Their
    // squares differ by 1, which is what makes the circle meet a rim of radius 1 at right angles.
    const float mirrorRadius = s / std::sqrt (t * t - s * s), mirrorCentre = t / std::sqrt (t * t - s * s);

    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [=] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            const Complex seen { (p.x + 0.10f) / 2.05f, (p.y - 0.22f) / 2.05f };
            const Complex shift { 0.36f, -0.20f };
            // This map carries the disc onto itself and keeps its hyperbolic lengths. It moves the
            // tile's centre out of the middle of the disc: seen = 0 lands on shift.
            auto z = (seen + shift) / (1.0f + std::conj (shift) * seen);
            const float fromRim = 1.0f - std::norm (seen);

            if (std::norm (seen) >= 0.9999f)
                return Vec3 { 0.0f, 0.0f, 0.0f };

            int reflections = 0;

            // Folds the point into the middle tile: first into one half of a sector, then across
            // the mirror if it lies beyond it, until it no longer does. The count of reflections
            // picks the stone's colour. Points near the rim can take many rounds, and 60 is the
            // limit.
            for (int i = 0; i < 60; ++i)
            {
                const float sector = twoPi / sides, angle = std::arg (z);
                const float folded = std::abs (fraction (angle / sector + 0.5f) - 0.5f) * sector;
                z = std::polar (std::abs (z), folded);
                const auto offset = z - Complex { mirrorCentre, 0.0f };

                if (std::norm (offset) >= mirrorRadius * mirrorRadius)
                    break;

                // Inversion in the mirror circle: the distance from its centre becomes
                // mirrorRadius squared over the old one, which takes a point from inside the
                // circle to outside. The centre lies outside the disc, so offset is not zero.
                z = Complex { mirrorCentre, 0.0f } + offset * (mirrorRadius * mirrorRadius / std::norm (offset));
                ++reflections;
            }

            // Sizes as they are inside the plane, where all tiles are equal.
            const float measure = 2.0f / (1.0f - std::norm (z));
            const float toEdge = (std::abs (z - Complex { mirrorCentre, 0.0f }) - mirrorRadius) * measure;
            const float fromMiddle = std::abs (z) * measure;
            const float width = 2.0f / (fromRim * half); // one pixel, seen from inside
            // Near the rim one pixel spans more than a tile's details. The pattern gives way to a
            // flat colour as width goes from 0.03 to 0.30.
            const float fine = smoothstep (0.30f, 0.03f, width);
            const float tile = smoothstep (0.045f - width, 0.045f + width, toEdge);
            static const Ramp inlay {
                { 0.0f, 0x0c2030 }, { 0.25f, 0x12485a }, { 0.5f, 0x30305c }, { 0.75f, 0x5c2c4c }, { 1.0f, 0x8a4a38 }
            };
            // Steps of 0.29 keep neighbours apart on the ramp: 0, 1, 2 and 3 reflections give
            // 0.12, 0.41, 0.70 and 0.99, and a fourth wraps round to 0.28.
            const auto stone = inlay (fraction ((float) reflections * 0.29f + 0.12f));
            const float bevel = bell (toEdge - 0.062f, 0.010f + width), dome = 0.42f + 0.75f * std::exp (-1.8f * fromMiddle);
            // Folding has laid all sectors on one, so a single line at z.imag() = 0 shows as seven
            // spokes that end at the circle of 0.52.
            const float star = bell (fromMiddle - 0.52f, 0.005f + width)
                               + 0.8f * bell (z.imag() * measure, 0.004f + width) * smoothstep (0.52f, 0.5f, fromMiddle);
            const auto gold = rgb (0xe8b070) * (0.50f + 0.5f * noise (p * 2.0f));
            const float ridge = 0.35f + 0.65f * smoothstep (0.045f, 0.0f, toEdge); // the gold stands out between the stones
            const auto light = mix (gold * (0.75f * ridge),
                                    stone * (0.55f * dome) + stone * (0.7f * bevel) + gold * (0.22f * clamp01 (star)), tile);
            return mix (rgb (0x182430) * 0.5f, light, fine) * (0.22f + 0.42f * smoothstep (0.0f, 0.75f, fromRim));
        },
        3);
    scene.bloom (0.16f);
    return develop (scene, 1.05f);
}

//==============================================================================
/** Profiles of a wave field, each hiding what lies behind it. */
static juce::Image profiles()
{
    constexpr int lines = 74;
    const auto height = [] (Vec2 ground) {
        const float one = length (ground - Vec2 { -0.75f, 0.4f }), two = length (ground - Vec2 { 0.95f, 0.75f });
        const float waves =
            std::cos (one * 10.0f) / (0.8f + 2.0f * one * one) + std::cos (two * 12.0f) / (0.9f + 2.5f * two * two);
        return 0.085f * waves + 0.10f * fractal (ground * 1.2f, 4);
    };

    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [&] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            const auto dark = room (p, { 0.0f, -0.5f }, rgb (0x18243c)) * 0.32f;

            // From the nearest line to the farthest: the first whose body covers the place wins.
            for (int line = 0; line < lines; ++line)
            {
                // The perspective runs from 1.82 at the nearest line to 0.49 at the farthest. As y
                // grows downwards, base climbs the picture from 1.06 to -0.43.
                const float far = (float) line / (lines - 1), perspective = 1.0f / (0.55f + 1.5f * far);
                const float base = -0.98f + 1.12f * perspective;

                if (p.y < base - 0.45f * perspective)
                    continue; // higher than any wave

                const float x = p.x / perspective * 0.92f;
                const Vec2 ground { x, far * 2.0f };
                const float top = base - height (ground) * perspective * 1.75f;

                if (p.y < top - 0.006f)
                    continue;

                constexpr float step = 0.004f;
                // The 1.6 is the scale of the picture: x is multiplied by 0.92 and height by 1.75,
                // perspective cancels out, and 0.92 * 1.75 is about 1.61.
                const float slope = (height (ground + Vec2 { step, 0.0f }) - height (ground)) / step * 1.6f;
                // Dividing by the root turns the gap straight down into the gap at right angles to
                // the line, so steep parts do not look thicker.
                const float away = (p.y - top) / std::sqrt (1.0f + slope * slope) * half;
                static const Ramp tint { { 0.0f, 0x2a78d0 }, { 0.4f, 0x28b0b0 }, { 0.68f, 0xe0d0a0 }, { 1.0f, 0xf08858 } };
                const float lift = clamp01 (0.42f + 3.4f * height (ground));
                const float fade = smoothstep (1.05f, 0.35f, far) * smoothstep (2.3f, 1.0f, std::abs (p.x));
                const float glow = bell (away, 1.15f) + 0.10f * std::exp (-std::max (away, 0.0f) / 16.0f);
                return dark * 0.6f + tint (lift) * (glow * (0.15f + 0.85f * lift) * (0.15f + 0.85f * fade));
            }

            return dark;
        },
        3);
    scene.bloom (0.2f);
    return develop (scene, 1.7f);
}

//==============================================================================
/** A film of soap, as thin as light is long. */
static juce::Image soapFilm()
{
    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            Vec2 q = p * 0.55f + Vec2 { 4.0f, 2.0f };

            // Each stir folds the last one further.
            for (int i = 0; i < 4; ++i)
            {
                // Each stir is finer and weaker than the last: its scale rises from 1.3 to 3.4 and
                // its reach falls from 0.62 to 0.23.
                const float k = 1.0f + 0.55f * (float) i;
                q += Vec2 { noise (Vec2 { q.y, q.x } * (1.3f * k) + Vec2 { 1.7f * (float) i, 0.0f }),
                            noise (q * (1.3f * k) + Vec2 { 0.0f, 5.3f }) }
                     * (0.62f / k);
            }

            const float body = fractal (q * 1.4f, 4, 0.45f);
            const float thickness = 1.45f + 1.25f * body + 0.55f * (p.y + 0.2f * p.x);
            constexpr float step = 0.01f;
            const Vec2 slope { fractal ((q + Vec2 { step, 0.0f }) * 1.4f, 3, 0.45f) - body,
                               fractal ((q + Vec2 { 0.0f, step }) * 1.4f, 3, 0.45f) - body };
            const float sheen = smoothstep (0.0f, 0.05f, slope.x - slope.y);
            // The film's own colours, seen in the blue of the evening.
            const auto pure = filmColour (std::max (thickness, 0.0f));
            // The three channels of pure are not shown as they are but serve as weights: red picks
            // between teal and coral, blue sets how far that covers the dark blue, and green the
            // brightness.
            const auto colour =
                blend (rgb (0x0c1c48), blend (rgb (0x2cb0b8), rgb (0xf07868), pure.x), 0.15f + 0.85f * pure.z) * (0.35f + pure.y);
            const float lamp = std::exp (-0.55f * length ((p - Vec2 { -0.2f, -0.15f }) * Vec2 { 0.6f, 1.0f }));
            return colour * (0.08f + 0.62f * lamp * (0.35f + 0.65f * sheen)) * Vec3 { 0.85f, 0.95f, 1.1f };
        },
        2);
    scene.bloom (0.2f);
    return develop (scene, 0.85f);
}

//==============================================================================
/** Lines of force and of equal height between sources and sinks. */
static juce::Image field()
{
    using Complex = std::complex<float>;
    struct Charge
    {
        Complex place;
        float amount;
    };
    // clang-format off
    static constexpr Charge charges[] {
        { { -0.72f, 0.10f }, 1.0f },   { { 0.55f, -0.25f }, -1.0f }, { { 0.95f, 0.52f }, 1.0f },
        { { -0.15f, -0.78f }, -1.0f }, { { -1.5f, -0.5f }, 1.0f },   { { 1.65f, -0.55f }, -1.0f }
    };
    // clang-format on

    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            const Complex z { p.x, p.y };
            float potential = 0.0f, stream = 0.0f;
            Complex strength { 0.0f, 0.0f };
            Vec3 glow;

            for (const auto& charge : charges)
            {
                const auto offset = z - charge.place;
                potential += charge.amount * 0.5f * std::log (std::norm (offset) + 1.0e-9f);
                stream += charge.amount * std::arg (offset);
                // The derivative of the sum of logarithms. Its size is the steepness of both
                // potential and stream, so one value serves to keep both sets of lines evenly
                // wide.
                strength += charge.amount / offset;

                const float distance = std::abs (offset);
                glow += (charge.amount > 0.0f ? rgb (0xffa868) : rgb (0x60d8e0))
                        * (0.035f / (0.02f + distance) * std::exp (-2.4f * distance));
            }

            const float size = std::abs (strength) / half; // change of either measure from pixel to pixel
            // A full turn of value holds density lines. The jump of std::arg by a full turn moves
            // turns by a whole 12 or 48 and leaves the fraction as it was, so no seam shows.
            // Crowded lines fade, and are gone when less than about 3 pixels apart.
            const auto lines = [size] (float value, float density, float width) {
                const float turns = value / twoPi * density,
                            away = std::abs (fraction (turns + 0.5f) - 0.5f) / (size * density / twoPi);
                return bell (away, width) * smoothstep (0.35f, 0.06f, size * density / twoPi);
            };

            const auto tint = blend (rgb (0x30b0b8), rgb (0xf08850), clamp01 (0.5f - 0.22f * potential));
            const float force = lines (stream, 48.0f, 0.9f), main = lines (stream, 12.0f, 1.2f),
                        level = lines (potential, 30.0f, 0.65f);
            const float checker = 0.5f + 0.5f * std::sin (stream * 6.0f) * std::sin (potential * 7.5f);
            return room (p, { 0.0f, 0.0f }, rgb (0x142034)) * 0.45f
                   + tint * (0.16f * force + 0.40f * main + 0.10f * level + 0.018f * checker) + glow;
        },
        3);
    scene.bloom (0.22f);
    return develop (scene, 1.05f);
}

//==============================================================================
/** Circles that touch circles, down to the smallest. */
static juce::Image gasket()
{
    Canvas scene (backdropWidth, backdropHeight);
    scene.shade (
        [] (Vec2 pixel) {
            const auto p = fromCentre (pixel);
            Vec2 z = rotated (p * 0.62f, 0.35f) + Vec2 { 0.23f, 0.31f };
            float scale = 1.0f, trap = 10.0f, edge = 10.0f;
            int generation = 0;

            for (int i = 0; i < 9; ++i)
            {
                // Wraps each coordinate into -1 to 1, repeating the plane in tiles two units wide:
                // 1.3 becomes -0.7.
                z = Vec2 { z.x - 2.0f * std::floor (z.x * 0.5f + 0.5f), z.y - 2.0f * std::floor (z.y * 0.5f + 0.5f) };
                const float squared = dot (z, z), turn = 1.17f / squared;

                // The scale holds how much the inversions so far have enlarged things here, so
                // dividing by it brings the gap back to its size on the unfolded plane. It has to
                // be read before this round's turn goes in. The nearest ring wins, and its round
                // picks the line's colour.
                if (const float ring = std::abs (std::sqrt (squared) - 0.98f) / scale; ring < edge)
                {
                    edge = ring;
                    generation = i;
                }

                trap = std::min (trap, squared);
                z = z * turn;
                scale *= turn;
            }

            static const Ramp tint {
                { 0.0f, 0x0c1c34 }, { 0.3f, 0x12485c }, { 0.55f, 0x344878 }, { 0.8f, 0xb87858 }, { 1.0f, 0xffd8a0 }
            };
            const float line = bell (edge * half * 0.62f, 1.6f);
            const float body = std::sqrt (clamp01 (trap));
            const float lamp = 0.3f + 0.9f * std::exp (-0.8f * length (p - Vec2 { 0.1f, -0.1f }));
            return (tint (body * 0.62f) * (0.10f + 0.28f * body) + tint (0.35f + 0.09f * (float) generation) * (0.42f * line))
                   * lamp;
        },
        3);
    scene.bloom (0.2f);
    return develop (scene, 1.0f);
}

//==============================================================================
/** The shadow of a surface that needs six dimensions. */
static juce::Image foldedSpace()
{
    using Complex = std::complex<float>;
    constexpr int order = 5, strips = 150, points = 1500;
    const Camera camera ({ 0.3f, 0.5f, -4.4f }, { 0.0f, 0.0f, 0.0f }, 3.3f, 0.5f);
    Film film (backdropWidth, backdropHeight);

    // One row is a curve on one of 25 patches. Row 1000 is on patch 3, so first is 0 and second is
    // 3, and its strip 50 gives a fixed value of 0.336. Even rows run along y and odd ones along
    // x, which weaves a net.
    forEachRow (
        order * order * strips * 2,
        [&] (int row) {
            const int patch = row / (strips * 2), first = patch / order, second = patch % order;
            const bool isAcross = row % 2 != 0;
            const float fixed = (float) ((row / 2) % strips) / (strips - 1);
            const bool isBorder = (row / 2) % strips % 15 == 0;
            const auto colour = blend (blend (rgb (0x2898b0), rgb (0x7058d0), (float) first / order), rgb (0xf09050),
                                       0.75f * (float) second / order);

            for (int i = 0; i < points; ++i)
            {
                const float along = ((float) i + 0.5f) / points;
                const float x = mix (-1.0f, 1.0f, isAcross ? along : fixed), y = mix (0.0f, pi * 0.5f, isAcross ? fixed : along);
                const Complex w { x, y };
                // The square of cosh less the square of sinh is 1, so the fifth powers of one and
                // two differ by 1: that equation is the surface. The factors in front are fifth
                // roots of 1, which leave the fifth powers alone, and each pair of them gives
                // another patch.
                const auto one = std::polar (1.0f, twoPi * (float) first / order) * std::pow (std::cosh (w), 2.0f / order);
                const auto two = std::polar (1.0f, twoPi * (float) second / order) * std::pow (std::sinh (w), 2.0f / order);
                const float turn = 0.85f;
                // Four real numbers have to become three, so the two imaginary parts are mixed
                // into one depth, as if seen from an angle of 0.85.
                const Vec3 place { one.real(), two.real(), std::cos (turn) * one.imag() + std::sin (turn) * two.imag() };
                const auto seen = camera.project (place);
                film.add (toPixel ({ seen.x, seen.y }),
                          colour * ((isBorder ? 0.060f : 0.0085f) * std::exp (-0.9f * (seen.z - 4.2f))));
            }
        });

    return developTraces (film, 3.2f, { 0.0f, 0.0f }, rgb (0x1a2040));
}

Pictures topologyBackdrops()
{
    const auto& set = backdropSets[0];
    Pictures result;

    // The position in this list decides the file name, since size() is read before the picture is
    // added: contours gets 0 and gasket 12. A painter put in the middle shifts the names of those
    // after it.
    for (auto* paint : { contours, knot, currents, labyrinth, hyperbolicTiles, linkedCircles, profiles, oneSided, attractor,
                         field, soapFilm, foldedSpace, gasket })
        result.push_back ({ set.fileName ((int) result.size()), paint });

    return result;
}

} // namespace halcyne::paint
