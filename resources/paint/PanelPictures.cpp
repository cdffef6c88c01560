// SPDX-License-Identifier: AGPL-3.0-or-later
#include "resources/Pictures.h"
#include "resources/paint/Picture.h"

namespace halcyne::paint
{

using namespace resources::pictures;

// Makes the pictures of the preset categories and the panels as vertical blends of two colours,
// each painted only when its function is called. Both lists below pass their names, pixel sizes
// and colours through this one function.
static Picture plain (std::string_view name, int width, int height, std::uint32_t top, std::uint32_t bottom)
{
    return { std::string (name),
             [=]
             {
                 Canvas canvas (width, height);
                 // The top row gets the top colour; in a picture 320 high, y = 160 lies halfway to
                 // the bottom one.
                 canvas.shade ([=] (Vec2 p) { return blend (rgb (top), rgb (bottom), p.y / (float) height); }, 1);
                 return print (canvas);
             } };
}

Pictures presetPictures()
{
    Pictures result;

    for (const auto name : presetCategories)
        result.push_back (plain (name, 2560, 320, 0x8fb8c8, 0xb8a0c8));

    return result;
}

Pictures panelPictures()
{
    // Where both colours are the same, as for the logo and the icon, the blend becomes a flat
    // area.
    return { plain (synthPanel, 1574, 591, 0x1c212c, 0x11141c),
             plain (particlePanel, 1574, 591, 0xeaf3f6, 0xd6e6ec),
             plain (exciterPanel, 1944, 904, 0xfffbf0, 0xf8ecc8),
             plain (alertFrame, 1574, 591, 0x1d2442, 0x161b34),
             plain (footerLogo, 190, 36, 0x000000, 0x000000),
             plain (keyboardIcon, 347, 185, 0x2fa8a0, 0x2fa8a0),
             plain (supermassiveVisualiser, 2000, 333, 0x0a2a24, 0x103a4a) };
}

} // namespace halcyne::paint
