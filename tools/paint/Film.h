// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tools/paint/Canvas.h"

#include <atomic>

namespace halcyne::paint
{

/** Gathers the light of millions of moving points.

    Light is counted in whole grains, so that the sum doesn't depend on the order in which threads add to it.
*/
class Film
{
public:
    Film (int widthToUse, int heightToUse)
        : width (widthToUse), height (heightToUse), grains ((std::size_t) width * (std::size_t) height * 3)
    {}

    /** Adds a point's light, spread over the four pixels around it. One unit is one fully lit pixel. */
    void add (Vec2 place, Vec3 light)
    {
        const int x = floorToInt (place.x - 0.5f), y = floorToInt (place.y - 0.5f);

        if (x < 0 || y < 0 || x + 1 >= width || y + 1 >= height)
            return;

        const float fx = place.x - 0.5f - (float) x, fy = place.y - 0.5f - (float) y;
        addTo (x, y, light * ((1.0f - fx) * (1.0f - fy)));
        addTo (x + 1, y, light * (fx * (1.0f - fy)));
        addTo (x, y + 1, light * ((1.0f - fx) * fy));
        addTo (x + 1, y + 1, light * (fx * fy));
    }

    Vec3 at (int x, int y) const
    {
        const auto* grain = &grains[index (x, y)];
        return Vec3 { (float) grain[0], (float) grain[1], (float) grain[2] } / grainsPerUnit;
    }

private:
    static constexpr float grainsPerUnit = 8192.0f;

    std::size_t index (int x, int y) const { return ((std::size_t) y * (std::size_t) width + (std::size_t) x) * 3; }

    void addTo (int x, int y, Vec3 light)
    {
        auto* grain = &grains[index (x, y)];
        grain[0].fetch_add ((std::uint32_t) (light.x * grainsPerUnit + 0.5f), std::memory_order_relaxed);
        grain[1].fetch_add ((std::uint32_t) (light.y * grainsPerUnit + 0.5f), std::memory_order_relaxed);
        grain[2].fetch_add ((std::uint32_t) (light.z * grainsPerUnit + 0.5f), std::memory_order_relaxed);
    }

    int width, height;
    std::vector<std::atomic<std::uint32_t>> grains;
};

} // namespace halcyne::paint
