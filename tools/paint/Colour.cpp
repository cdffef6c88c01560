// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/Colour.h"

#include <vector>

namespace halcyne::paint
{

// The Oklab colour space.
static Vec3 toLab (Vec3 c)
{
    // Each of these three rows adds up to 1, so white (1, 1, 1) gives l, m and s of 1 and comes
    // out as lightness 1 with no colour.
    const float l = std::cbrt (0.4122214708f * c.x + 0.5363325363f * c.y + 0.0514459929f * c.z);
    const float m = std::cbrt (0.2119034982f * c.x + 0.6806995451f * c.y + 0.1073969566f * c.z);
    const float s = std::cbrt (0.0883024619f * c.x + 0.2817188376f * c.y + 0.6299787005f * c.z);
    return { 0.2104542553f * l + 0.7936177850f * m - 0.0040720468f * s, 1.9779984951f * l - 2.4285922050f * m + 0.4505937099f * s,
             0.0259040371f * l + 0.7827717662f * m - 0.8086757660f * s };
}

static Vec3 fromLab (Vec3 lab)
{
    // Undoes toLab(). Mixed or shifted colours can fall outside what red, green and blue can make,
    // so negative channels are cut to 0, while channels above 1 are kept.
    const auto cube = [] (float v) { return v * v * v; };
    const float l = cube (lab.x + 0.3963377774f * lab.y + 0.2158037573f * lab.z);
    const float m = cube (lab.x - 0.1055613458f * lab.y - 0.0638541728f * lab.z);
    const float s = cube (lab.x - 0.0894841775f * lab.y - 1.2914855480f * lab.z);
    return { std::max (0.0f, 4.0767416621f * l - 3.3077115913f * m + 0.2309699292f * s),
             std::max (0.0f, -1.2684380046f * l + 2.6097574011f * m - 0.3413193965f * s),
             std::max (0.0f, -0.0041960863f * l - 0.7034186147f * m + 1.7076147010f * s) };
}

Vec3 blend (Vec3 a, Vec3 b, float amount)
{
    return fromLab (mix (toLab (a), toLab (b), amount));
}

Vec3 withLightness (Vec3 colour, float wanted)
{
    auto lab = toLab (colour);
    lab.x = wanted;

    // The first coordinate is not the same measure as lightness(), so each pass measures the
    // result and shifts lab.x by what is missing. After sixteen passes the last attempt is
    // returned as it is.
    for (int i = 0; i < 16; ++i)
    {
        const auto result = fromLab (lab);
        const float error = wanted - lightness (result);

        // Very light and very dark colours have less room for vividness.
        if (std::max ({ result.x, result.y, result.z }) > 1.001f)
        {
            lab.y *= 0.9f;
            lab.z *= 0.9f;
        }
        else if (std::abs (error) < 0.004f)
            return result;

        lab.x += error;
    }

    return fromLab (lab);
}

Ramp::Ramp (std::initializer_list<Stop> stops)
{
    auto to = stops.begin();
    auto from = to;

    for (int i = 0; i < size; ++i)
    {
        const float place = (float) i / (float) (size - 1);

        // Stops must be in rising order, and there must be at least one. Before the first stop
        // both pointers are equal, so span is 0 and its colour is used.
        while (place > to->place && to + 1 != stops.end())
            from = to++;

        const float span = to->place - from->place;
        // With stops at 0 and 0.5, entry 64 has place 0.25 and is blended half and half. Places
        // past the last stop are clamped to its colour.
        table[i] = blend (rgb (from->hex), rgb (to->hex), span > 0.0f ? clamp01 ((place - from->place) / span) : 0.0f);
    }
}

} // namespace halcyne::paint
