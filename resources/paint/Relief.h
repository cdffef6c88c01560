// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "resources/paint/Canvas.h"

namespace halcyne::paint
{

/** Something carved into coloured glass and lit from the upper left. */
struct Relief
{
    /** The level at a place in units, 0..1. */
    std::function<float (Vec2 place)> height;
    /** The glass's colour at a place and level. */
    std::function<Vec3 (Vec2 place, float level)> glass;
    float depth = 16.0f;       // how high level 1 stands out, in units
    float fineness = 2.0f;     // pixels in a unit
    Vec2 origin { 0.0f, 0.0f }; // the place of the canvas's corner
};

Canvas carve (const Relief&, int width, int height);

} // namespace halcyne::paint
