// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LevelFollower.h"
#include "dsp/StereoSample.h"

namespace halcyne
{

/** The two halves of a SUP/COM knob of -1..1, each 0..1. Both rest around its middle. */
struct SupCom
{
    explicit SupCom (float knob = 0.0f) noexcept : suppression (halfOf (-knob)), compression (halfOf (knob)) {}

    float suppression, compression;

private:
    static float halfOf (float knob) noexcept { return std::clamp ((knob - 0.01f) / 0.99f, 0.0f, 1.0f); }
};

/** The upper half of that knob: it squeezes the wet signal of a delay, so that quiet repeats come forward. */
class SupComCompressor
{
public:
    static constexpr double attackSeconds = 0.002, releaseSeconds = 0.069;

    /** At the full amount. */
    struct Character
    {
        float threshold, ratio, makeUp, lowestGain;
    };

    explicit SupComCompressor (const Character& characterToUse) noexcept : character (characterToUse) {}

    void prepare (double sampleRate) noexcept
    {
        envelope.setTimes (attackSeconds, releaseSeconds, sampleRate);
        gain.prepare (0.01, sampleRate);
        reset();
    }

    void reset() noexcept
    {
        envelope.reset();
        gain.jumpTo (1.0f);
    }

    /** While this holds, process() changes nothing and may be left out. */
    bool restsAt (float amount) const noexcept { return amount <= 0.0f && gain.restsAt (1.0f) && envelope.getLevel() <= 0.0f; }

    forcedinline StereoSample process (StereoSample input, float amount) noexcept
    {
        if (amount <= 0.0f)
        {
            envelope.reset();
            return input * gain.next (1.0f);
        }

        const auto& [threshold, fullRatio, fullMakeUp, lowestGain] = character;
        const auto squares = input * input;
        const float level = std::max (envelope.process (std::sqrt (leftOf (squares) + rightOf (squares))), threshold);
        const float ratio = 1.0f + (fullRatio - 1.0f) * amount, makeUp = 1.0f + (fullMakeUp - 1.0f) * amount;
        return input * gain.next (std::max (makeUp * (threshold + (level - threshold) / ratio) / level, lowestGain));
    }

private:
    const Character character;
    LevelFollower envelope;
    Glide gain;
};

} // namespace halcyne
