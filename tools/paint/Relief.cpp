// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/Relief.h"

namespace halcyne::paint
{

// Samples a height function into a canvas of levels, softens it, and then lights each pixel by its
// slope, the shadow cast on it and how deep it lies. All three are read from the softened levels,
// including those of neighbouring pixels, so that canvas has to be finished before the lighting
// starts. Both functions of the relief have to be set, and both are given places in units, while
// the blurs, depth and shadow steps are scaled by fineness into pixels.
Canvas carve (const Relief& relief, int width, int height)
{
    const float fineness = relief.fineness, depth = relief.depth * fineness;
    // The picture's y grows downwards, so negative x and y mean the upper left. The z axis points
    // at the viewer.
    const auto lamp = normalised (Vec3 { -0.55f, -0.75f, 0.8f });
    const auto between = normalised (lamp + Vec3 { 0.0f, 0.0f, 1.0f }); // the lamp and the viewer

    Canvas levels (width, height);
    levels.shade (
        [&] (Vec2 p) {
            const float level = relief.height (p / fineness + relief.origin);
            return Vec3 { level, level, level };
        },
        3);
    levels = levels.blurred (0.35f * fineness);
    const auto around = levels.blurred (9.0f * fineness);

    const auto levelAt = [&] (Vec2 place) { return levels.sample (place).x; };

    // How much of the lamp is hidden behind higher ground.
    const auto shadowAt = [&] (Vec2 p, float level) {
        constexpr int steps = 10;
        float shadow = 0.0f;

        for (int i = 1; i <= steps; ++i)
        {
            const float away = 0.8f * (float) i * fineness;
            // Ground shades this place only if it rises above the line to the lamp, which climbs
            // with the distance. At the tenth step and a depth of 16 it has to stand more than
            // 0.275 higher. Fineness cancels out in away / depth.
            const float above = levelAt (p + Vec2 { lamp.x, lamp.y } * away) - level - 0.55f * away / depth;
            // Nearer ground shades more: the weight falls from 0.93 at the first step to 0.3 at
            // the last.
            shadow = std::max (shadow, smoothstep (0.0f, 0.16f, above) * (1.0f - 0.07f * (float) i));
        }

        return shadow;
    };

    Canvas result (width, height);
    result.change (
        [&] (Vec2 p, Vec3) {
            const float level = levelAt (p);
            const Vec2 slope { levelAt (p + Vec2 { 1.0f, 0.0f }) - levelAt (p - Vec2 { 1.0f, 0.0f }),
                               levelAt (p + Vec2 { 0.0f, 1.0f }) - levelAt (p - Vec2 { 0.0f, 1.0f }) };
            // The differences span two pixels, hence the half.
            const auto normal = normalised (Vec3 { -slope.x * depth * 0.5f, -slope.y * depth * 0.5f, 1.0f });
            const float hollow = clamp01 (around.sample (p).x - level);
            // A hollow is a place lower than its surroundings. The cap at 0.6 lets it take away at
            // most 54 percent of the light.
            const float open = (1.0f - 0.45f * shadowAt (p, level)) * (1.0f - 0.9f * std::min (hollow, 0.6f));
            // Dividing by lamp.z makes flat ground exactly 1, so only slopes become lighter or
            // darker than the glass's usual tone.
            const float facing = std::max (0.0f, dot (normal, lamp)) / lamp.z;
            const float sheen = 0.05f * std::pow (std::max (0.0f, dot (normal, between)), 48.0f) * (0.3f + level);
            return relief.glass (p / fineness + relief.origin, level)
                       * ((0.30f + 0.62f * facing) * open * (0.75f + 0.45f * level))
                   + Vec3 { sheen, sheen, sheen } * open;
        });

    return result;
}

} // namespace halcyne::paint
