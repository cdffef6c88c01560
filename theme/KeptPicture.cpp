// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/KeptPicture.h"

namespace halcyne
{

// Looks for a finished picture in the shared image cache, has it painted if there is none, and
// draws it at the area's place. The painting is done at the screen's physical scale, so a new
// scale means a new picture.
void drawKeptPicture (juce::Graphics& g,
                      juce::Rectangle<float> area,
                      const juce::String& name,
                      const std::function<void (juce::Graphics&)>& paint)
{
    const float scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    const auto pixels = (area.withZeroOrigin() * scale).getSmallestIntegerContainer();
    const auto toPixels = juce::AffineTransform::translation (-area.getPosition()).scaled (scale);

    if (pixels.isEmpty())
        return;

    // The key holds the size but not the position, so equal things in different places share a
    // picture.
    const auto key = (name + area.withZeroOrigin().toString() + " at " + juce::String (scale)).hashCode64();
    auto picture = juce::ImageCache::getFromHashCode (key);

    if (picture.isNull())
    {
        picture = juce::Image (juce::Image::ARGB, pixels.getWidth(), pixels.getHeight(), true);
        juce::Graphics onPicture (picture);
        // Moves the area's corner to the picture's origin: at scale 2 an area at (10, 20) has its
        // point (11, 20) painted at pixel (2, 0).
        onPicture.addTransform (toPixels);
        paint (onPicture);
        juce::ImageCache::addImageToCache (picture, key);
    }

    // Images are drawn with the opacity of the current colour, so it has to be opaque.
    g.setColour (juce::Colours::black);
    g.drawImageTransformed (picture, toPixels.inverted());
}

} // namespace halcyne
