// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/ImageStretcher.h"

#include <gtest/gtest.h>

using namespace halcyne;

// A picture of 2 by 2 pixels is stretched to 4 by 4, and the blend is checked along one row and
// one column.
TEST (ImageStretcher, blendsBetweenThePixelsInBothDirections)
{
    const juce::SoftwareImageType type;
    juce::Image small (juce::Image::RGB, 2, 2, true, type);
    small.setPixelAt (1, 0, juce::Colour (200, 0, 0));
    small.setPixelAt (1, 1, juce::Colour (200, 100, 0));

    juce::Image large (juce::Image::RGB, 4, 4, true, type);
    ImageStretcher().stretch (small, large);

    // Pixel centres are mapped, so large pixel 1 lies at 1.5 / 2 - 0.5 = 0.25 of the way, and 200
    // * 0.25 = 50. Pixels 0 and 3 fall outside the small centres and take the edge values.
    const int across[] { 0, 50, 150, 200 };
    const int down[] { 0, 25, 75, 100 };

    for (int i = 0; i < 4; ++i)
    {
        EXPECT_EQ (large.getPixelAt (i, 0).getRed(), across[i]);
        EXPECT_EQ (large.getPixelAt (3, i).getGreen(), down[i]);
    }
}
