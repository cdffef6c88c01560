// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cmath>

namespace halcyne
{

/** A logarithmic axis from 20 Hz to 20 kHz across a picture. */
struct FrequencyAxis
{
    static constexpr float lowest = 20.0f;
    static constexpr float highest = 20000.0f;

    float left = 0.0f;
    float width = 1.0f;

    float xOf (float frequency) const noexcept
    {
        return left + width * std::log (frequency / lowest) / std::log (highest / lowest);
    }

    /** The frequency at a share of the axis, 0..1. */
    static float at (float proportion) noexcept { return lowest * std::pow (highest / lowest, proportion); }
};

} // namespace halcyne
