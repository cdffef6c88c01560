// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/Curves.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Spectrum bins are read for narrow and wide columns of a display, and a function is turned into a
// path with few points. Both must thin out or smooth their data without losing a narrow peak.
TEST (Curves, readASpectrumWithoutStepsAndWithoutLosingAPeak)
{
    constexpr std::array bins { -60.0f, -60.0f, -20.0f, -40.0f, -60.0f, -60.0f };
    constexpr float column = 0.02f;
    float before = bins[1];

    // From bin 1 to bin 2 the level climbs 40 dB in about twenty steps, some 2 dB each, so each
    // column has to rise, and by less than 5.
    for (float bin = 1.05f; bin < 2.0f; bin += 0.05f)
    {
        const float level = readSpectrumColumn (bins, bin, bin + column);
        EXPECT_GT (level, before) << bin;
        EXPECT_LT (level, before + 5.0f) << bin;
        before = level;
    }

    // A column that spans several bins takes the loudest of them, and one beyond the last bin
    // repeats that bin.
    EXPECT_EQ (readSpectrumColumn (bins, 0.5f, 4.5f), -20.0f);
    EXPECT_EQ (readSpectrumColumn (bins, 0.4f, 0.6f), -60.0f) << "no dip before the rise";
    EXPECT_EQ (readSpectrumColumn (bins, 80.0f, 90.0f), -60.0f);
}

TEST (Curves, leaveOutOnlyPointsThatNobodyWouldMiss)
{
    // The value at exactly 0.5 is a spike one point wide on an otherwise smooth curve. Thinning by
    // regular steps could miss it, yet the path has to pass within 0.1 of it at x = 500.
    const auto yAt = [] (float place) { return juce::exactlyEqual (place, 0.5f) ? 0.0f : 100.0f + 50.0f * std::sin (6.0f * place); };
    const auto curve = makeCurve ({ 1000.0f, 200.0f }, yAt);
    int numPoints = 0;

    for (juce::Path::Iterator piece (curve); piece.next();)
        ++numPoints;

    EXPECT_LT (numPoints, 100);

    for (int x = 0; x <= 1000; ++x)
    {
        juce::Point<float> point ((float) x, yAt ((float) x / 1000.0f)), nearest;
        curve.getNearestPoint (point, nearest);
        EXPECT_LT (nearest.getDistanceFrom (point), 0.1f) << x;
    }
}
