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
    Position (int index, int largeSize, int smallSize) noexcept
    {
        const float exact = juce::jlimit (
            0.0f, (float) (smallSize - 1), ((float) index + 0.5f) * (float) smallSize / (float) largeSize - 0.5f);
        first = (int) exact;
        second = juce::jmin (first + 1, smallSize - 1);
        share = (int) ((exact - (float) first) * (float) (1 << fractionBits));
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
} // namespace

void ImageStretcher::widen (const juce::uint8* source, int sourceWidth, juce::uint8* destination, int width, int bytesPerPixel) const noexcept
{
    for (int x = 0; x < width; ++x)
    {
        const Position position (x, width, sourceWidth);

        for (int i = 0; i < bytesPerPixel; ++i)
            *destination++ = (juce::uint8) position.blend (source[position.first * bytesPerPixel + i],
                                                           source[position.second * bytesPerPixel + i]);
    }
}

void ImageStretcher::stretch (const juce::Image& source, juce::Image& destination)
{
    const juce::Image::BitmapData from (source, juce::Image::BitmapData::readOnly);
    const juce::Image::BitmapData to (destination, juce::Image::BitmapData::writeOnly);
    const int bytesPerPixel = to.pixelStride;
    jassert (from.pixelStride == bytesPerPixel);

    const int rowSize = to.width * bytesPerPixel;
    wideRows.resize ((size_t) (rowSize * from.height));
    const auto wideRow = [&] (int y) { return wideRows.data() + (size_t) y * (size_t) rowSize; };

    for (int y = 0; y < from.height; ++y)
        widen (from.getLinePointer (y), from.width, wideRow (y), to.width, bytesPerPixel);

    for (int y = 0; y < to.height; ++y)
    {
        const Position position (y, to.height, from.height);
        position.blendRows (wideRow (position.first), wideRow (position.second), to.getLinePointer (y), rowSize);
    }
}

} // namespace halcyne
