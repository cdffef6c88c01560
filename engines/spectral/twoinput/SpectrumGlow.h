// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

namespace halcyne
{

/** The brightness of one source in the picture of two spectra, 0 to 255 for each pixel.

    It is kept column by column, the way its shapes stand, and in 16 bits, in which processors multiply many at once.
*/
class SpectrumGlow
{
public:
    static constexpr int width = 1500, height = 146, numBins = 1024;

    using Levels = std::array<float, numBins>; // 0..1
    using Column = std::array<std::int16_t, height>;

    /** A glowing bar for each column of a logarithmic axis, dark at its top. */
    void drawMountains (const Levels&, float binsPerHz) noexcept;

    /** A thin flame on each of the higher peaks. */
    void drawFlames (const Levels&, float binsPerHz) noexcept;

    const Column& operator[] (int x) const noexcept { return columns[(size_t) x]; }

private:
    void drawBar (int x, float barHeight) noexcept;
    void drawFlame (float x, int flameHeight) noexcept;

    std::vector<Column> columns { width };
};

} // namespace halcyne
