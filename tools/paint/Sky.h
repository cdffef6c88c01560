// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tools/paint/Canvas.h"

namespace halcyne::paint
{

/** How stars are strewn over a sky. */
struct StarField
{
    std::uint32_t seed = 1;
    int count = 6000;
    float brightest = 8.0f;
    /** Where stars may be, 0..1. */
    std::function<float (Vec2 place)> density = [] (Vec2) { return 1.0f; };
    /** How much of a star's light comes through, 0..1. */
    std::function<float (Vec2 place)> clearness = [] (Vec2) { return 1.0f; };
};

/** Adds stars of many sizes and of the colours that stars have. */
void addStars (Canvas&, const StarField&);

/** Adds one bright star with the four rays of a telescope. */
void addBrightStar (Canvas&, Vec2 place, float size, Vec3 light);

/** Gas and dust in front of the viewer, lit by a star in its midst.

    Places in it run from -1 to 1 down the picture and from 0 to the depth away from the viewer.
*/
struct Nebula
{
    std::function<float (Vec3 place)> density;
    Vec3 star;
    Vec3 starlight;
    /** What the gas glows with by itself, by its place and the starlight that reaches it, 0..1. */
    std::function<Vec3 (Vec3 place, float reached)> glow;
    Vec3 dust { 0.8f, 0.62f, 0.5f }; // what the dust throws back
    float opacity = 6.0f;
    float depth = 1.6f;
    int layers = 44;
};

/** Renders the nebula over what lies behind it. */
Canvas renderNebula (const Nebula&, const Canvas& behind);

} // namespace halcyne::paint
