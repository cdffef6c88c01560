// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/Picture.h"

namespace halcyne::paint
{

/** Noise of less than a grey step's visibility, without which smooth shadows would show their 256 steps. */
static Vec3 grain (int x, int y, float strength)
{
    // The grain hangs on the pixel's place alone, so the same canvas gives the same picture each
    // time it is painted.
    const auto bits = hash (x, y, 5);
    // The difference of two draws from 0..1 lies in -1..1 and gathers around 0, so grain does not
    // shift the mean brightness. Each call uses its seed and the next, which is why the seeds
    // below go up by twos.
    const auto triangle = [] (std::uint32_t seed) { return toUnit (hash (seed)) - toUnit (hash (seed + 1)); };
    const float shared = triangle (bits);
    return Vec3 { shared + 0.3f * triangle (bits + 2), shared, shared + 0.3f * triangle (bits + 4) } * strength;
}

static juce::Image convert (const Canvas& canvas, float grainSteps, const std::function<Vec3 (Vec3)>& toScreen)
{
    juce::Image image (juce::Image::RGB, canvas.getWidth(), canvas.getHeight(), false, juce::SoftwareImageType());
    juce::Image::BitmapData bitmap (image, juce::Image::BitmapData::writeOnly);

    forEachRow (canvas.getHeight(),
                [&] (int y) {
                    for (int x = 0; x < canvas.getWidth(); ++x)
                    {
                        const auto value = toScreen (canvas.at (x, y)) * 255.0f + grain (x, y, grainSteps);
                        // Half a step is added because the cast cuts off the fraction, and the
                        // clamp comes before the cast because grain can push a value past either
                        // end: 254.7 becomes 255.2 and then 255.
                        const auto byte = [] (float v) { return (juce::uint8) std::clamp (v + 0.5f, 0.0f, 255.0f); };
                        bitmap.setPixelColour (x, y, juce::Colour (byte (value.x), byte (value.y), byte (value.z)));
                    }
                });

    return image;
}

juce::Image develop (const Canvas& canvas, float exposure)
{
    // The usual fit of a film's response.
    const auto film = [] (float v) { return clamp01 (v * (2.51f * v + 0.03f) / (v * (2.43f * v + 0.59f) + 0.14f)); };
    return convert (canvas, 1.6f,
                    [&] (Vec3 light) {
                        // Light of 1 at exposure 1 enters the curve as 0.6 and leaves it at about
                        // 0.67. The curve passes 1 near 7.2, that is at light of about 12, and
                        // clamp01 holds it there.
                        light *= exposure * 0.6f;
                        return toDisplay (Vec3 { film (light.x), film (light.y), film (light.z) });
                    });
}

juce::Image print (const Canvas& canvas)
{
    return convert (canvas, 0.7f, [] (Vec3 light) { return toDisplay (light); });
}

} // namespace halcyne::paint
