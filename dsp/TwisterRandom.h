// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cstdint>
#include <random>

namespace halcyne
{

/** Chance that must show no pattern, such as hiss, dither or the places of stars: a Mersenne Twister, whose floats are the same
 * on every platform. */
class TwisterRandom
{
public:
    explicit TwisterRandom (std::uint32_t seed = std::mt19937::default_seed) : generator (seed) {}

    /** From 0 up to, but never, 1. */
    float nextUnit() noexcept { return (float) (std::uint32_t) (generator() >> 8) * 0x1.0p-24f; }
    float nextBipolar() noexcept { return 2.0f * nextUnit() - 1.0f; }

    /** From the lowest to the highest, both included. */
    int nextInt (int lowest, int highest) noexcept { return std::uniform_int_distribution (lowest, highest) (generator); }

private:
    std::mt19937 generator;
};

} // namespace halcyne
