// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LevelFollower.h"
#include "dsp/LongDelayLine.h"
#include "dsp/SampleMath.h"

namespace halcyne
{

/** Keeps the wildest results of an engine from the speakers. It looks ahead, and clips what it still misses. */
class CeilingLimiter
{
public:
    static constexpr float ceiling = 5.6234f; // 15 dB over full scale

    /** The samples in which the gain comes down for a peak: 5 ms. */
    static int findAttackLength (double sampleRate) noexcept
    {
        constexpr double seconds = 0.005;
        constexpr int longest = 1023;
        return std::clamp ((int) (seconds * sampleRate), 1, longest);
    }

    /** The delay should be about as long as the attack. */
    void prepare (double sampleRate, int delayInSamples)
    {
        constexpr double releaseSeconds = 0.1;
        constexpr double timeConstantsInAttack = 5.0; // less than 1 % is left to clip

        delay = delayInSamples;
        line.setMaximumDelay (delay);
        gain.setTimes (releaseSeconds, findAttackLength (sampleRate) / (timeConstantsInAttack * sampleRate), sampleRate);
        reset();
    }

    void reset() noexcept
    {
        line.reset();
        gain.reset (1.0f);
    }

    int getDelay() const noexcept { return delay; }

    void process (float* left, float* right, int numSamples) noexcept
    {
        if (delay == 0 && gain.getLevel() >= 1.0f && samples::peakOf (left, right, numSamples) <= ceiling)
            return;

        for (int i = 0; i < numSamples; ++i)
        {
            const float peak = std::max (std::abs (left[i]), std::abs (right[i]));
            line.write (makeStereo (left[i], right[i]));

            const auto limited = line.at (delay) * gain.process (peak > ceiling ? ceiling / peak : 1.0f);
            left[i] = std::clamp (leftOf (limited), -ceiling, ceiling);
            right[i] = std::clamp (rightOf (limited), -ceiling, ceiling);
        }
    }

private:
    LongStereoDelayLine line;
    LevelFollower gain;
    int delay = 0;
};

} // namespace halcyne
