// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/WideRun.h"
#include "engines/shared/CoreTools.h"

#include <array>

// Each reverb is two mono-in, stereo-out networks, one for each input channel. They run side by side on the two sides of
// a WideRun, so inside a core "left" and "right" name the network and not the loudspeaker.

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

forcedinline float sineOfTurns (float turns) noexcept
{
    return -juce::dsp::FastMathApproximations::sin (juce::MathConstants<float>::twoPi * (wrapPhase (turns) - 0.5f));
}

/** Of phases that lie so many turns apart. */
template <size_t count>
forcedinline std::array<float, count> spreadSines (float firstPhase, float apart) noexcept
{
    std::array<float, count> sines;

    for (size_t i = 0; i < count; ++i)
        sines[i] = sineOfTurns (firstPhase + apart * (float) i);

    return sines;
}

/** Moves the phases of LFOs on by a run, at these rates in Hz. */
template <size_t count>
forcedinline auto moveSines (std::array<float, count>& phases, std::array<float, count> rates, float sampleRate) noexcept
{
    std::array<float, count> sines;

    for (size_t i = 0; i < count; ++i)
    {
        phases[i] = ControlClock::movePhase (phases[i], rates[i], sampleRate);
        sines[i] = sineOfTurns (phases[i]);
    }

    return sines;
}

/** The Hann window over 0..1. */
inline float hannAt (float position) noexcept
{
    return 0.5f - 0.5f * sineOfTurns (position + 0.25f);
}

/** A run of each of a tank's lines. */
template <size_t numLines>
using LineRuns = std::array<WideRun, numLines>;

/** One sample of each of a tank's lines. */
template <size_t numLines>
using LineSamples = WideFloats<numLines>;

/** Filters go sample by sample, but through all lines at once: filter (i, samples) returns what becomes of them. */
template <size_t numLines>
forcedinline void filterLines (LineRuns<numLines>& lines, auto&& filter) noexcept
{
    std::array<LineSamples<numLines>, runLength> samples;
    transpose (lines, samples);

    for (size_t i = 0; i < runLength; ++i)
        samples[i] = filter (i, samples[i]);

    transpose (samples, lines);
}

/** Takes what the two networks have for either loudspeaker, and gives each its mean. */
forcedinline WideRun toLoudspeakers (const WideRun& left, const WideRun& right) noexcept
{
    return (joinSides (left, right) + joinSides (right, left).withSidesSwapped()) * 0.5f;
}

/** Of the lines first, first + step, and so on. */
template <size_t first = 0, size_t step = 1, size_t numLines>
forcedinline WideRun sumOf (const LineRuns<numLines>& lines) noexcept
{
    auto sum = lines[first];

#pragma GCC unroll 12
    for (size_t i = first + step; i < numLines; i += step)
        sum += lines[i];

    return sum;
}

template <size_t numLines>
forcedinline WideRun energyOf (const LineRuns<numLines>& lines) noexcept
{
    WideRun sum (0.0f);

    for (const auto& line : lines)
        sum += line * line;

    return sum;
}

void resetEach (auto&... arrays) noexcept
{
    (std::ranges::for_each (arrays, [] (auto& part) { part.reset(); }), ...);
}

} // namespace halcyne
