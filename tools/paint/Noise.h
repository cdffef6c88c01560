// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tools/paint/Geometry.h"

#include <cstdint>

/** Repeatable randomness in space. Everything here answers the same on every machine. */
namespace halcyne::paint
{

constexpr std::uint32_t hash (std::uint32_t v)
{
    v ^= v >> 16;
    v *= 0x7feb352du;
    v ^= v >> 15;
    v *= 0x846ca68bu;
    return v ^ (v >> 16);
}

constexpr std::uint32_t hash (int x, int y, int z = 0)
{
    return hash ((std::uint32_t) x + hash ((std::uint32_t) y + hash ((std::uint32_t) z)));
}

/** The hashed bits as a number in 0..1. */
constexpr float toUnit (std::uint32_t bits)
{
    return (float) (bits >> 8) * 0x1p-24f;
}

/** A small generator for scattering things. */
class Random
{
public:
    explicit Random (std::uint32_t seed) : state (hash (seed)) {}

    float next() { return toUnit (hash (state++)); }
    float next (float low, float high) { return low + (high - low) * next(); }

private:
    std::uint32_t state;
};

/** Gradient noise, about -1..1. */
float noise (Vec2);
float noise (Vec3);

/** Octaves of noise, each finer and fainter than the one before. */
template <typename Vec>
float fractal (Vec point, int octaves, float gain = 0.5f)
{
    float sum = 0.0f, amplitude = 1.0f, total = 0.0f;

    for (int i = 0; i < octaves; ++i)
    {
        sum += amplitude * noise (point);
        total += amplitude;
        amplitude *= gain;
        point = point * 2.03f;
        point.x += 17.3f;
    }

    return sum / total;
}

/** Octaves of noise folded into sharp crests, 0..1. */
template <typename Vec>
float ridges (Vec point, int octaves, float gain = 0.5f)
{
    float sum = 0.0f, amplitude = 1.0f, total = 0.0f, previous = 1.0f;

    for (int i = 0; i < octaves; ++i)
    {
        const float crest = 1.0f - std::abs (noise (point));
        previous *= crest * crest;
        sum += amplitude * previous;
        total += amplitude;
        amplitude *= gain;
        point = point * 2.07f;
        point.x += 9.1f;
    }

    return sum / total;
}

/** The cells around scattered points. */
struct Cell
{
    float nearest = 0.0f; // distance to the nearest point
    float border = 0.0f;  // distance to the border of its cell
    std::uint32_t id = 0;
    Vec2 centre;
};

Cell cells (Vec2, float irregularity = 1.0f);

} // namespace halcyne::paint
