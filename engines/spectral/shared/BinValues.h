// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SpectrumMath.h"

#include <algorithm>
#include <array>
#include <span>

namespace halcyne
{

/** One number for each bin of a frame of up to 4096 samples. */
using BinValues = std::array<float, 2049>;

/** Moves every value to ratio times its bin. What would come from beyond the last bin is 0. */
inline void stretchBins (std::span<const float> source, float ratio, float* result) noexcept
{
    const auto at = [source] (size_t bin) { return bin < source.size() ? source[bin] : 0.0f; };

    for (size_t k = 0; k < source.size(); ++k)
    {
        const float position = (float) k / ratio;
        const auto below = (size_t) (int) position;
        result[k] = at (below) + (position - (float) below) * (at (below + 1) - at (below));
    }
}

/** Keeps logarithms and quotients of magnitudes finite. */
inline constexpr float tinyMagnitude = 1.0e-12f;

/** first^(1 - share) * second^share, bin by bin. The result may overwrite either. */
inline void blendGeometrically (std::span<const float> first, const float* second, float share, float* result) noexcept
{
    BinValues levels, secondLevels;
    spectrum::logarithms (first, tinyMagnitude, levels.data());
    spectrum::logarithms ({ second, first.size() }, tinyMagnitude, secondLevels.data());

    for (size_t k = 0; k < first.size(); ++k)
        levels[k] += share * (secondLevels[k] - levels[k]);

    spectrum::exponentials ({ levels.data(), first.size() }, result);
}

/** Where the parabola through three neighbouring values has its vertex, counted from the middle one: -0.5 to 0.5. */
inline float vertexOffset (float before, float middle, float after) noexcept
{
    const float curvature = before - 2.0f * middle + after;
    return std::abs (curvature) > 1.0e-12f ? std::clamp (0.5f * (before - after) / curvature, -0.5f, 0.5f) : 0.0f;
}

/** The natural logarithm of a gain of 1 dB. */
inline constexpr float nepersPerDecibel = 0.115129255f;

} // namespace halcyne
