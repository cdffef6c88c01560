// SPDX-License-Identifier: AGPL-3.0-or-later
#include "resources/Pictures.h"
#include "resources/paint/Picture.h"

namespace halcyne::paint
{

using namespace resources::pictures;

// Pairs every file name of a backdrop set with a function that paints it from warped noise.
// Nothing is painted while the list is built: each function keeps copies of the set, the ramp and
// its index for later. topologyBackdrops() supplies the set and the colours.
static Pictures plain (const BackdropSet& set, Ramp ramp)
{
    Pictures result;

    for (int i = 0; i < set.count; ++i)
        result.push_back ({ set.fileName (i),
                            [=]
                            {
                                Canvas canvas (backdropWidth, backdropHeight);
                                canvas.shade (
                                    [&] (Vec2 p)
                                    {
                                        // The index moves each picture 7.7 further through the
                                        // noise, so that no two of a set look alike.
                                        const Vec3 place { p.x / 500.0f, p.y / 500.0f, 7.7f * (float) i };
                                        const float warp = fractal (place, 3);
                                        // The first noise shifts the place at which the second is
                                        // read, which bends its shapes; a second noise of 0.2
                                        // gives 0.64 on the ramp.
                                        return ramp (0.5f + 0.7f * fractal (place + Vec3 { 2.0f * warp, warp, 0.0f }, 4));
                                    },
                                    1);
                                return develop (canvas);
                            } });

    return result;
}

Pictures topologyBackdrops()
{
    return plain (backdropSets[0], { { 0.0f, 0x05070f }, { 0.6f, 0x14304a }, { 1.0f, 0x2a8a90 } });
}

} // namespace halcyne::paint
