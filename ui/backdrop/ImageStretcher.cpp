// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/backdrop/ImageStretcher.h"

namespace halcyne
{

namespace
{
constexpr int bytesPerPixel = 3;
constexpr int fractionBits = 8;

/** Where a pixel of the large picture lies in the small one: between this pixel and the next. */
struct Position
{
    Position (int index, int largeSize, int smallSize) noexcept
    {
        // Pixel centres are matched, hence the halves. From 4 to 8 pixels, index 3 gives 3.5 * 4 /
        // 8 - 0.5 = 1.25: first 1, second 2, share 64 of 256. Index 0 gives -0.25, which the limit
        // raises to 0.
        const float exact = juce::jlimit (
            0.0f, (float) (smallSize - 1), ((float) index + 0.5f) * (float) smallSize / (float) largeSize - 0.5f);
        first = (int) exact;
        second = juce::jmin (first + 1, smallSize - 1);
        share = (int) ((exact - (float) first) * (float) (1 << fractionBits));
    }

    // With share 64, 100 and 200 give 100 + (6400 >> 8) = 125. The share stays below 256, so the
    // result never leaves the range between a and b.
    int blend (int a, int b) const noexcept { return a + (((b - a) * share) >> fractionBits); }

    int first, second, share;
};
} // namespace

void ImageStretcher::widen (const juce::uint8* source, int sourceWidth, juce::uint8* destination, int width) const noexcept
{
    for (int x = 0; x < width; ++x)
    {
        const Position position (x, width, sourceWidth);

        for (int i = 0; i < bytesPerPixel; ++i)
            *destination++ = (juce::uint8) position.blend (source[position.first * bytesPerPixel + i],
                                                           source[position.second * bytesPerPixel + i]);
    }
}

// Works in two passes: every source row is first widened into wideRows, then each destination row
// is mixed from two of those. Both images must have three bytes per pixel, which is only asserted.
void ImageStretcher::stretch (const juce::Image& source, juce::Image& destination)
{
    const juce::Image::BitmapData from (source, juce::Image::BitmapData::readOnly);
    const juce::Image::BitmapData to (destination, juce::Image::BitmapData::writeOnly);
    jassert (from.pixelStride == bytesPerPixel && to.pixelStride == bytesPerPixel);

    const int rowSize = to.width * bytesPerPixel;
    wideRows.resize ((size_t) (rowSize * from.height));
    const auto wideRow = [&] (int y) { return wideRows.data() + (size_t) y * (size_t) rowSize; };

    for (int y = 0; y < from.height; ++y)
        widen (from.getLinePointer (y), from.width, wideRow (y), to.width);

    for (int y = 0; y < to.height; ++y)
    {
        // At the last source row, second equals first, so nothing is read past the end of
        // wideRows.
        const Position position (y, to.height, from.height);
        const auto* const above = wideRow (position.first);
        const auto* const below = wideRow (position.second);
        auto* const row = to.getLinePointer (y);

        for (int i = 0; i < rowSize; ++i)
            row[i] = (juce::uint8) position.blend (above[i], below[i]);
    }
}

} // namespace halcyne
