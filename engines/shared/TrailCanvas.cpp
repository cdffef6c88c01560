// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/shared/TrailCanvas.h"

namespace halcyne
{

// Draws lines straight into the pixels of a software image and paints that image once, scaled back
// to the caller's units. Call start before each new picture: it sets the scale that addLine and
// paint share, makes a new image only when the size changes, and clears it. The scale must be
// above zero, as paint divides by it.
void TrailCanvas::start (int width, int height, float newScale)
{
    scale = newScale;
    width = std::max (1, juce::roundToInt ((float) width * scale));
    height = std::max (1, juce::roundToInt ((float) height * scale));

    if (picture.getWidth() != width || picture.getHeight() != height)
        picture = juce::Image (juce::Image::ARGB, width, height, false, juce::SoftwareImageType());

    const juce::Image::BitmapData data (picture, juce::Image::BitmapData::writeOnly);
    std::memset (data.data, 0, data.size);
}

/** Walks along the line's longer axis, u, and covers a span of the other, v, at each pixel. */
void TrailCanvas::addLine (juce::Line<float> line, float thickness, juce::Colour colour)
{
    const auto start = line.getStart() * scale, end = line.getEnd() * scale;

    // Rounding an infinity or a NaN to a pixel index has no usable result.
    if (! start.isFinite() || ! end.isFinite())
        return;

    const juce::Image::BitmapData data (picture, juce::Image::BitmapData::readWrite);
    const bool isSteep = std::abs (end.y - start.y) > std::abs (end.x - start.x);
    const auto turned = [isSteep] (juce::Point<float> p) { return isSteep ? std::pair { p.y, p.x } : std::pair { p.x, p.y }; };
    // Sorted by u, so the loop runs upwards and the divisor of the slope is not negative.
    const auto [from, to] = std::minmax ({ turned (start), turned (end) });
    const auto [uSize, vSize, uStride, vStride] = isSteep ? std::array { data.height, data.width, data.lineStride, data.pixelStride }
                                                          : std::array { data.width, data.height, data.pixelStride, data.lineStride };

    // The lower limit keeps a line of no length from dividing by zero.
    const float slope = (to.second - from.second) / std::max (to.first - from.first, 0.001f);
    const float reach = 0.5f * thickness * scale * std::sqrt (1.0f + slope * slope);
    const auto ink = colour.getPixelARGB();

    // The end is left out: u from 2 to 5 covers 2, 3 and 4, so a line that goes on from there does
    // not cover pixel 5 twice.
    for (int u = std::max (0, juce::roundToInt (from.first)); u < std::min (uSize, juce::roundToInt (to.first)); ++u)
    {
        const float middle = from.second + slope * ((float) u + 0.5f - from.first);
        const float low = std::max (0.0f, middle - reach), high = std::min ((float) vSize, middle + reach);

        if (low >= high)
            continue;

        const auto pixelAt = [&] (int v) { return reinterpret_cast<juce::PixelARGB*> (data.data + u * uStride + v * vStride); };
        const auto coverPartly = [&] (int v) {
            // Coverage in 256ths: a span from 2.25 to 4.5 gives pixel 2 192, pixel 3 full ink and
            // pixel 4 128.
            pixelAt (v)->blend (ink,
                                (juce::uint32) (int) (256.0f * (std::min (high, (float) v + 1.0f) - std::max (low, (float) v))));
        };
        // Where high equals vSize, its whole part would lie one pixel outside the picture.
        const int first = (int) low, last = std::min ((int) high, vSize - 1);
        coverPartly (first);

        for (int v = first + 1; v < last; ++v)
            pixelAt (v)->blend (ink);

        if (last > first)
            coverPartly (last);
    }
}

void TrailCanvas::paint (juce::Graphics& g) const
{
    g.setOpacity (1.0f);
    g.drawImageTransformed (picture, juce::AffineTransform::scale (1.0f / scale));
}

} // namespace halcyne
