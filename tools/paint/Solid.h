// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tools/paint/Colour.h"
#include "tools/paint/Noise.h"

/** Bodies given by a function that answers how far a place is from them. */
namespace halcyne::paint
{

/** A camera that looks at a place. */
class Camera
{
public:
    Camera (Vec3 eyeToUse, Vec3 target, float zoomToUse, float roll = 0.0f) : eye (eyeToUse), zoom (zoomToUse)
    {
        forward = normalised (target - eye);
        const auto level = normalised (cross (forward, Vec3 { 0.0f, 1.0f, 0.0f }));
        const auto upright = cross (level, forward);
        right = level * std::cos (roll) + upright * std::sin (roll);
        up = cross (right, forward);
    }

    /** The place runs from -1 to 1 down the picture. */
    Vec3 ray (Vec2 place) const { return normalised (forward * zoom + right * place.x - up * place.y); }

    /** Where a place in space is seen, and how far away. */
    Vec3 project (Vec3 place) const
    {
        const auto offset = place - eye;
        const float depth = dot (offset, forward);
        return { dot (offset, right) * zoom / depth, -dot (offset, up) * zoom / depth, depth };
    }

    const Vec3 eye;

private:
    Vec3 forward, right, up;
    float zoom;
};

/** The distance at which a ray meets the body, or a negative number. */
template <typename Distance>
float march (const Distance& body, Vec3 eye, Vec3 ray, float from, float to, int steps = 140, float caution = 0.9f)
{
    float travelled = from;

    for (int i = 0; i < steps && travelled < to; ++i)
    {
        const float gap = body (eye + ray * travelled);

        if (gap < 0.0006f * travelled)
            return travelled;

        travelled += gap * caution;
    }

    return -1.0f;
}

template <typename Distance>
Vec3 normalOf (const Distance& body, Vec3 place, float size = 0.001f)
{
    const auto slope = [&] (Vec3 side) { return side * body (place + side * size); };
    return normalised (slope ({ 1.0f, -1.0f, -1.0f }) + slope ({ -1.0f, -1.0f, 1.0f }) + slope ({ -1.0f, 1.0f, -1.0f })
                       + slope ({ 1.0f, 1.0f, 1.0f }));
}

/** How open the surroundings are, 0..1. Hollows are darker. */
template <typename Distance>
float openness (const Distance& body, Vec3 place, Vec3 normal, float reach)
{
    float closed = 0.0f, weight = 1.0f;

    for (int i = 1; i <= 5; ++i)
    {
        const float distance = reach * (float) i / 5.0f;
        closed += (distance - body (place + normal * distance)) * weight;
        weight *= 0.72f;
    }

    return clamp01 (1.0f - 1.4f * closed / reach);
}

/** What a polished body mirrors in a dark studio with a wide cool lamp above and a narrow warm one aside. */
inline Vec3 studio (Vec3 direction)
{
    const float wide = smoothstep (0.35f, 0.95f, dot (direction, normalised (Vec3 { -0.45f, 0.85f, 0.3f })));
    const float narrow = smoothstep (0.90f, 0.965f, dot (direction, normalised (Vec3 { 0.9f, 0.25f, 0.35f })));
    const float floor = smoothstep (0.0f, -0.9f, direction.y);
    return rgb (0xa8d0f0) * (1.1f * wide) + rgb (0xffb880) * (2.2f * narrow) + rgb (0x203858) * (0.18f + 0.25f * floor);
}

/** The colours that a thin film shows, by its thickness in half wavelengths of green light. */
inline Vec3 filmColour (float thickness)
{
    const auto wave = [=] (float length) {
        const float s = std::sin (pi * thickness / length);
        return s * s;
    };
    return { wave (1.19f), wave (1.0f), wave (0.83f) };
}

} // namespace halcyne::paint
