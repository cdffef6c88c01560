// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <cmath>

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

/** A place in a cycle of `size` samples, a power of two: the two samples around it and the way between them. */
struct CyclePlace
{
    /** Only the fraction of the phase counts. */
    CyclePlace (double phase, int size) noexcept
    {
        const double place = phase * size;
        auto whole = (long long) place;
        whole -= place < (double) whole ? 1 : 0;

        index = (int) (whole & (size - 1));
        next = (index + 1) & (size - 1);
        fraction = (float) (place - (double) whole);
    }

    float read (const float* cycle) const noexcept { return cycle[index] + (cycle[next] - cycle[index]) * fraction; }

    /** From two levels of the same size. */
    float read (const float* levelA, const float* levelB, float blend) const noexcept
    {
        const float a = read (levelA);
        return a + (read (levelB) - a) * blend;
    }

    int index, next;
    float fraction;
};

} // namespace halcyne
