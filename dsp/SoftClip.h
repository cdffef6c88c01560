// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <cmath>

namespace halcyne
{

/** A tanh for every sample: within 0.0001 of the real one, and made of arithmetic only. */
inline float fastTanh (float x) noexcept
{
    constexpr float flatFrom = 4.97f; // where the fraction reaches 1
    x = std::clamp (x, -flatFrom, flatFrom);
    const float x2 = x * x;
    return x * (135135.0f + x2 * (17325.0f + x2 * (378.0f + x2)))
           / (135135.0f + x2 * (62370.0f + x2 * (3150.0f + x2 * 28.0f)));
}

/** Keeps feedback loops within -1..1 and leaves alone what is not near there. */
inline float softClip (float x) noexcept
{
    constexpr float cleanUpTo = 0.9f;
    constexpr float rest = 1.0f - cleanUpTo;
    const float level = std::abs (x);

    if (level <= cleanUpTo)
        return x;

    return std::copysign (cleanUpTo + rest * fastTanh ((level - cleanUpTo) / rest), x);
}

} // namespace halcyne
