// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/bitfold/BitfoldCore.h"

namespace halcyne
{

namespace
{
constexpr double lookaheadSeconds = 0.005, releaseSeconds = 0.1;
constexpr int longestLookahead = 1023;
constexpr double attacksInLookahead = 5.0; // time constants: less than 1 % is left to clip
} // namespace

void BitfoldCore::prepare (double sampleRate)
{
    const int length = std::clamp ((int) (lookaheadSeconds * sampleRate), 1, longestLookahead);
    latency = length - 1;
    lookahead.setMaximumDelay (latency);
    gain.setTimes (releaseSeconds, length / (attacksInLookahead * sampleRate), sampleRate);
    shaper.prepare (sampleRate);
    reset();
}

void BitfoldCore::reset() noexcept
{
    shaper.reset();
    lookahead.reset();
    gain.reset (1.0f);
}

void BitfoldCore::process (const BitfoldShaper::Settings& settings, bool isWatched, float* left, float* right, int numSamples) noexcept
{
    shaper.setStructure (BitfoldShaper::Structure::of (settings));
    shaper->setSettings (settings);

    if (isWatched)
        shapeAndShow (left, right, numSamples);
    else
        shaper.process (left, right, numSamples);

    limit (left, right, numSamples);
}

void BitfoldCore::shapeAndShow (float* left, float* right, int numSamples) noexcept
{
    constexpr int chunkLength = 32; // the input's history is never further ahead than this

    for (int start = 0; start < numSamples; start += chunkLength)
    {
        const int end = std::min (start + chunkLength, numSamples);
        const auto show = [&] (auto& history) {
            for (int i = start; i < end; ++i)
                history.push (0.5f * (left[i] + right[i]));
        };

        show (display.input);
        shaper.process (left + start, right + start, end - start);
        show (display.output);
    }
}

void BitfoldCore::limit (float* left, float* right, int numSamples) noexcept
{
    for (int i = 0; i < numSamples; ++i)
    {
        const float peak = std::max (std::abs (left[i]), std::abs (right[i]));
        lookahead.write (makeStereo (left[i], right[i]));

        const auto limited = lookahead.at (latency) * gain.process (peak > ceiling ? ceiling / peak : 1.0f);
        left[i] = std::clamp (leftOf (limited), -ceiling, ceiling);
        right[i] = std::clamp (rightOf (limited), -ceiling, ceiling);
    }
}

} // namespace halcyne
