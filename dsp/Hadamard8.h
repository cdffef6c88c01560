// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <array>
#include <utility>

namespace halcyne
{

/** Mixes the eight lines of a feedback delay network, of single samples or of whole runs, without changing their energy.

    The matrix is R x R x R (Kronecker products) with R = [[cos, sin], [sin, -cos]], worked out in three passes of
    butterflies. At its full angle of 45 degrees it is Hadamard's matrix in Sylvester's order, over the root of 8.
*/
struct Hadamard8
{
    /** Every line gets an equal share of every other. */
    template <typename Sample>
    static forcedinline void mix (std::array<Sample, 8>& lines) noexcept
    {
        constexpr float scale = 0.35355339f;

#pragma GCC unroll 12
        for (const auto& [a, b] : butterflies)
        {
            const Sample sum = lines[a] + lines[b];
            lines[b] = lines[a] - lines[b];
            lines[a] = sum;
        }

#pragma GCC unroll 8
        for (auto& line : lines)
            line = line * scale;
    }

    /** With the cosine and sine of an angle from 0, where each line keeps to itself, to 45 degrees. */
    template <typename Sample, typename Factor>
    static forcedinline void mix (std::array<Sample, 8>& lines, const Factor& cosine, const Factor& sine) noexcept
    {
#pragma GCC unroll 12
        for (const auto& [a, b] : butterflies)
        {
            const Sample sum = lines[a] * cosine + lines[b] * sine;
            lines[b] = lines[a] * sine - lines[b] * cosine;
            lines[a] = sum;
        }
    }

private:
    // clang-format off
    static constexpr std::pair<size_t, size_t> butterflies[] { { 0, 1 }, { 2, 3 }, { 4, 5 }, { 6, 7 },
                                                               { 0, 2 }, { 1, 3 }, { 4, 6 }, { 5, 7 },
                                                               { 0, 4 }, { 1, 5 }, { 2, 6 }, { 3, 7 } };
    // clang-format on
};

} // namespace halcyne
