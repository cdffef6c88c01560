// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/shared/CoreTools.h"

#include <array>

// Each reverb is two mono-in, stereo-out networks, one for each input channel. They run side by side in the two lanes of
// a StereoSample, so inside a core "left" and "right" name the network and not the loudspeaker.

namespace halcyne
{

/** What was tuned in samples at 48 kHz lasts as long at every other rate. */
inline float scaledToRate (float samplesAt48k, double sampleRate) noexcept
{
    return samplesAt48k * (float) (sampleRate / 48000.0);
}

/** The time constant of modulation depths, which bend the pitch while they change. */
inline constexpr double depthGlideSeconds = 0.05;

/** Steps of this many turns spread any number of phases evenly. */
inline constexpr float goldenTurn = 0.618034f;

inline float sineOfTurns (float turns) noexcept
{
    return -juce::dsp::FastMathApproximations::sin (juce::MathConstants<float>::twoPi * (wrapPhase (turns) - 0.5f));
}

/** The Hann window over 0..1. */
inline float hannAt (float position) noexcept
{
    return 0.5f - 0.5f * sineOfTurns (position + 0.25f);
}

/** What both networks give to one loudspeaker. */
forcedinline float meanOfSides (StereoSample sample) noexcept
{
    return 0.5f * (leftOf (sample) + rightOf (sample));
}

/** Of the lines first, first + step, and so on. */
template <size_t first = 0, size_t step = 1, size_t numLines>
forcedinline StereoSample sumOf (const std::array<StereoSample, numLines>& lines) noexcept
{
    auto sum = lines[first];

#pragma GCC unroll 12
    for (size_t i = first + step; i < numLines; i += step)
        sum += lines[i];

    return sum;
}

template <size_t numLines>
forcedinline StereoSample energyOf (const std::array<StereoSample, numLines>& lines) noexcept
{
    StereoSample sum (0.0f);

#pragma GCC unroll 12
    for (const auto line : lines)
        sum += line * line;

    return sum;
}

void resetEach (auto&... arrays) noexcept
{
    (std::ranges::for_each (arrays, [] (auto& part) { part.reset(); }), ...);
}

} // namespace halcyne
