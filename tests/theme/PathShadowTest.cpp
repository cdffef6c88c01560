// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/PathShadow.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// The same path shadow is drawn once by the framework and once by drawPathShadow, and the two
// pictures must agree in each pixel.
TEST (PathShadow, looksAsTheFrameworkDrawsIt)
{
    const juce::DropShadow shadow (juce::Colours::orange, 5, { 3, -2 });
    juce::Path path;
    path.addEllipse (20.3f, 30.7f, 17.5f, 11.0f);

    const auto draw = [] (auto&& drawing) {
        juce::Image image (juce::Image::ARGB, 160, 160, true);
        juce::Graphics g (image);
        // At double scale a shadow with its blur or offset in unscaled pixels would differ from
        // the framework's.
        g.addTransform (juce::AffineTransform::scale (2.0f));
        drawing (g);
        return image;
    };

    const auto expected = draw ([&] (auto& g) { shadow.drawForPath (g, path); });
    const auto actual = draw ([&] (auto& g) { drawPathShadow (g, path, shadow); });

    for (int y = 0; y < expected.getHeight(); ++y)
        for (int x = 0; x < expected.getWidth(); ++x)
            ASSERT_EQ (actual.getPixelAt (x, y), expected.getPixelAt (x, y)) << x << ", " << y;
}
} // namespace
