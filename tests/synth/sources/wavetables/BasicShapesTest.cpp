// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/BasicShapes.h"

#include <gtest/gtest.h>

#include <complex>
#include <numbers>

using namespace halcyne;

namespace
{
// Checks the band-limited basic shapes against ideal curves, against their own harmonics and
// against a second way of reading them. drawShape supplies the ideal curve for a shape number,
// which the first test compares with a ShapeReader. The second test measures the harmonics that
// sampleShape leaves, and the third compares ShapeReader::render with single reads.
constexpr double twoPi = 2.0 * std::numbers::pi;

/** The shapes as they are drawn, over one cycle and at its end. */
double drawShape (int shape, double x)
{
    const double triangle = x < 0.25   ? 4.0 * x
                            : x < 0.75 ? 2.0 - 4.0 * x
                                       : 4.0 * x - 4.0;
    double parabolic = 0.0;

    for (int k = 1; k < 200 && shape == 7; ++k)
        parabolic += std::sin (twoPi * k * x) / (k * k) / 1.01494;

    // The index is the shape number, so shape must lie between 0 and 7 and the order here must
    // match the library's numbering.
    const double values[] { std::sin (twoPi * x),
                            1.0 - 2.0 * x,
                            2.0 * x - 1.0,
                            triangle,
                            x < 0.5 ? 1.0 : -1.0,
                            x < 0.25 ? 1.5 : -0.5,
                            std::clamp (5.0 * triangle, -1.0, 1.0),
                            parabolic };
    return values[shape];
}
} // namespace

TEST (BasicShapes, areTheirDrawingsAtEveryWidth)
{
    constexpr int numPoints = 400;

    for (int shape = 0; shape < numBasicShapes; ++shape)
    {
        for (const float width : { 1.0f, 0.9999f, 0.5f, 0.3f })
        {
            const ShapeReader reader (getBandLimitedTables(), shape, width, pickShapeMipLevels (20.0f));
            double sum = 0.0, sumOfSquares = 0.0, offset = 0.0;

            for (int i = 0; i < numPoints; ++i)
            {
                const double phase = (i + 0.5) / numPoints;
                // The drawing fills the first part of the cycle, then holds its end value.
                // Subtracting 3 checks that whole cycles make no difference, even below zero.
                const double error = reader (phase - 3.0) - drawShape (shape, std::min (1.0, phase / width));
                sum += error;
                sumOfSquares += error * error;
                offset += reader (phase);
            }

            // A constant error is ignored because the reader's output is centred and the drawing
            // is not: shape 1 at width 0.5 averages -0.5, which leaves an error of 0.5 but no
            // spread.
            const double spread = std::sqrt (std::abs (sumOfSquares / numPoints - std::pow (sum / numPoints, 2.0)));
            // Shapes 1, 2, 4 and 5 have jumps, which a band-limited curve can't follow, hence
            // their wider limit.
            EXPECT_LT (spread, shape % 3 == 0 || shape == 7 ? 0.006 : 0.04) << getBasicShapeName (shape) << " " << width;
            EXPECT_NEAR (offset / numPoints, 0.0, 0.005) << getBasicShapeName (shape) << " " << width;
        }
    }
}

TEST (BasicShapes, haveNothingAboveTheBandAndFadeOutWhenNarrow)
{
    constexpr int numPoints = 512;
    const auto pick = pickShapeMipLevels (1500.0f);

    for (int shape = 0; shape < numBasicShapes; ++shape)
    {
        for (const float width : { 1.0f, 0.6f, 0.05f, 0.00001f })
        {
            for (int harmonic = 15; harmonic < 30; ++harmonic)
            {
                std::complex<double> sum;

                // Correlates one cycle with one harmonic, scaled so that the magnitude is its
                // amplitude.
                for (int i = 0; i < numPoints; ++i)
                    sum += (double) sampleShape (getBandLimitedTables(), shape, width, (double) i / numPoints, pick)
                           * std::polar (2.0 / numPoints, twoPi * harmonic * i / numPoints);

                ASSERT_LT (std::abs (sum), 0.001) << getBasicShapeName (shape) << " " << width;
            }
        }

        EXPECT_NEAR (sampleShape (getBandLimitedTables(), shape, 0.00001f, 0.0, pick), 0.0f, 0.001f);
        EXPECT_EQ (sampleShape (getBandLimitedTables(), shape, 0.0f, 0.3, pick), 0.0f);
    }
}

TEST (BasicShapes, aRunIsWhatItsSamplesAreOneByOne)
{
    std::array<CyclePhase, 101> phases;
    std::array<float, phases.size()> run;

    for (size_t i = 0; i < phases.size(); ++i)
        phases[i] = (double) i * 0.0317 - 1.0e-6;

    for (int shape = 0; shape < numBasicShapes; ++shape)
    {
        for (const float width : { 1.0f, 0.6f, 0.05f, 0.002f, 0.0f })
        {
            const ShapeReader reader (getBandLimitedTables(), shape, width, pickShapeMipLevels (100.0f));
            // Ones reveal samples that render skips or adds to, especially at width 0.
            run.fill (1.0f);
            reader.render (phases.data(), run);

            // The limit is 1e-6 at width 1 and 5e-4 at 0.002; the floor avoids dividing by zero.
            for (size_t i = 0; i < run.size(); ++i) // steep slopes magnify rounding
                ASSERT_NEAR (run[i], reader (phases[i]), 1.0e-6f / std::max (width, 0.001f)) << getBasicShapeName (shape) << " " << width;
        }
    }
}
