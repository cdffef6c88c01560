// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/ImageStretcher.h"

namespace halcyne
{

namespace
{
using Word = juce::uint64;
// Shares are counted in 256ths. A byte times a full share is at most 255 * 256 = 65280, which
// still fits into 16 bits.
constexpr int fractionBits = 8;

/** Where a pixel of the large picture lies in the small one: between this pixel and the next. */
struct Position
{
    // Compares the centres of pixels, not their corners. From 4 pixels to 8, index 3 lies at 3.5 *
    // 4 / 8 - 0.5 = 1.25, which gives pixels 1 and 2 with a share of 64. Index 0 would lie at
    // -0.25 and is held at 0.
    static Position of (int index, int largeSize, int smallSize) noexcept
    {
        const float exact = juce::jlimit (
            0.0f, (float) (smallSize - 1), ((float) index + 0.5f) * (float) smallSize / (float) largeSize - 0.5f);
        const int before = (int) exact;
        // On the last small pixel both indices are the same, so nothing is read past the end of a
        // row.
        return { before, juce::jmin (before + 1, smallSize - 1), (int) ((exact - (float) before) * (float) (1 << fractionBits)) };
    }

    // The shift rounds down for falling values too: from 20 to 10 with a share of 64 gives 17, the
    // same as blendEvenBytes.
    int blend (int a, int b) const noexcept { return a + (((b - a) * share) >> fractionBits); }

    /** Four bytes at once: the byte above each is the room for its fraction. */
    Word blendEvenBytes (Word a, Word b) const noexcept
    {
        constexpr Word even = 0x00ff00ff00ff00ff;
        // The two weights add up to 256, so no sum spills into the next lane. After the shift each
        // lane's fraction lies in the odd byte below it, and the mask removes it.
        return ((a & even) * (Word) ((1 << fractionBits) - share) + (b & even) * (Word) share) >> fractionBits & even;
    }

    // Takes eight bytes at a time, the even ones and the odd ones apart. The odd ones are moved
    // down into even places, blended and moved back. Of the position only the share counts here.
    void blendRows (const juce::uint8* a, const juce::uint8* b, juce::uint8* result, int size) const noexcept
    {
        constexpr int piece = sizeof (Word);
        int done = 0;

        for (; done + piece <= size; done += piece)
        {
            const auto ofA = juce::readUnaligned<Word> (a + done), ofB = juce::readUnaligned<Word> (b + done);
            juce::writeUnaligned (result + done, blendEvenBytes (ofA, ofB) | blendEvenBytes (ofA >> 8, ofB >> 8) << 8);
        }

        // Up to seven bytes are left over when the row's size isn't a multiple of eight.
        for (; done < size; ++done)
            result[done] = (juce::uint8) blend (a[done], b[done]);
    }

    // The share is the weight of the second pixel in 256ths, and must lie within 0..256.
    int first, second, share;
};

void widenArgb (const juce::uint8* source, const std::vector<Position>& columns, juce::uint8* destination) noexcept
{
    const auto spreadToEvenBytes = [source] (int x) {
        const Word pixel = juce::readUnaligned<juce::uint32> (source + 4 * x);
        // Bytes 0 and 2 stay where they are, while 1 and 3 land in bytes 4 and 6. The copies that
        // fall on odd bytes are masked away by the blend.
        return pixel | pixel << 24;
    };

    for (const auto position : columns)
    {
        const Word blended = position.blendEvenBytes (spreadToEvenBytes (position.first), spreadToEvenBytes (position.second));
        // Shifting by 24 brings bytes 4 and 6 back to 1 and 3, and the cast drops the upper half.
        juce::writeUnaligned (destination, (juce::uint32) (blended | blended >> 24));
        destination += 4;
    }
}

void widen (const juce::uint8* source, const std::vector<Position>& columns, int bytesPerPixel, juce::uint8* destination) noexcept
{
    if (bytesPerPixel == 4)
        return widenArgb (source, columns, destination);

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
    // The buffer is a member, so later calls can use its memory again. It has to be resized before
    // wideRow hands out pointers into it.
    wideRows.resize ((size_t) (rowSize * from.height));
    const auto wideRow = [&] (int y) { return wideRows.data() + (size_t) y * (size_t) rowSize; };

    std::vector<Position> columns;

    // The columns are the same for all rows, so they are worked out once.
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
    // The two indices are placeholders, as blendRows reads the share alone. A share of 1 becomes
    // 256 and gives the second picture exactly.
    const Position between { 0, 1, juce::roundToInt (share * (float) (1 << fractionBits)) };

    for (int y = 0; y < result.height; ++y)
        between.blendRows (a.getLinePointer (y), b.getLinePointer (y), result.getLinePointer (y), result.width * result.pixelStride);
}

} // namespace halcyne
