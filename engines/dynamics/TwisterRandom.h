// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <random>

namespace halcyne
{

/** Noise that is listened to, such as hiss and dither: a Mersenne Twister, whose draws are the same on every platform. */
class TwisterRandom
{
public:
    explicit TwisterRandom (std::uint32_t seed = std::mt19937::default_seed) : generator (seed) {}

    /** From 0 up to, but never, 1. */
    float nextUnit() noexcept { return (float) (std::uint32_t) (generator() >> 8) * 0x1.0p-24f; }
    float nextBipolar() noexcept { return 2.0f * nextUnit() - 1.0f; }

private:
    std::mt19937 generator;
};

} // namespace halcyne
