// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/LinearFade.h"
#include "engines/dynamics/PanLaw.h"

namespace halcyne
{

/** A gain and a balance: each channel is scaled, nothing moves across. Changes take 5 ms. */
class LevelPanCore
{
public:
    void prepare (double sampleRate) noexcept
    {
        constexpr double fadeSeconds = 0.005;
        level.prepare (fadeSeconds, sampleRate);
        pan.prepare (fadeSeconds, sampleRate);
    }

    void reset() noexcept
    {
        level.reset();
        pan.reset();
    }

    /** The level is 0..1 and the pan -1..1. */
    void process (float newLevel, float newPan, float* left, float* right, int numSamples) noexcept
    {
        level.aim (newLevel);
        pan.aim (newPan);
        auto gains = equalPowerGains (pan.get());

        for (int i = 0; i < numSamples; ++i)
        {
            if (pan.isMoving())
                gains = equalPowerGains (pan.next());

            const auto output = makeStereo (left[i], right[i]) * gains * level.next();
            left[i] = leftOf (output);
            right[i] = rightOf (output);
        }
    }

private:
    LinearFade level, pan;
};

} // namespace halcyne
