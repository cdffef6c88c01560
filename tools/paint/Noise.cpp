// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/Noise.h"

namespace halcyne::paint
{

// Answers gradient noise and scattered cells from hashed whole coordinates, with no stored state.
// Both kinds of noise take a slope at each corner around the point and mix them one axis at a
// time, weighted by this curve, which is flat at 0 and 1 so that neighbouring squares join without
// a crease. The cells hash one point per square instead and compare the squares around.
static float ease (float t)
{
    return t * t * t * (t * (t * 6.0f - 15.0f) + 10.0f);
}

static float slope (std::uint32_t bits, float x, float y)
{
    // Eight directions are enough once octaves are added up.
    const float u = (bits & 1) != 0 ? x : -x, v = (bits & 2) != 0 ? y : -y;
    return (bits & 4) != 0 ? 1.2f * u + 0.6f * v : 0.6f * u + 1.2f * v;
}

float noise (Vec2 p)
{
    const int x = floorToInt (p.x), y = floorToInt (p.y);
    const float fx = p.x - (float) x, fy = p.y - (float) y;
    const float ex = ease (fx);

    const auto row = [&] (int dy) {
        // Hashing the row before adding x makes the next corner bits + 1, and squares that share a
        // corner get the same slope there. Unsigned sums wrap, so negative coordinates work too.
        const auto bits = hash ((std::uint32_t) (y + dy)) + (std::uint32_t) x;
        const float v = fy - (float) dy;
        return mix (slope (hash (bits), fx, v), slope (hash (bits + 1), fx - 1.0f, v), ex);
    };

    return mix (row (0), row (1), ease (fy));
}

static float slope (std::uint32_t bits, float x, float y, float z)
{
    const auto direction = bits & 15;
    const float u = direction < 8 ? x : y;
    // Sixteen codes cover twelve directions, the last four being repeats: code 14 gives y - x,
    // just as code 1 does.
    const float v = direction < 4                        ? y
                    : direction == 12 || direction == 14 ? x
                                                         : z;
    return ((direction & 1) != 0 ? -u : u) + ((direction & 2) != 0 ? -v : v);
}

float noise (Vec3 p)
{
    const int x = floorToInt (p.x), y = floorToInt (p.y), z = floorToInt (p.z);
    const float fx = p.x - (float) x, fy = p.y - (float) y, fz = p.z - (float) z;
    const float ex = ease (fx), ey = ease (fy);

    const auto plane = [&] (int dz) {
        const auto layer = hash ((std::uint32_t) (z + dz)) + (std::uint32_t) y;
        const float w = fz - (float) dz;

        const auto row = [&] (int dy) {
            const auto bits = hash (layer + (std::uint32_t) dy) + (std::uint32_t) x;
            const float v = fy - (float) dy;
            return mix (slope (hash (bits), fx, v, w), slope (hash (bits + 1), fx - 1.0f, v, w), ex);
        };

        return mix (row (0), row (1), ey);
    };

    return mix (plane (0), plane (1), ease (fz));
}

Cell cells (Vec2 p, float irregularity)
{
    const int x = floorToInt (p.x), y = floorToInt (p.y);

    const auto pointIn = [&] (int cx, int cy) {
        const auto bits = hash (cx, cy, 77);
        const Vec2 offset { toUnit (bits) - 0.5f, toUnit (hash (bits)) - 0.5f };
        return Vec2 { (float) cx + 0.5f, (float) cy + 0.5f } + offset * irregularity;
    };

    Cell result;
    float best = 1.0e9f;
    int bestX = x, bestY = y;

    for (int cy = y - 1; cy <= y + 1; ++cy)
        for (int cx = x - 1; cx <= x + 1; ++cx)
        {
            const auto offset = pointIn (cx, cy) - p;
            const float distance = dot (offset, offset);

            if (distance < best)
            {
                best = distance;
                bestX = cx;
                bestY = cy;
            }
        }

    result.nearest = std::sqrt (best);
    result.id = hash (bestX, bestY, 99);
    result.centre = pointIn (bestX, bestY);
    result.border = 1.0e9f;

    // This search is centred on the winner, which may lie outside p's own square. The winner is
    // skipped, since it has no direction to itself.
    for (int cy = bestY - 2; cy <= bestY + 2; ++cy)
        for (int cx = bestX - 2; cx <= bestX + 2; ++cx)
            if (cx != bestX || cy != bestY)
            {
                const auto other = pointIn (cx, cy);
                const auto between = other - result.centre;
                const auto middle = (other + result.centre) * 0.5f;
                // Distance to the line halfway between both points. With the centre at 0, the
                // other at 2 and p at 0.5, that is 1 - 0.5 = 0.5.
                result.border = std::min (result.border, dot (middle - p, normalised (between)));
            }

    return result;
}

} // namespace halcyne::paint
