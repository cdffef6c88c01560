// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "resources/Pictures.h"
#include "tools/paint/Picture.h"

namespace halcyne::paint
{

using namespace resources::pictures;

inline constexpr Vec2 backdropCentre { backdropWidth * 0.5f, backdropHeight * 0.5f };

/** Backdrops are composed in places that run from -1 to 1 down the picture, with 0 in its middle. */
inline Vec2 fromCentre (Vec2 pixel)
{
    return (pixel - backdropCentre) / backdropCentre.y;
}
inline Vec2 toPixel (Vec2 place)
{
    return place * backdropCentre.y + backdropCentre;
}

} // namespace halcyne::paint
