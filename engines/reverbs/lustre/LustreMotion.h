// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/SeededRandom.h"

#include <array>

namespace halcyne
{

/** How the eight lines of one plate stretch and shrink: each on a sine of its own, and on a random walk. */
class LustreMotion
{
public:
    static constexpr size_t numLines = 8;

    struct Settings
    {
        float depth = 0.25f, rate = 0.5f, drift = 0.0f; // 0..1
    };

    /** The furthest that a line gets from its length, in samples. */
    static float getReach (double sampleRate) noexcept;

    /** Two plates differ by their seeds, and by their phases of 0..1. */
    void prepare (double newSampleRate, float newStartPhase, std::uint32_t seed) noexcept;
    void reset() noexcept;

    /** Moves on by one run of a ControlClock, and returns what is added to each length, in samples. */
    std::array<float, numLines> next (const Settings&) noexcept;

private:
    struct Walk
    {
        float place = 0.0f, target = 0.0f; // -1..1
        int samplesToDraw = 0;
    };

    std::array<float, numLines> swing (const Settings&) noexcept;
    void moveWalks() noexcept;

    float sampleRate = 48000.0f;
    float startPhase = 0.0f, breathPhase = 0.0f;
    std::array<float, numLines> phases {};
    std::array<Walk, numLines> walks;
    float walkShare = 1.0f;
    Glide depth, drift;
    SeededRandom random;
};

} // namespace halcyne
