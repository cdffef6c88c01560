// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/Sky.h"

namespace halcyne::paint
{

// Adds stars to a canvas and renders lit gas over one. The star functions add light to the canvas
// they are given, while renderNebula leaves its background alone and returns a new canvas. The
// nebula is made in three passes that have to keep their order: its density goes into one grid,
// the starlight left at each place is worked out from that into a second, and then each pixel is
// followed from front to back through both. Light is summed without an upper limit, so results can
// exceed 1.
static const Ramp starColours { { 0.0f, 0xff9c6a },
                                { 0.2f, 0xffd2a8 },
                                { 0.5f, 0xfff6ec },
                                { 0.75f, 0xd4e0ff },
                                { 1.0f, 0x9db8ff } };

void addStars (Canvas& canvas, const StarField& field)
{
    Random random (field.seed);

    for (int i = 0; i < field.count; ++i)
    {
        // The draws in braces are made from left to right, so a seed gives the same sky wherever
        // it is built, for a canvas of the same size.
        const Vec2 place { random.next (0.0f, (float) canvas.getWidth()), random.next (0.0f, (float) canvas.getHeight()) };
        // All of a star's numbers are drawn before it can be rejected, so a change of density does
        // not move the other stars. By its rank a star has a strength of 0.02 at 0, about 0.037 at
        // 0.5 and nearly 19 close to 1, where brightest cuts it off. The factor 0.9995 keeps the
        // divisor above zero.
        const float chance = random.next(), rank = random.next(), temperature = random.next();

        if (chance > field.density (place))
            continue;

        // There are many faint stars to each bright one.
        const float strength =
            std::min (0.02f / std::pow (1.0f - rank * 0.9995f, 0.9f), field.brightest) * field.clearness (place);
        const auto light = starColours (0.5f + (temperature - 0.5f) * 1.1f) * strength;
        // Brighter stars are also wider. Strength 8 gives a radius of 1.44 pixels and a reach of
        // 5, strength 0.02 a radius of 0.5 and a reach of 2.
        const float radius = 0.45f + 0.35f * std::sqrt (strength);
        const int reach = (int) std::ceil (radius * 3.0f);

        for (int dy = -reach; dy <= reach; ++dy)
            for (int dx = -reach; dx <= reach; ++dx)
            {
                const int x = (int) place.x + dx, y = (int) place.y + dy;

                // A star close to the edge keeps the part of its disc that falls inside.
                if (x >= 0 && y >= 0 && x < canvas.getWidth() && y < canvas.getHeight())
                    canvas.at (x, y) += light * bell (length (Vec2 { (float) x + 0.5f, (float) y + 0.5f } - place), radius);
            }
    }
}

void addBrightStar (Canvas& canvas, Vec2 place, float size, Vec3 light)
{
    canvas.change (
        [&] (Vec2 p, Vec3 behind) {
            // From here on distances are counted in star sizes, so every number below scales with
            // the star.
            const auto offset = (p - place) / size;
            const float distance = length (offset);

            if (distance > 40.0f)
                return behind;

            // Fades along its length and widens slowly, from 0.16 to 0.40 at 40 sizes. It is
            // called twice with the axes swapped, and the absolute value gives each call two
            // opposite rays.
            const auto ray = [&] (float along, float across) {
                return 0.35f * std::exp (-std::abs (along) * 0.22f) * bell (across, 0.16f + 0.006f * std::abs (along));
            };
            const float halo = 0.05f / (0.6f + distance * distance) + 0.0016f * std::exp (-distance * 0.12f);
            // The edges are given in reverse, so this is 1 up to 20 sizes and sinks to 0 at 40,
            // where the early return would otherwise leave a visible rim.
            const float fade = smoothstep (40.0f, 20.0f, distance);
            return behind
                   + light * ((4.0f * bell (distance, 0.8f) + ray (offset.x, offset.y) + ray (offset.y, offset.x) + halo) * fade);
        });
}

//==============================================================================
namespace
{
/** Values on a coarse grid in space, read between the grid's points. */
class Grid
{
public:
    Grid (float halfWidthToUse, float depthToUse) : halfWidth (halfWidthToUse), depth (depthToUse), values (nx * ny * nz) {}

    template <typename Function>
    void fill (const Function& function)
    {
        // Each row fills its own stretch of values, so the rows do not depend on one another.
        forEachRow (ny,
                    [&] (int y) {
                        for (int z = 0; z < nz; ++z)
                            for (int x = 0; x < nx; ++x)
                                values[index (x, y, z)] =
                                    function (Vec3 { ((float) x / (nx - 1) * 2.0f - 1.0f) * halfWidth,
                                                     (float) y / (ny - 1) * 2.0f - 1.0f, (float) z / (nz - 1) * depth });
                    });
    }

