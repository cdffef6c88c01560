// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/noise/NoiseSource.h"

#include "dsp/RealFft.h"
#include "tests/support/RealtimeGuard.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Checks the noise by its spectrum and its level by comparing two sources. The first test renders
// one long block for each colour and measures the slope between two octaves. The second renders
// two sources in step and divides their samples, which needs both to make the same noise.
TEST (NoiseSource, eachColourHasItsSlope)
{
    constexpr int order = 15, size = 1 << order;

    for (const auto& [colour, decibelsPerOctave] :
         { std::pair { 0.0f, -6.0 }, { 25.0f, -3.0 }, { 50.0f, 0.0 }, { 75.0f, 6.0 }, { 100.0f, 12.0 } })
    {
        NoiseSource noise;
        noise.setParameter ("colour", colour);
        noise.prepare (48000.0, size);
        std::vector<float> left (size), right (size);
        std::vector<Bin> bins (size / 2 + 1);

        {
            const RealtimeGuard guard;
            noise.render (left.data(), right.data(), size);
            EXPECT_EQ (guard.violations(), "");
        }

        RealFft (order).forwardWindowed (left.data(), bins.data());
        // Gives the mean power per bin, as the octave from a bin holds as many bins as its number.
        // A sum would add 3 dB per octave.
        const auto levelOfOctave = [&] (size_t first) {
            double power = 0.0;

            for (size_t k = first; k < 2 * first; ++k)
                power += std::norm (bins[k]) / (double) first;

            return 10.0 * std::log10 (power);
        };

        // From bin 256 to 2048 is three octaves, so pink noise at colour 25 must fall by 9 dB.
        EXPECT_NEAR ((levelOfOctave (2048) - levelOfOctave (256)) / 3.0, decibelsPerOctave, 0.6) << colour;
        EXPECT_EQ (left, right);
    }
}

TEST (NoiseSource, itsLevelGlides)
{
    NoiseSource steady, turnedDown;
    std::vector<float> reference (240), faded (240), unused (240);

    for (auto* noise : { &steady, &turnedDown })
    {
        noise->prepare (48000.0, 240);
        noise->render (unused.data(), unused.data(), 240);
    }

    turnedDown.setParameter ("level", 0.0f);
    steady.render (reference.data(), unused.data(), 240);
    turnedDown.render (faded.data(), unused.data(), 240);
    EXPECT_NEAR (faded.front() / reference.front(), 1.0f, 0.01f);
    // In 240 samples, 5 ms, the level falls to 1/e.
    EXPECT_NEAR (faded.back() / reference.back(), std::exp (-1.0f), 0.01f);
}
