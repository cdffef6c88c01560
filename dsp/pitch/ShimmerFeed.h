// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/LongDelayLine.h"
#include "dsp/pitch/StftShifter.h"
#include "dsp/SeededRandom.h"

namespace halcyne
{

/** What a reverb feeds back into its tank to make it shimmer: two shifted voices of its own sound, which waver by a few
    cents and slowly trade places, without their lows and highs.

    Call process() for every sample, whatever the amount: it fades in and out by itself, and while it is off it costs
    nothing and stands still.
*/
class ShimmerFeed
{
public:
    enum class Source
    {
        input,
        tank,
        both
    };

    struct Settings
    {
        float amount = 0.0f; // 0..1
        Source source = Source::tank;
        std::array<float, 2> semitones { 12.0f, 19.0f };
        float wander = 0.0f; // 0..1, of the pitch by chance
    };

    static constexpr std::uint32_t usualSeed = 0x9e3779b9;

    /** Two feeds need different seeds, or they wander together. */
    void prepare (double newSampleRate, std::uint32_t seed = usualSeed);
    void reset() noexcept;

    void setSettings (const Settings& newSettings) noexcept { settings = newSettings; }

    /** Takes the reverb's input, what its tank holds, and the tank's feedback of 0..1: the longer the tank rings by
        itself, the less shimmer it is given. */
    float process (float input, float tank, float loopGain) noexcept
    {
        return sleeps() ? 0.0f : processVoices (input, tank, loopGain);
    }

    /** Falls asleep if it is off and has faded out. From then on process() may be left out, until the settings change. */
    bool sleeps() noexcept
    {
        if (settings.amount > smallestAmount || level.get() > silence)
            return false;

        level.jumpTo (0.0f);
        return true;
    }

private:
    static constexpr float smallestAmount = 0.0001f, silence = 1.0e-7f;

    struct Voice
    {
        StftShifter shifter;
        float ratio = 1.0f, gain = 1.0f;
        float vibratoPhase = 0.0f;
        float drift = 0.0f, driftTarget = 0.0f; // -1..1
    };

    float processVoices (float input, float tank, float loopGain) noexcept;
    void moveVoices() noexcept;
    void driftVoices() noexcept;

    Settings settings;
    float sampleRate = 48000.0f;

    std::array<Voice, 2> voices;
    LongDelayLine secondVoiceLine;
    float balancePhase = 0.0f;
    int samplesToMove = 0, samplesToDraw = 0;
    float driftShare = 0.0f;
    SeededRandom random { usualSeed };

    Glide level, inputShare, tankShare;
    float lowPassShare = 0.5f, highPassGain = 0.99f;
    float lowPassed = 0.0f, highPassed = 0.0f;
};

} // namespace halcyne
