// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <span>

namespace halcyne
{

/** Two neighbouring band limits of a waveform, and how much of the second is heard. */
struct MipPick
{
    static constexpr float lowestHz = 4.0f; // where level 0 begins
    static constexpr float highestHarmonicHz = 22050.0f;

    int levelA = 0, levelB = 0;
    float blend = 0.0f;

    static MipPick forFrequency (float hz, float levelsPerOctave, int numLevels) noexcept
    {
        if (! (hz > lowestHz))
            return {};

        const int last = numLevels - 1;
        const float place = std::min (levelsPerOctave * std::log2 (hz / lowestHz), (float) last);
        const int level = (int) place;
        return { level, std::min (level + 1, last), place - (float) level };
    }
};

/** The fraction of a phase in 32 bits, which wrap around by themselves. */
struct CyclePhase
{
    CyclePhase (double cycles = 0.0) noexcept : bits ((std::uint32_t) (std::int64_t) (cycles * 0x1p32)) {}

    CyclePhase& operator+= (CyclePhase other) noexcept
    {
        bits += other.bits;
        return *this;
    }

    /** From 0 to below 1. */
    float toFloat() const noexcept { return (float) (std::int32_t) (bits >> 8) * 0x1p-24f; }

    std::uint32_t bits;
};

/** A place in a cycle of `size` samples, a power of two: the two samples around it and the way between them. */
struct CyclePlace
{
    CyclePlace (CyclePhase phase, int size) noexcept
    {
        const auto place = (std::uint64_t) phase.bits * (std::uint32_t) size;
        index = (std::uint32_t) (place >> 32);
        next = (index + 1) & (std::uint32_t) (size - 1);
        fraction = (float) (std::uint32_t) place * 0x1p-32f;
    }

    float read (const float* cycle) const noexcept { return cycle[index] + (cycle[next] - cycle[index]) * fraction; }

    /** From two levels of the same size. */
    float read (const float* levelA, const float* levelB, float blend) const noexcept
    {
        const float a = read (levelA);
        return a + (read (levelB) - a) * blend;
    }

    std::uint32_t index, next;
    float fraction;
};

} // namespace halcyne
