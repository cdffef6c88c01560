// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tools/paint/Colour.h"
#include "tools/paint/Noise.h"

#include <functional>
#include <vector>

namespace halcyne::paint
{

/** Calls the function for every row, spread over the processor's cores. */
void forEachRow (int height, const std::function<void (int row)>&);

/** A picture of linear light without an upper limit. */
class Canvas
{
public:
    Canvas (int widthToUse, int heightToUse)
        : width (widthToUse), height (heightToUse), pixels ((std::size_t) width * (std::size_t) height)
    {}

    int getWidth() const { return width; }
    int getHeight() const { return height; }

    Vec3& at (int x, int y) { return pixels[(std::size_t) y * (std::size_t) width + (std::size_t) x]; }
    const Vec3& at (int x, int y) const { return pixels[(std::size_t) y * (std::size_t) width + (std::size_t) x]; }

    /** The light between the pixels' centres, which stand at halves. The edge goes on for ever. */
    Vec3 sample (Vec2 place) const;

    /** Changes every pixel by a function of its centre and its light. */
    template <typename Function>
    void change (const Function& function)
    {
        forEachRow (height,
                    [&] (int y) {
                        for (int x = 0; x < width; ++x)
                            at (x, y) = function (Vec2 { (float) x + 0.5f, (float) y + 0.5f }, at (x, y));
                    });
    }

    /** Fills the canvas from a function of the place. Pixels that differ from their neighbours are made again from
        several places each, so that edges are smooth. */
    void shade (const std::function<Vec3 (Vec2)>&, int samplesAcross = 3);

    /** Adds light to the four pixels around the place. */
    void splat (Vec2 place, Vec3 light);

    Canvas blurred (float radius) const;
    Canvas resized (int newWidth, int newHeight) const;

    /** Lets bright light spill over its surroundings, as it does in a lens. */
    void bloom (float amount, float reach = 1.0f);

private:
    Canvas halved() const;
    std::vector<char> findEdges() const;

    int width, height;
    std::vector<Vec3> pixels;
};

} // namespace halcyne::paint
