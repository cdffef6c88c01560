// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/PicturePixels.h"

namespace halcyne
{

juce::Point<float> getOffsetToPixel (const juce::Component& component, juce::Point<float> point, float scale)
{
    const auto* window = component.getTopLevelComponent();
    const auto inWindow = window->getLocalPoint (&component, point);
    // Measures how long one unit of the component is in the window, so that any scaling between
    // the two cancels out below.
    const float windowUnits = inWindow.getDistanceFrom (window->getLocalPoint (&component, point.translated (1.0f, 0.0f)));

    // Written this way round, the test also catches NaN.
    if (! (windowUnits > 0.0f))
        return {};

    const auto pixel = inWindow * (scale / windowUnits);
    // At a scale of 2, a point at pixel 10.3 gives (10 - 10.3) / 2 = -0.15 units.
    return (juce::Point<float> (std::round (pixel.x), std::round (pixel.y)) - pixel) / scale;
}

juce::Image halveDownTo (juce::Image image, int width)
{
    // For a width of 100, 512 becomes 256, then 128, and stops there: the result is never narrower
    // than asked for, unless the picture already was.
    while (image.getWidth() >= 2 * width && image.getHeight() >= 2)
        image = image.rescaled (image.getWidth() / 2, image.getHeight() / 2);

    return image;
}

} // namespace halcyne
