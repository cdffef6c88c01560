// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/BasicShapes.h"

#include <vector>

namespace halcyne
{

class RealFft;

enum BasicShape
{
    sineShape,
    sawShape,
    rampShape,
    triangleShape,
    squareShape,
    pulseShape,
    trapezoidShape,
    parabolicShape
};

/** The tables behind ShapeReader, each made from the Fourier series of what it holds. */
struct BandLimitedTables
{
    BandLimitedTables();

    /** The widths at which curves are kept: 0, then from the narrowest up to 1, each 4 % more than the last. */
    static constexpr int numWidths = 179;
    static constexpr double narrowestWidth = 0.001, widthStep = 1.04;

    /** A curve's table ends with its first samples once more, so that reading never has to wrap. */
    static constexpr size_t numRepeatedSamples = 2;

    /** The lowest levels all have the most harmonics that there are, and so one table. */
    static constexpr int firstOwnLevel = 3;

    template <typename Sample>
    struct Levels
    {
        const std::vector<Sample>& operator[] (int level) const noexcept { return tables[(size_t) std::max (0, level - firstOwnLevel)]; }
        std::vector<Sample>& operator[] (int level) noexcept { return tables[(size_t) std::max (0, level - firstOwnLevel)]; }

        std::array<std::vector<Sample>, numShapeLevels - firstOwnLevel> tables;
    };

    std::array<Levels<float>, numBasicShapes> whole; // each with its first sample once more at its end
    Levels<ShapeReader::CornerSample> corner;
    std::array<double, numWidths> widthGrid {};
    std::array<Levels<float>, numWidths> sineFamily, parabolicFamily;

    /** What brings the peak of these two shapes to 1 at each level. */
    std::array<float, numShapeLevels> trapezoidGain {}, parabolicGain {};

private:
    void buildWholeShapes (RealFft&, int level);
    void buildCorner (RealFft&, int level);
    void buildFamilies (RealFft&, size_t widthIndex);
};

} // namespace halcyne
