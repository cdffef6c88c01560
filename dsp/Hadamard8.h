// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <array>
#include <utility>

namespace halcyne
{

/** Mixes the eight lines of a feedback delay network, of floats or StereoSamples, without changing their energy.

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
        forEachPair (lines, [] (Sample& a, Sample& b) { b = std::exchange (a, a + b) - b; });

#pragma GCC unroll 8
        for (auto& line : lines)
            line = line * scale;
    }

    /** With the cosine and sine of an angle from 0, where each line keeps to itself, to 45 degrees. */
    template <typename Sample>
    static forcedinline void mix (std::array<Sample, 8>& lines, float cosine, float sine) noexcept
    {
        forEachPair (lines, [=] (Sample& a, Sample& b) { b = std::exchange (a, a * cosine + b * sine) * sine - b * cosine; });
    }

private:
    template <typename Sample, typename Butterfly>
    static forcedinline void forEachPair (std::array<Sample, 8>& lines, Butterfly butterfly) noexcept
    {
#pragma GCC unroll 3
        for (size_t apart = 1; apart < 8; apart *= 2)
#pragma GCC unroll 8
            for (size_t i = 0; i < 8; ++i)
                if ((i & apart) == 0)
                    butterfly (lines[i], lines[i + apart]);
    }
};

} // namespace halcyne
