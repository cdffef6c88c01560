// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

#include <algorithm>
#include <cmath>

namespace halcyne
{

/** Lambert's continued fraction for tanh, cut off after its seventh term. */
struct TanhFraction
{
    static constexpr float flatFrom = 4.97f; // where it reaches 1

    template <typename Sample>
    static forcedinline std::pair<Sample, Sample> at (Sample x) noexcept
    {
        const Sample x2 = x * x, x4 = x2 * x2;
        return { x * (x2 * 17325.0f + 135135.0f + x4 * (x2 + 378.0f)), x2 * 62370.0f + 135135.0f + x4 * (x2 * 28.0f + 3150.0f) };
    }
};

/** A tanh for every sample: within 0.0001 of the real one, and made of arithmetic only. */
inline float fastTanh (float x) noexcept
{
    const auto [dividend, divisor] = TanhFraction::at (std::clamp (x, -TanhFraction::flatFrom, TanhFraction::flatFrom));
    return dividend / divisor;
}

forcedinline StereoSample fastTanh (StereoSample x) noexcept
{
    const StereoSample lowest (-TanhFraction::flatFrom), highest (TanhFraction::flatFrom);
    const auto [dividend, divisor] = TanhFraction::at (StereoSample::min (highest, StereoSample::max (lowest, x)));
    return divided (dividend, divisor);
}

inline constexpr float softClipCleanUpTo = 0.9f;

/** Keeps feedback loops within -1..1 and leaves alone what is not near there. */
inline float softClip (float x) noexcept
{
    constexpr float rest = 1.0f - softClipCleanUpTo;
    const float level = std::abs (x);

    if (level <= softClipCleanUpTo)
        return x;

    return std::copysign (softClipCleanUpTo + rest * fastTanh ((level - softClipCleanUpTo) / rest), x);
}

} // namespace halcyne
