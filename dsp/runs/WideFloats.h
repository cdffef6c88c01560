// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

#include <array>
#include <cstring>

namespace halcyne
{

#if defined(__clang__) || __GNUC__ >= 12
    // Here a FloatVector holds four pairs; without vector types it is a single float. Loops that
    // go by numVectors suit both, but what depends on the place of a float within a vector needs a
    // branch for each case.
    #define HALCYNE_HAS_VECTOR_TYPES 1
/** The compiler makes one register of it inside alsoForAvx2(), and two elsewhere. */
using FloatVector = float __attribute__ ((vector_size (32)));
#else
    #define HALCYNE_HAS_VECTOR_TYPES 0
using FloatVector = float;
#endif

/** Many floats that are calculated with as if they were one. They come in pairs, a left and a right. */
template <size_t numPairs>
struct alignas (32) WideFloats
{
    // For 16 pairs that is 128 bytes: four vectors of 32 bytes, or 32 single floats.
    static constexpr size_t pairSize = 2 * sizeof (float), numVectors = numPairs * pairSize / sizeof (FloatVector);
    static_assert (numPairs % 4 == 0 && numPairs > 4, "a single vector would be passed to functions differently with AVX2");

    WideFloats() = default;

    forcedinline WideFloats (float value) noexcept
    {
        // The subtraction spreads the scalar over the whole vector. Taking zero away keeps -0.0 as
        // it is, where adding zero would turn it into 0.0.
        forEachVector ([&] (size_t v) { vectors[v] = value - FloatVector {}; });
    }

    /** The same in every pair. */
    forcedinline WideFloats (StereoSample sides) noexcept
    {
        const float left = leftOf (sides), right = rightOf (sides);
#if HALCYNE_HAS_VECTOR_TYPES
        forEachVector ([&] (size_t v) { vectors[v] = FloatVector { left, right, left, right, left, right, left, right }; });
#else
        forEachVector ([&] (size_t v) { vectors[v] = v % 2 == 0 ? left : right; });
#endif
    }

    /** From or to any place, aligned or not. */
    static forcedinline WideFloats load (const float* from) noexcept
    {
        WideFloats result;
        // The quotient is the number of floats in a vector: with 16 pairs, 32 / 4 = 8, so vector 3
        // begins at float 24. memcpy needs no alignment.
        forEachVector ([&] (size_t v) { std::memcpy (&result.vectors[v], from + v * 2 * numPairs / numVectors, sizeof (FloatVector)); });
        return result;
    }

    forcedinline void store (float* to) const noexcept
    {
        forEachVector ([&] (size_t v) { std::memcpy (to + v * 2 * numPairs / numVectors, &vectors[v], sizeof (FloatVector)); });
    }

    // Pair i lies at floats 2 * i and 2 * i + 1, left first, whichever form the vectors take.
    float* data() noexcept { return reinterpret_cast<float*> (vectors); }
    const float* data() const noexcept { return reinterpret_cast<const float*> (vectors); }

    forcedinline StereoSample at (size_t pair) const noexcept { return loadStereo (data() + 2 * pair); }
    // Copies just the first two lanes of the sample, so the neighbouring pairs stay as they are.
    forcedinline void set (size_t pair, StereoSample sample) noexcept { std::memcpy (data() + 2 * pair, &sample.value, pairSize); }

    using Operand = const WideFloats&;

    // clang-format off
    friend forcedinline WideFloats operator+ (Operand a, Operand b) noexcept { return combine (a, b, [] (auto& x, auto& y) { x += y; }); }
    friend forcedinline WideFloats operator- (Operand a, Operand b) noexcept { return combine (a, b, [] (auto& x, auto& y) { x -= y; }); }
    friend forcedinline WideFloats operator* (Operand a, Operand b) noexcept { return combine (a, b, [] (auto& x, auto& y) { x *= y; }); }
    friend forcedinline WideFloats operator/ (Operand a, Operand b) noexcept { return combine (a, b, [] (auto& x, auto& y) { x /= y; }); }
    // clang-format on

    forcedinline WideFloats operator-() const noexcept { return *this * -1.0f; }
    forcedinline WideFloats& operator+= (Operand term) noexcept { return *this = *this + term; }

    /** a < b ? ifLess : otherwise, for each float. */
    static forcedinline WideFloats choose (Operand a, Operand b, Operand ifLess, Operand otherwise) noexcept
    {
        WideFloats result;
        forEachVector ([&] (size_t v) { result.vectors[v] = a.vectors[v] < b.vectors[v] ? ifLess.vectors[v] : otherwise.vectors[v]; });
        return result;
    }

