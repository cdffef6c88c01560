// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/NoiseDiscTexture.h"

namespace halcyne
{

namespace
{
/** A generator of our own, so that the grain does not depend on a library's. */
class Grain
{
public:
    // Each call advances the state, so the number a pixel gets depends on how many were drawn
    // before it.
    float next()
    {
        // The mask keeps 48 bits. Overflow in the 64-bit product is harmless, as it only loses
        // bits above those.
        state = (state * 0x5deece66dULL + 11) & 0xffffffffffffULL;
        // The upper 32 bits become a fraction. The largest ones round up to 1 as a float, so the
        // limit keeps the result below 1.
        return juce::jmin (0.99999988f, (float) (juce::uint32) (state >> 16) * 0x1p-32f);
    }

private:
    juce::uint64 state = 0xbeef1234;
};

juce::uint8 getBrightness (float radius, float noise)
{
    // The weights add up to 1, which keeps the sum within -1..1. The cosine makes about ten rings,
    // as 64 / 2π is 10.2.
    const auto grain = std::cos (64.0f * radius) * 0.55f + (2.0f * noise - 1.0f) * 0.45f;
    // Full strength up to a radius of 0.875, then down to nothing at the rim.
    const auto fade = juce::jlimit (0.0f, 1.0f, (1.0f - radius) * 8.0f);
    return (juce::uint8) juce::jlimit (0.0f, 255.0f, (grain * 0.5f + 0.5f) * 255.0f * fade);
}
} // namespace

juce::Image makeNoiseDiscTexture()
{
    constexpr int size = 256;
    constexpr auto centre = (float) size * 0.5f;

    juce::Image image (juce::Image::ARGB, size, size, true);
    juce::Image::BitmapData pixels (image, juce::Image::BitmapData::writeOnly);
    Grain grain;

    for (int y = 0; y < size; ++y)
    {
        for (int x = 0; x < size; ++x)
        {
            const auto radius = std::hypot ((float) x - centre, (float) y - centre) / centre;

            // Pixels outside the disc stay transparent, as the image was cleared when made. They
            // draw no number from the generator either.
            if (radius > 1.0f)
                continue;

            const auto value = getBrightness (radius, grain.next());
            // Four equal channels are premultiplied white, with the brightness as its opacity.
            reinterpret_cast<juce::PixelARGB*> (pixels.getPixelPointer (x, y))->setARGB (value, value, value, value);
        }
    }

    return image;
}

} // namespace halcyne
