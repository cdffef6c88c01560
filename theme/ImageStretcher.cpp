// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/ImageStretcher.h"

namespace halcyne
{

namespace
{
constexpr int fractionBits = 8;

/** Where a pixel of the large picture lies in the small one: between this pixel and the next. */
struct Position
{
    static Position of (int index, int largeSize, int smallSize) noexcept
    {
        const float exact = juce::jlimit (
            0.0f, (float) (smallSize - 1), ((float) index + 0.5f) * (float) smallSize / (float) largeSize - 0.5f);
        const int before = (int) exact;
        return { before, juce::jmin (before + 1, smallSize - 1), (int) ((exact - (float) before) * (float) (1 << fractionBits)) };
    }

    int blend (int a, int b) const noexcept { return a + (((b - a) * share) >> fractionBits); }

    void blendRows (const juce::uint8* a, const juce::uint8* b, juce::uint8* result, int size) const noexcept
    {
        // In pieces of a fixed length and in 16 bits, which the compiler turns into vector instructions.
        constexpr int piece = 16;
        const auto ofB = (juce::uint16) share, ofA = (juce::uint16) ((1 << fractionBits) - share);
        int done = 0;

        for (; done + piece <= size; done += piece)
        {
            juce::uint8 blended[piece];

            for (int i = 0; i < piece; ++i)
                blended[i] = (juce::uint8) ((juce::uint16) (a[done + i] * ofA + b[done + i] * ofB) >> fractionBits);

            std::copy_n (blended, piece, result + done);
        }

        for (; done < size; ++done)
            result[done] = (juce::uint8) blend (a[done], b[done]);
    }

    int first, second, share;
};

void widen (const juce::uint8* source, const std::vector<Position>& columns, int bytesPerPixel, juce::uint8* destination) noexcept
{
    for (const auto position : columns)
        for (int i = 0; i < bytesPerPixel; ++i)
            *destination++ = (juce::uint8) position.blend (source[position.first * bytesPerPixel + i],
                                                           source[position.second * bytesPerPixel + i]);
}
} // namespace

void ImageStretcher::stretch (const juce::Image& source, juce::Image& destination)
{
    const juce::Image::BitmapData from (source, juce::Image::BitmapData::readOnly);
    const juce::Image::BitmapData to (destination, juce::Image::BitmapData::writeOnly);
    const int bytesPerPixel = to.pixelStride;
    jassert (from.pixelStride == bytesPerPixel);

    const int rowSize = to.width * bytesPerPixel;
    wideRows.resize ((size_t) (rowSize * from.height));
    const auto wideRow = [&] (int y) { return wideRows.data() + (size_t) y * (size_t) rowSize; };

    std::vector<Position> columns;

    for (int x = 0; x < to.width; ++x)
        columns.push_back (Position::of (x, to.width, from.width));

    for (int y = 0; y < from.height; ++y)
        widen (from.getLinePointer (y), columns, bytesPerPixel, wideRow (y));

    for (int y = 0; y < to.height; ++y)
    {
        const auto position = Position::of (y, to.height, from.height);
        position.blendRows (wideRow (position.first), wideRow (position.second), to.getLinePointer (y), rowSize);
    }
}

void blendImages (const juce::Image& from, const juce::Image& to, float share, juce::Image& destination)
{
    const juce::Image::BitmapData a (from, juce::Image::BitmapData::readOnly), b (to, juce::Image::BitmapData::readOnly);
    const juce::Image::BitmapData result (destination, juce::Image::BitmapData::writeOnly);
    const Position between { 0, 1, juce::roundToInt (share * (float) (1 << fractionBits)) };

    for (int y = 0; y < result.height; ++y)
        between.blendRows (a.getLinePointer (y), b.getLinePointer (y), result.getLinePointer (y), result.width * result.pixelStride);
}

} // namespace halcyne
