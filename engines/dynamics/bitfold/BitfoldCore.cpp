// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/bitfold/BitfoldCore.h"

namespace halcyne
{

// Shapes a stereo block in place and then limits it. While someone watches, the mono mix is
// recorded on both sides of the shaper, ahead of the limiter, so that its delay stays out of the
// pictures.
void BitfoldCore::prepare (double sampleRate)
{
    limiter.prepare (sampleRate, CeilingLimiter::findAttackLength (sampleRate) - 1);
    shaper.prepare (sampleRate);
    reset();
}

void BitfoldCore::reset() noexcept
{
    shaper.reset();
    limiter.reset();
}

void BitfoldCore::process (const BitfoldShaper::Settings& settings, bool isWatched, float* left, float* right, int numSamples) noexcept
{
    shaper.setStructure (BitfoldShaper::Structure::of (settings));
    shaper->setSettings (settings);

    if (isWatched)
        shapeAndShow (left, right, numSamples);
    else
        shaper.process (left, right, numSamples);

    limiter.process (left, right, numSamples);
}

void BitfoldCore::shapeAndShow (float* left, float* right, int numSamples) noexcept
{
    constexpr int chunkLength = 32; // the input's history is never further ahead than this

    for (int start = 0; start < numSamples; start += chunkLength)
    {
        // The last chunk may be shorter: 100 samples go as 32, 32, 32 and 4.
        const int end = std::min (start + chunkLength, numSamples);
        const auto show = [&] (auto& history) {
            for (int i = start; i < end; ++i)
                history.push (0.5f * (left[i] + right[i]));
        };

        // This has to come before the shaper, which overwrites left and right.
        show (display.input);
        shaper.process (left + start, right + start, end - start);
        show (display.output);
    }
}

} // namespace halcyne