    // A comparison with NaN is false, so here and in max() b comes out when either is NaN. With
    // the data as b, as in clampSides(), a NaN in it goes on.
    static forcedinline WideFloats min (Operand a, Operand b) noexcept { return choose (a, b, a, b); }
    static forcedinline WideFloats max (Operand a, Operand b) noexcept { return choose (b, a, a, b); }

    forcedinline float largest() const noexcept
    {
        // First the largest of each lane over all the vectors, then the lanes are folded into one.
        // Signs count, so -3 is less than 1; for magnitudes, softClipSides() asks this of the
        // squares.
        auto most = vectors[0];
        forEachVector ([&] (size_t v) { most = most > vectors[v] ? most : vectors[v]; });
#if HALCYNE_HAS_VECTOR_TYPES
        const auto four = StereoSample::max (StereoSample::vSIMDType { most[0], most[1], most[2], most[3] },
                                             StereoSample::vSIMDType { most[4], most[5], most[6], most[7] });
        return std::max (std::max (four.get (0), four.get (1)), std::max (four.get (2), four.get (3)));
#else
        return most;
#endif
    }

    forcedinline WideFloats withSidesSwapped() const noexcept
    {
        WideFloats result;
#if HALCYNE_HAS_VECTOR_TYPES
        forEachVector ([&] (size_t v) { result.vectors[v] = __builtin_shufflevector (vectors[v], vectors[v], 1, 0, 3, 2, 5, 4, 7, 6); });
#else
        forEachVector ([&] (size_t v) { result.vectors[v] = vectors[v ^ 1]; });
#endif
        return result;
    }

    FloatVector vectors[numVectors];

private:
    // Gives the index and not the vector, so that one call can go through several objects in step.
    static forcedinline void forEachVector (auto&& function) noexcept
    {
#pragma GCC unroll 8
        for (size_t v = 0; v < numVectors; ++v)
            function (v);
    }

    static forcedinline WideFloats combine (Operand a, Operand b, auto&& change) noexcept
    {
        WideFloats result;
        // The assignment copies a's vector into the result and yields a reference to it, which
        // change() then alters in place. Neither operand is touched.
        forEachVector ([&] (size_t v) { change (result.vectors[v] = a.vectors[v], b.vectors[v]); });
        return result;
    }
};

/** Pair j of row i becomes pair i of row j. */
template <size_t numColumns, size_t numRows>
forcedinline void transpose (const std::array<WideFloats<numColumns>, numRows>& from,
                             std::array<WideFloats<numRows>, numColumns>& to) noexcept
{
#if HALCYNE_HAS_VECTOR_TYPES
    #pragma GCC unroll 4
    // Goes by blocks of four by four pairs, one vector per row; WideFloats asserts that both
    // counts are multiples of four. The arrays must not be the same object, or blocks still to be
    // read would be overwritten.
    for (size_t row = 0; row < numRows; row += 4)
    #pragma GCC unroll 4
        for (size_t column = 0; column < numColumns; column += 4)
        {
            const auto a = from[row].vectors[column / 4], b = from[row + 1].vectors[column / 4];
            const auto c = from[row + 2].vectors[column / 4], d = from[row + 3].vectors[column / 4];
            // With a0 for the first pair of a, this is a0 b0 a2 b2, and the odd one is a1 b1 a3
            // b3.
            const auto evenOfAB = __builtin_shufflevector (a, b, 0, 1, 8, 9, 4, 5, 12, 13);
            const auto oddOfAB = __builtin_shufflevector (a, b, 2, 3, 10, 11, 6, 7, 14, 15);
            const auto evenOfCD = __builtin_shufflevector (c, d, 0, 1, 8, 9, 4, 5, 12, 13);
            const auto oddOfCD = __builtin_shufflevector (c, d, 2, 3, 10, 11, 6, 7, 14, 15);
            // Joining the lower halves gives a0 b0 c0 d0; the upper halves give a2 b2 c2 d2 for
            // column + 2.
            to[column].vectors[row / 4] = __builtin_shufflevector (evenOfAB, evenOfCD, 0, 1, 2, 3, 8, 9, 10, 11);
            to[column + 1].vectors[row / 4] = __builtin_shufflevector (oddOfAB, oddOfCD, 0, 1, 2, 3, 8, 9, 10, 11);
            to[column + 2].vectors[row / 4] = __builtin_shufflevector (evenOfAB, evenOfCD, 4, 5, 6, 7, 12, 13, 14, 15);
            to[column + 3].vectors[row / 4] = __builtin_shufflevector (oddOfAB, oddOfCD, 4, 5, 6, 7, 12, 13, 14, 15);
        }
#else
    for (size_t row = 0; row < numRows; ++row)
        for (size_t column = 0; column < numColumns; ++column)
            to[column].set (row, from[row].at (column));
#endif
}

} // namespace halcyne
