// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/backdrop/Nebula.h"

#include "dsp/Avx2.h"
#include "dsp/SmoothStep.h"

#include <array>

namespace halcyne::nebula
{

namespace
{
using Palette = std::array<juce::uint32, 5>;
using Row = std::array<float, width>;

// The order within a palette matters: render starts with the first colour and blends the other
// four over it, each by its own share.
constexpr std::array<Palette, numPalettes> palettes { {
    { 0xff1830a0, 0xff0c1860, 0xff184858, 0xff3050b0, 0xff6038b0 },
    { 0xff2830a0, 0xff100858, 0xff403850, 0xff5048a8, 0xffb05848 },
    { 0xff802030, 0xff180818, 0xff583048, 0xffe08040, 0xffc03880 },
    { 0xff3820a0, 0xff0c0848, 0xff483858, 0xff8878d0, 0xffb840a8 },
    { 0xff384048, 0xff101418, 0xff505860, 0xffa0a8b0, 0xffb0282a },
} };

float clampToUnit (float x) noexcept
{
    return juce::jlimit (0.0f, 1.0f, x);
}

/** A number of 0..1 that belongs to a point of the lattice. */
float latticeValue (juce::uint32 key) noexcept
{
    // The unsigned products may wrap, which is part of the mixing. The mask keeps 31 bits, so the
    // cast to int cannot turn negative and the division by 2 to the power of 31 gives 0..1.
    const juce::uint32 h = key ^ (key >> 13);
    return (float) (int) ((h * (h * h * 15731u + 789221u) + 1376312589u) & 0x7fffffffu) * (1.0f / 2147483648.0f);
}

/** Noise that is smooth between the points of a lattice, in several sizes on top of each other, for a whole row of
    points. The loops have no branches, so that the compiler works on several points at once. */
HALCYNE_ALSO_FOR_AVX2 void addNoise (const Row& xs, const Row& ys, int octaves, Row& sums)
{
    constexpr juce::uint32 stepX = 1597334677u;
    constexpr juce::uint32 stepY = 482951495u;
    Row x = xs, y = ys;
    sums.fill (0.0f);
    // The amplitudes halve from 0.5 on, so the sums stay below 1: at most 0.9375 with four
    // octaves.
    float amplitude = 0.5f;

    for (int octave = 0; octave < octaves; ++octave)
    {
        for (size_t i = 0; i < sums.size(); ++i)
        {
            const int truncatedX = (int) x[i], truncatedY = (int) y[i];
            // Rounds down without a branch. The cast goes towards zero, so -0.3 becomes 0, and the
            // comparison then takes off 1 to give -1.
            const int ix = truncatedX - (x[i] < (float) truncatedX);
            const int iy = truncatedY - (y[i] < (float) truncatedY);
            const float sx = smoothStep (x[i] - (float) ix);
            const float sy = smoothStep (y[i] - (float) iy);

            // The key is linear in ix and iy, so the neighbours follow by adding stepX or
            // subtracting stepY, with no new multiplication. Unsigned wrapping makes this hold for
            // negative coordinates too.
            const juce::uint32 key = (juce::uint32) ix * stepX - (juce::uint32) iy * stepY;
            const float a = latticeValue (key);
            const float b = latticeValue (key + stepX);
            const float c = latticeValue (key - stepY);
            const float d = latticeValue (key + stepX - stepY);

            sums[i] += amplitude * (a + (b - a) * sx + (c - a) * sy + (a - b - c + d) * sx * sy);

            // Turns the point by about 37 degrees and scales it by 2.02, so each octave is finer
            // and its lattice does not line up with the one before. The new x waits in a variable
            // because y still needs the old one.
            const float rotated = (0.8f * x[i] - 0.6f * y[i]) * 2.02f;
            y[i] = (0.6f * x[i] + 0.8f * y[i]) * 2.02f;
            x[i] = rotated;
        }

        amplitude *= 0.5f;
    }
}

/** The noise at points that other noise has moved. */
Row noiseAt (const Row& x, float offsetX, const Row* bendX, float y, float offsetY, const Row* bendY, int octaves)
{
    constexpr float bend = 3.5f;
    Row xs, ys, result;

    for (size_t i = 0; i < xs.size(); ++i)
    {
        // A null bend leaves that axis straight. Otherwise four octaves of noise move the point by
        // up to about 3.3 lattice cells.
        xs[i] = x[i] + offsetX + (bendX != nullptr ? bend * (*bendX)[i] : 0.0f);
        ys[i] = y + offsetY + (bendY != nullptr ? bend * (*bendY)[i] : 0.0f);
    }

    addNoise (xs, ys, octaves, result);
    return result;
}

struct Rgb
{
    explicit Rgb (juce::Colour c) noexcept : r (c.getRed()), g (c.getGreen()), b (c.getBlue()) {}

