// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/tape/TrailCanvas.h"

namespace halcyne
{

// Gathers lines as coverage, one float a pixel, and turns the sum into an image of a single
// colour. clear sets the size and empties the buffer, so it comes before the lines of each
// picture. addLine then blends each line into the buffer, and paint looks up a shade for every
// pixel and draws the image.
void TrailCanvas::clear (int newWidth, int newHeight)
{
    width = std::max (1, newWidth);
    height = std::max (1, newHeight);
    coverage.assign ((size_t) (width * height), 0.0f);
}

/** Walks along the line's longer axis, u, and covers a span of the other, v, at each pixel. */
void TrailCanvas::addLine (juce::Line<float> line, float thickness, float alpha) noexcept
{
    const bool isSteep = std::abs (line.getEndY() - line.getStartY()) > std::abs (line.getEndX() - line.getStartX());
    const auto turned = [isSteep] (juce::Point<float> p) { return isSteep ? std::pair { p.y, p.x } : std::pair { p.x, p.y }; };
    // Pairs compare by u first, so from is the end with the smaller u. The list form of minmax
    // returns copies, which outlive the temporaries.
    const auto [from, to] = std::minmax ({ turned (line.getStart()), turned (line.getEnd()) });
    // A steep line swaps the axes: u then counts rows, a whole width apart in the buffer, and v
    // counts columns.
    const auto [uSize, vSize, uStride, vStride] = isSteep ? std::array { height, width, width, 1 } : std::array { width, height, 1, width };

    // The lower bound keeps a line of no length from dividing by zero.
    const float slope = (to.second - from.second) / std::max (to.first - from.first, 0.001f);
    // Half the thickness measured along v rather than across the line: at a slope of 1 a thickness
    // of 2 reaches 1.41 to each side.
    const float reach = 0.5f * thickness * std::sqrt (1.0f + slope * slope);

    // The rounded end is left out, so lines joined end to end don't cover a step twice: 2.3 to 4.6
    // covers 2, 3 and 4, and the next line starts at 5.
    for (int u = std::max (0, juce::roundToInt (from.first)); u < std::min (uSize, juce::roundToInt (to.first)); ++u)
    {
        const float middle = from.second + slope * ((float) u + 0.5f - from.first);
        const float low = std::max (0.0f, middle - reach), high = std::min ((float) vSize, middle + reach);

        for (int v = (int) low; (float) v < high; ++v)
        {
            auto& pixel = coverage[(size_t) (u * uStride + v * vStride)];
            // The last factor is the part of the pixel within the span, which softens the edges.
            // Blending towards 1 keeps crossings from overflowing: an alpha of 0.5 gives 0.5, then
            // 0.75.
            pixel += (1.0f - pixel) * alpha * (std::min (high, (float) v + 1.0f) - std::max (low, (float) v));
        }
    }
}

void TrailCanvas::paint (juce::Graphics& g, juce::Colour colour)
{
    // The image is kept between frames and made without clearing, as every pixel is overwritten
    // below.
    if (mask.getWidth() != width || mask.getHeight() != height)
        mask = juce::Image (juce::Image::ARGB, width, height, false, juce::SoftwareImageType());

    std::array<juce::PixelARGB, 256> shades;

    for (size_t alpha = 0; alpha < shades.size(); ++alpha)
        shades[alpha] = colour.withAlpha ((juce::uint8) alpha).getPixelARGB();

    {
        // The inner block ends the access to the pixels before the image is drawn.
        const juce::Image::BitmapData pixels (mask, juce::Image::BitmapData::writeOnly);
        auto next = coverage.begin();

        for (int y = 0; y < height; ++y)
            std::generate_n (reinterpret_cast<juce::PixelARGB*> (pixels.getLinePointer (y)), width, [&] { return shades[(size_t) (255.0f * *next++)]; });
    }

    g.setOpacity (1.0f);
    g.drawImageAt (mask, 0, 0);
}

} // namespace halcyne
