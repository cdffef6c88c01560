// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <optional>

namespace halcyne
{

/** The keys that a source answers to, and how loud. Layers with different zones split the keyboard or fade into each other. */
struct KeyZone
{
    enum class Mode
    {
        flat,
        loudLow,
        loudHigh
    };

    int low = 0, high = 127;
    Mode mode = Mode::flat;

    /** Nothing for a note outside the zone. */
    std::optional<float> gainOf (int note) const noexcept
    {
        if (note < low || note > high)
            return {};

        if (mode == Mode::flat || low == high)
            return 1.0f;

        const float place = (float) (note - low) / (float) (high - low);
        return mode == Mode::loudLow ? 1.0f - place : place;
    }
};

} // namespace halcyne
