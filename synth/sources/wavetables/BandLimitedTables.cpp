// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/BandLimitedTables.h"

#include "dsp/RealFft.h"

#include <bit>
#include <numbers>

namespace halcyne
{

namespace
{
using Coefficient = std::complex<double>;

constexpr double pi = std::numbers::pi;
constexpr int maxHarmonics = 256;
constexpr double trapezoidEdge = 0.1 * pi; // the angle that it takes to rise from 0 to 1

/** The coefficient of e^ikx that belongs to a sine of this amplitude. */
constexpr Coefficient ofSine (double amplitude)
{
    return { 0.0, -0.5 * amplitude };
}

/** One cycle from the coefficients of its harmonics. */
template <typename Series>
std::vector<float> synthesise (RealFft& fft, int size, int numHarmonics, Series&& series)
{
    std::vector<Bin> bins ((size_t) size / 2 + 1);
    std::vector<float> cycle ((size_t) size);

    for (int k = 1; k <= numHarmonics; ++k)
        bins[(size_t) k] = Bin (series (k) * (double) size);

    fft.setOrder (std::countr_zero ((unsigned) size));
    fft.inverse (bins.data(), cycle.data());
    return cycle;
}

Coefficient getWholeCoefficient (int shape, int k)
{
    const bool isOdd = k % 2 == 1;
    const auto saw = ofSine (2.0 / (pi * k));

    switch (shape)
    {
        case sineShape:
            return ofSine (k == 1 ? 1.0 : 0.0);
        case sawShape:
            return saw;
        case rampShape:
            return -saw;
        case triangleShape:
            return ofSine (8.0 * std::sin (0.5 * pi * k) / (pi * pi * k * k));
        case squareShape:
            return isOdd ? 2.0 * saw : 0.0;
        case pulseShape: // a saw less the same a quarter of a period later
            return saw * (1.0 - std::polar (1.0, -0.5 * pi * k));
        case trapezoidShape:
            return isOdd ? ofSine (4.0 * std::sin (trapezoidEdge * k) / (pi * trapezoidEdge * k * k)) : 0.0;
        default:
            return ofSine (1.0 / (k * k));
    }
}

/** Brings the peak to 1 and returns the gain that did it. */
float normalise (std::vector<float>& cycle)
{
    const float gain = 1.0f / std::abs (std::ranges::max (cycle, {}, [] (float value) { return std::abs (value); }));

    for (auto& value : cycle)
        value *= gain;

    return gain;
}

/** Harmonic k of the sum of sin (m x) / m² up to m = numTerms, squeezed into the first part of the period.

    With v = k × width, integrating sin (2 pi m u) e^(-2 pi i v u) over one cycle gives m (1 - e^(-2 pi i v)) / (2 pi (m² - v²)).
    Where v is a whole number all terms vanish but the one with m = v, which has its ordinary coefficient.
*/
Coefficient getSqueezedCoefficient (int k, double width, int numTerms)
{
    const double v = k * width;

    if (const double m = std::round (v); m >= 1.0 && std::abs (v - m) < 1.0e-9)
        return m <= numTerms ? width * ofSine (1.0 / (m * m)) : 0.0;

    double sum = 0.0;

    for (double m = 1.0; m <= numTerms; ++m)
        sum += 1.0 / (m * (m * m - v * v));

    return width * sum / (2.0 * pi) * (1.0 - std::polar (1.0, -2.0 * pi * v));
}
} // namespace

int harmonicsForLevel (int level) noexcept
{
    return std::clamp ((int) (MipPick::highestHarmonicHz / std::ldexp (MipPick::lowestHz, level + 1)), 1, maxHarmonics);
}

const BandLimitedTables& getBandLimitedTables()
{
    static const BandLimitedTables tables;
    return tables;
}

BandLimitedTables::BandLimitedTables()
{
    RealFft fft (std::countr_zero ((unsigned) ShapeReader::cornerSize));

    for (int level = firstOwnLevel; level < numShapeLevels; ++level)
    {
        buildWholeShapes (fft, level);
        buildCorner (fft, level);
    }

    std::fill_n (trapezoidGain.begin(), firstOwnLevel, trapezoidGain[firstOwnLevel]);

    for (size_t i = 0; i < numWidths; ++i)
    {
        widthGrid[i] = i == 0 ? 0.0 : std::min (1.0, narrowestWidth * std::pow (widthStep, (double) (i - 1)));
        buildFamilies (fft, i);
    }
}

void BandLimitedTables::buildWholeShapes (RealFft& fft, int level)
{
    for (int shape = 0; shape < numBasicShapes; ++shape)
        whole[(size_t) shape][level] = synthesise (
            fft, ShapeReader::wholeSize, harmonicsForLevel (level), [shape] (int k) { return getWholeCoefficient (shape, k); });

    trapezoidGain[(size_t) level] = normalise (whole[trapezoidShape][level]);
    parabolicGain[(size_t) level] = normalise (whole[parabolicShape][level]);

    for (auto& shape : whole)
    {
        shape[level].reserve (ShapeReader::wholeSize + 1);
        shape[level].push_back (shape[level].front());
    }
}

void BandLimitedTables::buildCorner (RealFft& fft, int level)
{
    constexpr int size = ShapeReader::cornerSize;
    const auto step = synthesise (fft, size, harmonicsForLevel (level), [] (int k) { return ofSine (1.0 / (pi * k)); });
    const auto kink = synthesise (fft, size, harmonicsForLevel (level), [] (int k) { return Coefficient (-0.25 / (pi * pi * k * k)); });

    for (size_t i = 0; i <= size; ++i) // the first sample once more, so that neighbours always lie side by side
        corner[level].push_back ({ step[i % size], kink[i % size] });
}

void BandLimitedTables::buildFamilies (RealFft& fft, size_t widthIndex)
{
    const double width = widthGrid[widthIndex];
    std::array<Coefficient, maxHarmonics + 1> sine, parabolic;

    for (int k = 1; k <= maxHarmonics; ++k)
    {
        const int enoughTerms = 128 + (int) (2.0 * k * width);
        sine[(size_t) k] = getSqueezedCoefficient (k, width, 1);
        parabolic[(size_t) k] = getSqueezedCoefficient (k, width, enoughTerms);
    }

    for (int level = firstOwnLevel; level < numShapeLevels; ++level)
    {
        const int numHarmonics = harmonicsForLevel (level);
        const int size = std::clamp ((int) std::bit_ceil (16u * (unsigned) numHarmonics), 256, ShapeReader::wholeSize);
        const auto build = [&] (const auto& series, double gain) {
            auto table = synthesise (fft, size, numHarmonics, [&] (int k) { return gain * series[(size_t) k]; });
            table.reserve (table.size() + numRepeatedSamples);
            table.insert (table.end(), { table[0], table[1] });
            return table;
        };

        sineFamily[widthIndex][level] = build (sine, 1.0);
        parabolicFamily[widthIndex][level] = build (parabolic, parabolicGain[(size_t) level]);
    }
}

} // namespace halcyne
