// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tools/paint/Canvas.h"

namespace halcyne::paint
{

/** The round back of a cord of this radius, 1 in its middle. */
inline float cord (float distance, float radius)
{
    const float t = distance / radius;
    return t * t < 1.0f ? std::sqrt (1.0f - t * t) : 0.0f;
}

/** A cord that runs aslant, by the distance to its middle straight up or down. */
inline float strand (float distance, float slope, float radius)
{
    return cord (distance / std::sqrt (1.0f + slope * slope), radius);
}

/** Something carved into coloured glass and lit from the upper left. */
struct Relief
{
    /** The level at a place in units, 0..1. */
    std::function<float (Vec2 place)> height;
    /** The glass's colour at a place and level. */
    std::function<Vec3 (Vec2 place, float level)> glass;
    float depth = 16.0f;        // how high level 1 stands out, in units
    float fineness = 2.0f;      // pixels in a unit
    Vec2 origin { 0.0f, 0.0f }; // the place of the canvas's corner
};

Canvas carve (const Relief&, int width, int height);

} // namespace halcyne::paint
