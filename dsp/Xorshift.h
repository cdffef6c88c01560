// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cstdint>

namespace halcyne
{

/** Moves the state of Marsaglia's 32-bit xorshift generator one step on, and returns it. A state of 0 stays 0. */
constexpr std::uint32_t stepXorshift (std::uint32_t& state) noexcept
{
    state ^= state << 13;
    state ^= state >> 17;
    return state ^= state << 5;
}

/** Repeatable random numbers from that generator, whose low bits are as good as its high ones. */
class Xorshift
{
public:
    constexpr Xorshift (std::uint32_t seed = 1) noexcept : state (seed != 0 ? seed : 1) {}

    float nextBipolar() noexcept { return (float) (std::int32_t) stepXorshift (state) * 0x1.0p-31f; }
    float nextUnit() noexcept { return (float) (stepXorshift (state) >> 8) * 0x1.0p-24f; }

private:
    std::uint32_t state;
};

} // namespace halcyne
