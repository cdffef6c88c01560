// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/LightRing.h"

namespace halcyne
{

namespace
{
/** Full light within the ring, a smooth edge, and a halo that fades out. */
float brightnessAt (float distance, float glow) noexcept
{
    // The edge rises over one pixel around distance 0, where the result is 0.5 + 0.5 * 0.42 =
    // 0.71. From half a pixel inside, the halo no longer counts.
    constexpr float haloBrightness = 0.42f;
    const float halo = juce::jmax (0.0f, 1.0f - distance / glow);
    const float edge = juce::jlimit (0.0f, 1.0f, 0.5f - distance);
    return edge + (1.0f - edge) * haloBrightness * halo * halo;
}
} // namespace

// Keeps just the pixels that light can reach. The others stay transparent, as the picture is
// cleared when made and light() doesn't touch them.
LightRing::LightRing (const Shape& s, int pictureWidth, int pictureHeight)
    : shape (s), picture (juce::Image::ARGB, pictureWidth, pictureHeight, true, juce::SoftwareImageType())
{
    constexpr float twoPi = juce::MathConstants<float>::twoPi;

    for (int y = 0; y < pictureHeight; ++y)
    {
        for (int x = 0; x < pictureWidth; ++x)
        {
            const auto offset = juce::Point<float> ((float) x + 0.5f, (float) y + 0.5f) - shape.centre;
            // Negative within the ring's width, 0 on its edge and positive outside.
            const float beside = std::abs (offset.getDistanceFromOrigin() - shape.radius) - 0.5f * shape.width;

            if (beside < shape.glow)
            {
                // With these arguments atan2 gives 0 at the top and grows clockwise. The remainder
                // folds the angle into half a turn either side of the middle.
                const float angle = std::remainder (std::atan2 (offset.x, -offset.y) - shape.middleAngle, twoPi);
                pixels.push_back ({ x, y, angle * shape.radius, beside });
            }
        }
    }
}

// Lights one arc, with fromAngle as the smaller angle, and overwrites the picture that earlier
// calls returned.
const juce::Image& LightRing::light (float fromAngle, float toAngle, const Colours& colours)
{
    const float from = (fromAngle - shape.middleAngle) * shape.radius;
    const float to = (toAngle - shape.middleAngle) * shape.radius;
    // The lower limit avoids a division by zero when the arc has no length.
    const float coloursPerPixel = (float) colours.size() / juce::jmax (1.0f, to - from);
    const juce::Image::BitmapData bitmap (picture, juce::Image::BitmapData::writeOnly);

    for (const auto& pixel : pixels)
    {
        // Negative between the two ends. For an arc from 0 to 20, a pixel at 25 is 5 beyond.
        const float beyondEnd = juce::jmax (from - pixel.along, pixel.along - to);
        // Past a corner of the arc the straight distance counts, which rounds the halo there.
        // Elsewhere the nearer edge decides.
        const float distance = pixel.beside > 0.0f && beyondEnd > 0.0f ? std::hypot (pixel.beside, beyondEnd)
                                                                       : juce::jmax (pixel.beside, beyondEnd);
        auto& target = *reinterpret_cast<juce::PixelARGB*> (bitmap.getPixelPointer (pixel.x, pixel.y));

        // Pixels out of reach are cleared, as an earlier arc may have lit them.
        if (distance >= shape.glow)
        {
            target = juce::PixelARGB();
            continue;
        }

        const int index = juce::jlimit (0, (int) colours.size() - 1, (int) ((pixel.along - from) * coloursPerPixel));
        target = colours[(size_t) index].getPixelARGB();
        // The colour is premultiplied, so this scales all four channels together.
        target.multiplyAlpha (brightnessAt (distance, shape.glow));
    }

    return picture;
}

} // namespace halcyne
