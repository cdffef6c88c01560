// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/SpectrumGlow.h"

#include "theme/FrequencyAxis.h"

#include <algorithm>

namespace halcyne
{

namespace
{
// Paints the brightness of one spectrum into columns of pixels, either as a glowing bar at every
// column or as a flame at every marked peak. Both drawing methods clear the columns first, so each
// call replaces the picture before it. Overlapping shapes keep the brighter value instead of
// adding up, which holds the pixels within 0 to 255.
constexpr float lastBin = SpectrumGlow::numBins - 1, lastColumn = SpectrumGlow::width - 1;
constexpr int glowReach = 16, flameReach = 9;

/** A Gaussian bell across a bar, in 256ths. */
const auto glowAcross = [] {
    // The 32 entries run from 64 at the left end to 256 in the middle, at index 16.
    constexpr float deviation = 0.6f * glowReach;
    std::array<std::uint16_t, 2 * glowReach> bell;

    for (int i = 0; i < (int) bell.size(); ++i)
        bell[(size_t) i] = (std::uint16_t) std::lround (256.0f * std::exp (-0.5f * std::pow ((float) (i - glowReach) / deviation, 2.0f)));

    return bell;
}();
} // namespace

void SpectrumGlow::drawMountains (const Levels& levels, float binsPerHz) noexcept
{
    std::ranges::fill (columns, Column {});

    for (int x = 0; x < width; ++x)
    {
        const float place = (float) x / lastColumn, bin = FrequencyAxis::at (place) * binsPerHz;

        // The columns further right lie at still higher frequencies, so they stay dark too. Below
        // this limit the upper neighbour read for the interpolation exists.
        if (bin >= lastBin) // at a low sample rate
            return;

        const auto below = (size_t) bin;
        // Raises the highs, which are mostly weaker: a factor of 1 at the left edge, about 3.2 in
        // the middle and 10 at the right.
        const float trebleLift = std::pow (10.0f, place);
        drawBar (x, height * std::min (trebleLift * std::lerp (levels[below], levels[below + 1], bin - (float) below), 1.0f));
    }
}

void SpectrumGlow::drawBar (int x, float barHeight) noexcept
{
    // Written as a negation so that a NaN is turned away as well.
    if (! (barHeight >= 1.0f))
        return;

    const int top = height - (int) std::ceil (barHeight);
    std::array<std::uint16_t, height> bar;

    for (int y = top; y < height; ++y)
    {
        const float depth = (float) (y - top) / barHeight;
        // The cube keeps the upper part dim: halfway down the bar it is 31 of 255.
        bar[(size_t) y] = (std::uint16_t) (255.0f * depth * depth * depth);
    }

    for (int each = std::max (x - glowReach, 0); each < std::min (x + glowReach, width); ++each)
    {
        const std::uint16_t glow = glowAcross[(size_t) (each - x + glowReach)];
        auto* pixels = columns[(size_t) each].data();

        // The product is at most 255 * 256 = 65280 and fits into 16 unsigned bits. A bar of 200
        // under a glow of 64 gives 50.
        for (int y = top; y < height; ++y)
            pixels[y] = std::max (pixels[y], (std::int16_t) ((std::uint16_t) (bar.data()[y] * glow) >> 8));
    }
}

void SpectrumGlow::drawFlames (const Levels& levels, float binsPerHz) noexcept
{
    constexpr float faintest = 0.01f, leastShareOfHighest = 0.2f, heightPerLevel = 2.5f * height;
    const FrequencyAxis axis { 0.0f, lastColumn };
    // The outermost bins are left out, as a peak is compared with both of its neighbours.
    const float highest = *std::max_element (levels.begin() + 1, levels.end() - 1);
    std::ranges::fill (columns, Column {});

    for (size_t k = 1; k < numBins - 1 && highest >= faintest; ++k)
    {
        const float level = levels[k];

        // A peak needs a fifth of the highest level and at least two pixels of height. At 365
        // pixels per unit, a level of 0.1 makes a flame of 37 pixels, and 0.4 fills the height.
        if (level >= std::max ({ leastShareOfHighest * highest, levels[k - 1], levels[k + 1], 2.0f / heightPerLevel }))
            drawFlame (std::clamp (axis.xOf ((float) k / binsPerHz), 0.0f, lastColumn),
                       std::min ((int) std::ceil (level * heightPerLevel), height));
    }
}

/** Widest and brightest at its foot. */
void SpectrumGlow::drawFlame (float x, int flameHeight) noexcept
{
    for (int row = 0; row < flameHeight; ++row)
    {
        // From 0 at the tip to 1 at the foot. The lower limit avoids 0 / 0 for a flame of a single
        // row. The deviation grows to 2.5, so 3.5 of them are 8.75 pixels and fit into flameReach.
        const float depth = (float) row / (float) std::max (flameHeight - 1, 1), deviation = 1.0f + 1.5f * depth;

        for (int each = std::max ((int) x - flameReach, 0); each < std::min ((int) x + flameReach, width); ++each)
        {
            const float distance = ((float) each - x) / deviation;
            auto& pixel = columns[(size_t) each][(size_t) (height - flameHeight + row)];

            // The bell can only darken, so the exponential is skipped where the pixel is already
            // as bright. Beyond 3.5 deviations the value would round down to 0 anyway.
            if (const float brightest = 255.0f * depth * depth; brightest > pixel && std::abs (distance) < 3.5f)
                pixel = std::max (pixel, (std::int16_t) (brightest * std::exp (-0.5f * distance * distance)));
        }
    }
}

} // namespace halcyne
