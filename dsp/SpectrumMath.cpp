// SPDX-License-Identifier: AGPL-3.0-or-later
// The loops have neither calls nor branches, so that the compiler turns them into vector instructions; CMakeLists.txt gives
// this file the options for it.
#include "dsp/SpectrumMath.h"

#include "dsp/Avx2.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <numbers>

namespace halcyne::spectrum
{

namespace
{
// Converts whole arrays of bins between real and imaginary parts, magnitudes, phases and
// logarithms. Each public function hands a small piece of arithmetic to forEachBin(), directly or
// through mapValues(), which first copies the values to where the result goes. Cases are chosen by
// value, with both sides worked out, rather than by jumping. Angles are reduced in turns, not
// radians, since whole turns then fall away by rounding.
constexpr float pi = std::numbers::pi_v<float>, twoPi = 2.0f * pi, halfPi = 0.5f * pi;
constexpr float ln2 = std::numbers::ln2_v<float>;
constexpr int mantissaBits = 23, exponentBias = 127;

/** Next to 1.5 * 2^23 a float has no room for a fraction. */
inline float nearestWhole (float x) noexcept
{
    // From 2^23 to 2^24 floats lie 1 apart, so the sum itself rounds: 2.7 gives 12582915, and 3 is
    // left. That holds for x up to 2^22 either way. The brackets matter: if the two constants met
    // first, nothing would be rounded.
    constexpr float large = 12582912.0f;
    return (x + large) - large;
}

/** -0.5 to 0.5. */
inline float fractionOfTurn (float turns) noexcept
{
    return turns - nearestWhole (turns);
}

/** For up to a quarter of a turn either way: the Taylor series. */
inline float sineOfTurns (float turns) noexcept
{
    const float x = turns * twoPi, s = x * x;
    return x * (1.0f + s * (-1.0f / 6 + s * (1.0f / 120 + s * (-1.0f / 5040 + s * (1.0f / 362880 - s * (1.0f / 39916800))))));
}

/** For 0 to 1: Abramowitz and Stegun, 4.4.49. */
inline float arcTangent (float x) noexcept
{
    const float s = x * x;
    const float tail = 0.1065626393f + s * (-0.0752896400f + s * (0.0429096138f + s * (-0.0161657367f + s * 0.0028662257f)));
    return x * (1.0f + s * (-0.3333314528f + s * (0.1999355085f + s * (-0.1420889944f + s * tail))));
}

inline float phaseOf (float re, float im) noexcept
{
    const float x = std::abs (re), y = std::abs (im);
    // The smaller part over the larger keeps the quotient within 0 to 1, where the polynomial
    // holds. The tiny addend makes an empty bin 0 / 1e-37 = 0 instead of 0 / 0.
    const float inOctant = arcTangent ((y > x ? x : y) / ((y > x ? y : x) + 1.0e-37f));
    // Unfolds the octant, then the quadrant, then the sign. For -1 + 1i the quotient is 1 and the
    // angle pi/4; the negative real part makes it 3 pi/4.
    const float inQuadrant = y > x ? halfPi - inOctant : inOctant;
    return std::copysign (re < 0.0f ? pi - inQuadrant : inQuadrant, im);
}

inline void writePolar (float magnitude, float phase, float* parts) noexcept
{
    // The cosine is the sine of a quarter turn less the angle. The sine is folded back at a
    // quarter, so both stay where the series holds: 0.4 turns give sines of -0.15 turns for the
    // real part and 0.1 for the imaginary one.
    const float turns = fractionOfTurn (phase * (1.0f / twoPi)), beforeQuarter = 0.25f - std::abs (turns);
    parts[0] = magnitude * sineOfTurns (beforeQuarter);
    parts[1] = magnitude * sineOfTurns (std::copysign (0.25f - std::abs (beforeQuarter), turns));
}

template <typename Function>
void forEachBin (size_t count, Function function) noexcept
{
    alsoForAvx2 ([=] {
        for (int k = 0; k < (int) count; ++k)
            function (k);
    });
}

/** Always in place: a compiler falls back to one value at a time where it finds that two arrays overlap. */
template <typename Function>
void mapValues (std::span<const float> values, float* result, Function function) noexcept
{
    if (result != values.data())
        std::ranges::copy (values, result);

    forEachBin (values.size(), [=] (int k) { result[k] = function (result[k]); });
}

inline const float* partsOf (std::span<const Bin> bins) noexcept
{
    // Counts on a Bin being two floats side by side, the real part first: bin k lies at 2k and 2k
    // + 1.
    return reinterpret_cast<const float*> (bins.data());
}
} // namespace

void magnitudes (std::span<const Bin> bins, float* result) noexcept
{
    const float* parts = partsOf (bins);

    forEachBin (bins.size(), [=] (int k) { result[k] = std::sqrt (parts[2 * k] * parts[2 * k] + parts[2 * k + 1] * parts[2 * k + 1]); });
}

void phases (std::span<const Bin> bins, float* result) noexcept
{
    const float* parts = partsOf (bins);

    forEachBin (bins.size(), [=] (int k) { result[k] = phaseOf (parts[2 * k], parts[2 * k + 1]); });
}

void fromPolar (const float* magnitudes, const float* phases, std::span<Bin> result) noexcept
{
    auto* parts = reinterpret_cast<float*> (result.data());

    forEachBin (result.size(), [=] (int k) { writePolar (magnitudes[k], phases[k], parts + 2 * k); });
}

void rotations (const float* phases, std::span<Bin> result) noexcept
{
    auto* parts = reinterpret_cast<float*> (result.data());

    forEachBin (result.size(), [=] (int k) { writePolar (1.0f, phases[k], parts + 2 * k); });
}

void multiply (std::span<Bin> bins, const Bin* factors) noexcept
{
    auto* parts = reinterpret_cast<float*> (bins.data());
    const auto* by = reinterpret_cast<const float*> (factors);

    forEachBin (bins.size(), [=] (int k) {
        // All four are read before anything is written, as the second product still needs the old
        // real part.
        const float re = parts[2 * k], im = parts[2 * k + 1], byRe = by[2 * k], byIm = by[2 * k + 1];
        parts[2 * k] = re * byRe - im * byIm;
        parts[2 * k + 1] = re * byIm + im * byRe;
    });
}

void setMagnitudes (std::span<Bin> bins, const float* present, const float* wanted) noexcept
{
    constexpr float empty = 1.0e-18f;
    auto* parts = reinterpret_cast<float*> (bins.data());

    forEachBin (bins.size(), [=] (int k) {
        // present has to hold the magnitudes these bins have now. For 3 + 4i, with 5 present and
        // 10 wanted, the gain is 2 and the bin becomes 6 + 8i. The floor under the divisor only
        // serves bins whose scaled parts are thrown away below.
        const float magnitude = wanted[k], old = present[k];
        const float gain = magnitude / (old > empty ? old : empty);
        const float re = parts[2 * k] * gain, im = parts[2 * k + 1] * gain;
        parts[2 * k] = old > empty ? re : magnitude;
        parts[2 * k + 1] = old > empty ? im : 0.0f;
    });
}

void wrapPhases (std::span<float> phases) noexcept
{
    // A phase of 7 is 1.11 turns; one whole turn goes and 0.717 is left.
    mapValues (phases, phases.data(), [] (float phase) { return phase - twoPi * nearestWhole (phase * (1.0f / twoPi)); });
}

void trueBins (std::span<const float> phases, float* lastPhases, int size, int hop, float* result) noexcept
{
    const float turnsPerBin = (float) hop / (float) size, binsPerTurn = (float) size / (float) hop;
    const float* present = phases.data();

    forEachBin (phases.size(), [=] (int k) {
        const float phase = present[k];
        // A sine in the middle of bin k turns by k * hop / size per hop; what goes beyond that is
        // its distance from the middle. With size 1024 and hop 256, bin 9 should turn by 2.25; if
        // 0.35 is seen, the surplus of 0.1 times 4 gives 9.4. Distances beyond half a turn, here 2
        // bins, fold back. The expected whole turns go first, so that a small difference isn't
        // rounded against a large number.
        const float surplus = fractionOfTurn ((phase - lastPhases[k]) * (1.0f / twoPi) - fractionOfTurn ((float) k * turnsPerBin));
        lastPhases[k] = phase;
        result[k] = (float) k + surplus * binsPerTurn;
    });
}

void logarithms (std::span<const float> values, float offset, float* result) noexcept
{
    constexpr auto rootOfHalf = std::bit_cast<std::int32_t> (0.70710678f);

    mapValues (values, result, [=] (float value) {
        // x = 2^exponent * m with m near 1, and ln m = 2 artanh ((m - 1) / (m + 1)).
        const auto bits = std::bit_cast<std::int32_t> (value + offset);
        // Counting from the root of a half puts m between 0.707 and 1.414, which keeps z small and
        // the series short. 3 becomes 2^2 * 0.75, not 2 * 1.5. The shift rounds down, so values
        // below 1 get their negative exponents right.
        const std::int32_t exponent = (bits - rootOfHalf) >> mantissaBits;
        const float m = std::bit_cast<float> (bits - exponent * (1 << mantissaBits));
        const float z = (m - 1.0f) / (m + 1.0f), s = z * z;
        return (float) exponent * ln2 + z * (2.0f + s * (2.0f / 3 + s * (2.0f / 5 + s * (2.0f / 7))));
    });
}

void exponentials (std::span<const float> values, float* result) noexcept
{
    // Keeps the exponent within about +-115, so that with the bias it stays between 12 and 242 and
    // fits its field.
    constexpr float limit = 80.0f;

    mapValues (values, result, [=] (float value) {
        // e^x = 2^exponent * e^r with r near 0, where the Taylor series is short.
        const float aboveLowest = value > -limit ? value : -limit;
        const float x = aboveLowest < limit ? aboveLowest : limit;
        const float exponent = nearestWhole (x * (1.0f / ln2)), r = x - exponent * ln2;
        const float series = 1.0f + r * (1.0f + r * (0.5f + r * (1.0f / 6 + r * (1.0f / 24 + r * (1.0f / 120 + r * (1.0f / 720))))));
        // Builds 2^exponent straight from its bits. For e^1 the exponent is 1 and r is 0.307; the
        // series gives 1.359, and twice that is 2.718.
        return series * std::bit_cast<float> (((std::int32_t) exponent + exponentBias) << mantissaBits);
    });
}

} // namespace halcyne::spectrum
