// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tools/paint/Geometry.h"

#include <cstdint>
#include <initializer_list>

/** Colours are kept as linear light, so that light adds up as it does in the world. */
namespace halcyne::paint
{

inline float toLinear (float v)
{
    return v <= 0.04045f ? v / 12.92f : std::pow ((v + 0.055f) / 1.055f, 2.4f);
}
inline float toDisplay (float v)
{
    return v <= 0.0031308f ? v * 12.92f : 1.055f * std::pow (v, 1.0f / 2.4f) - 0.055f;
}

inline Vec3 toDisplay (Vec3 c)
{
    return { toDisplay (std::max (c.x, 0.0f)), toDisplay (std::max (c.y, 0.0f)), toDisplay (std::max (c.z, 0.0f)) };
}

/** A colour as written on screens, 0xrrggbb. */
inline Vec3 rgb (std::uint32_t hex)
{
    const auto channel = [hex] (int shift) { return toLinear ((float) ((hex >> shift) & 255) / 255.0f); };
    return { channel (16), channel (8), channel (0) };
}

constexpr float luminance (Vec3 c)
{
    return 0.2126f * c.x + 0.7152f * c.y + 0.0722f * c.z;
}

inline Vec3 saturated (Vec3 c, float amount)
{
    const float grey = luminance (c);
    return mix (Vec3 { grey, grey, grey }, c, amount);
}

/** A run of colours between which it blends evenly to the eye. */
class Ramp
{
public:
    struct Stop
    {
        float place;
        std::uint32_t hex;
    };

    Ramp (std::initializer_list<Stop>);

    Vec3 operator() (float place) const
    {
        const float index = clamp01 (place) * (float) (size - 1);
        const int i = std::min ((int) index, size - 2);
        return mix (table[i], table[i + 1], index - (float) i);
    }

private:
    static constexpr int size = 257;
    Vec3 table[size];
};

/** Between two colours in a space where equal steps look equal. */
Vec3 blend (Vec3, Vec3, float amount);

/** How light a colour looks, 0..1. */
inline float lightness (Vec3 c)
{
    return std::cbrt (luminance (c));
}

/** The colour at another lightness, with its hue kept. */
Vec3 withLightness (Vec3, float lightness);

} // namespace halcyne::paint