    void blend (const Rgb& other, float share) noexcept
    {
        r += (other.r - r) * share;
        g += (other.g - g) * share;
        b += (other.b - b) * share;
    }

    float r, g, b;
};

std::array<Rgb, 5> blendPalettes (float paletteTime)
{
    // The whole part picks a palette and the rest the mix with the following one: 1.25 lies
    // between palettes 1 and 2. After the last palette the modulo leads back to the first.
    const int index = juce::jlimit (0, numPalettes - 1, (int) paletteTime);
    const float share = smoothStep (paletteTime - (float) index);
    const auto colour = [=] (size_t j) {
        return Rgb (juce::Colour (palettes[(size_t) index][j])
                        .interpolatedWith (juce::Colour (palettes[(size_t) (index + 1) % numPalettes][j]), share));
    };
    return { colour (0), colour (1), colour (2), colour (3), colour (4) };
}
} // namespace

void render (juce::Image& image, float time, float paletteTime)
{
    jassert (image.getWidth() == width && image.getHeight() == height);

    constexpr float extent = 3.5f; // of the noise that is shown
    constexpr float brightness = 0.49f;
    const auto colours = blendPalettes (paletteTime);
    juce::Image::BitmapData pixels (image, juce::Image::BitmapData::writeOnly);
    Row x;

    for (size_t i = 0; i < x.size(); ++i)
        x[i] = (float) i / width * extent;

    for (int row = 0; row < height; ++row)
    {
        const float y = (float) row / height * extent;
        // Noise bends noise: q1 and q2 move the points of r1 and r2, which move those of f. Time
        // enters only q1, q2 and r1, at different speeds, so the clouds change shape instead of
        // just sliding along.
        const auto q1 = noiseAt (x, 0.12f * time, nullptr, y, 0.0f, nullptr, 4);
        const auto q2 = noiseAt (x, 5.2f, nullptr, y, 1.3f + 0.08f * time, nullptr, 4);
        const auto r1 = noiseAt (x, 1.7f, &q1, y, 9.2f + 0.05f * time, &q2, 4);
        const auto r2 = noiseAt (x, 8.3f, &q1, y, 2.8f, &q2, 4);
        const auto f = noiseAt (x, 0.0f, &r1, y, 0.0f, &r2, 5);

        for (size_t i = 0; i < x.size(); ++i)
        {
            // Squaring darkens thin parts: f = 0.4 gives 0.4, f = 0.2 only 0.1, and from about
            // 0.63 on the density is full.
            const float density = clampToUnit (2.5f * f[i] * f[i]);
            auto colour = colours[0];
            colour.blend (colours[1], clampToUnit (1.2f * f[i]));
            colour.blend (colours[2], clampToUnit (0.85f * std::sqrt (q1[i] * q1[i] + q2[i] * q2[i])));
            colour.blend (colours[3], 0.9f * std::sqrt (density));
            colour.blend (colours[4], clampToUnit (0.9f * std::sqrt (r1[i] * r1[i] + r2[i] * r2[i])));

            // Even at full density a component of 255 becomes 124, and where the density is 0 the
            // pixel is black. All blend shares lie in 0..1, so the value always fits a byte.
            const auto onBlack = [&] (float component) { return (juce::uint8) (component * brightness * density); };
            pixels.setPixelColour ((int) i, row, juce::Colour (onBlack (colour.r), onBlack (colour.g), onBlack (colour.b)));
        }
    }
}

} // namespace halcyne::nebula