    float operator() (Vec3 p) const
    {
        // Places outside the grid read its edge. The odd 1.001 keeps gx at 222.999 or less, so x +
        // 1 is at most 223, the last point. With a plain 1 the far edge would read past it.
        const float gx = clamp01 (p.x / halfWidth * 0.5f + 0.5f) * (nx - 1.001f);
        const float gy = clamp01 (p.y * 0.5f + 0.5f) * (ny - 1.001f);
        const float gz = clamp01 (p.z / depth) * (nz - 1.001f);
        const int x = (int) gx, y = (int) gy, z = (int) gz;
        const float fx = gx - (float) x, fy = gy - (float) y;
        const auto plane = [&] (int layer) {
            return mix (mix (values[index (x, y, layer)], values[index (x + 1, y, layer)], fx),
                        mix (values[index (x, y + 1, layer)], values[index (x + 1, y + 1, layer)], fx), fy);
        };
        return mix (plane (z), plane (z + 1), gz - (float) z);
    }

private:
    static constexpr int nx = 224, ny = 120, nz = 40;
    // With y outermost, the values of one y lie together, 40 * 224 = 8960 of them.
    static std::size_t index (int x, int y, int z) { return (std::size_t) ((y * nz + z) * nx + x); }

    float halfWidth, depth;
    std::vector<float> values;
};
}

Canvas renderNebula (const Nebula& nebula, const Canvas& behind)
{
    // Heights run from -1 to 1, so widths run from -aspect to aspect and shapes are not stretched.
    const float aspect = (float) behind.getWidth() / (float) behind.getHeight();

    Grid density (aspect, nebula.depth), reached (aspect, nebula.depth);
    density.fill (nebula.density);
    reached.fill (
        [&] (Vec3 place) {
            // The density is read in the middle of 14 equal pieces of the way to the star.
            constexpr int steps = 14;
            const auto towards = nebula.star - place;
            float passed = 0.0f;

            for (int i = 0; i < steps; ++i)
                passed += density (place + towards * (((float) i + 0.5f) / steps));

            // The mean density times the length of the way, turned into the share of light that
            // survives. Density 1 over a distance of 0.5 at opacity 6 gives exp (-1.65), about
            // 0.19. The 0.55 lets starlight reach deeper than the viewer sees.
            return std::exp (-nebula.opacity * 0.55f * passed * length (towards) / steps);
        });

    // The gas itself is soft, so half the picture's resolution is enough for it.
    Canvas gas (behind.getWidth() / 2, behind.getHeight() / 2), clearness (gas.getWidth(), gas.getHeight());
    const float thickness = nebula.depth / (float) nebula.layers;

    forEachRow (gas.getHeight(),
                [&] (int y) {
                    for (int x = 0; x < gas.getWidth(); ++x)
                    {
                        const float px = (((float) x + 0.5f) / (float) gas.getWidth() * 2.0f - 1.0f) * aspect;
                        const float py = ((float) y + 0.5f) / (float) gas.getHeight() * 2.0f - 1.0f;
                        float transparency = 1.0f;
                        Vec3 light;

                        // Layer 0 is the nearest. Once less than a hundredth shows through,
                        // further layers would hardly be seen.
                        for (int layer = 0; layer < nebula.layers && transparency > 0.01f; ++layer)
                        {
                            // Moves all samples of a pixel by the same part of a layer, at most
                            // half of one either way. Neighbouring pixels thus cut the gas at
                            // different depths, and the layers do not show as bands.
                            const float shift = toUnit (hash (x, y)) - 0.5f;
                            const Vec3 place { px, py, ((float) layer + 0.5f + shift) * thickness };

                            // The grid is a quick first test that spares empty places the full
                            // density function, which is called only for the fine detail below.
                            if (density (place) < 0.004f)
                                continue;

                            const float amount = nebula.density (place) * thickness;

                            // The grid blends between its points, so the function itself can still
                            // be zero or negative here. A negative amount would raise the
                            // transparency.
                            if (amount <= 0.0f)
                                continue;

                            const auto towards = nebula.star - place;
                            const float lit = reached (place);
                            // Starlight weakens with the square of the distance. The 0.05 keeps it
                            // finite at the star itself, where the factor is 20.
                            const auto thrownBack = nebula.dust * nebula.starlight * (lit / (0.05f + dot (towards, towards)));
                            // Weighted by what the layers in front let through, so transparency
                            // may be lowered only after this. At density 1 and the default values
                            // a layer passes about 0.80, and the loop ends after 22 of the 44
                            // layers.
                            light += (thrownBack + nebula.glow (place, lit)) * (amount * transparency);
                            transparency *= std::exp (-nebula.opacity * amount);
                        }

                        gas.at (x, y) = light;
                        clearness.at (x, y) = { transparency, transparency, transparency };
                    }
                });

    auto result = gas.resized (behind.getWidth(), behind.getHeight());
    const auto clear = clearness.resized (behind.getWidth(), behind.getHeight());
    // Only the gas and its transparency are enlarged. The background is read at its full
    // resolution, so stars behind the gas stay sharp.
    result.change ([&] (Vec2 p, Vec3 light) { return light + behind.at ((int) p.x, (int) p.y) * clear.at ((int) p.x, (int) p.y); });
    return result;
}

} // namespace halcyne::paint
