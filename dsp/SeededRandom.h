// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cstdint>

namespace halcyne
{

/** Random numbers for the audio thread that are the same after every seeding, so a bounce sounds like the playback.

    It is the linear congruential generator of Numerical Recipes, whose low bits are poor: only the upper 24 are used.
*/
class SeededRandom
{
public:
    constexpr explicit SeededRandom (std::uint32_t seed = 1) noexcept : state (seed) {}

    constexpr void setSeed (std::uint32_t seed) noexcept { state = seed; }

    /** The whole state, one step on. */
    constexpr std::uint32_t nextBits() noexcept { return state = state * 1664525u + 1013904223u; }

    /** From 0 up to, but never, 1. */
    constexpr float nextUnit() noexcept { return (float) (nextBits() >> 8) * 0x1.0p-24f; }

    /** From -1 up to, but never, 1. */
    constexpr float nextBipolar() noexcept { return 2.0f * nextUnit() - 1.0f; }

private:
    std::uint32_t state;
};

} // namespace halcyne
