// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/pitch/ShimmerFeed.h"

#include "dsp/pitch/Pitches.h"

namespace halcyne
{

namespace
{
// Mixes the reverb's input and tank, shifts the mix in two voices, the second about 37 ms late,
// and filters and scales their sum. processVoices() runs for each sample and first calls
// moveVoices() once in 64, which sets the ratios and gains that hold until its next call and lets
// driftVoices() move the random part of the pitch. prepare() has to come first, as the
// coefficients depend on the sample rate.
constexpr float twoPi = juce::MathConstants<float>::twoPi;

constexpr int moveInterval = 64; // samples; what moves the voices takes seconds
constexpr double secondVoiceSeconds = 0.037, glideSeconds = 0.01;
constexpr float inputShareOfBoth = 0.7f;

constexpr std::array<float, 2> vibratoRates { 0.07f, 0.11f }, vibratoStarts { 0.0f, 0.33f };
constexpr float vibratoCents = 4.0f;
// The two gains swing in opposite directions between 0.75 and 1, so their sum stays at 1.75 before
// downward shifts lower it.
constexpr float balanceRate = 0.05f, middleGain = 0.875f, balanceDepth = 0.125f;

constexpr float driftCents = 18.0f, secondsBetweenDraws = 0.12f;
constexpr double driftSeconds = 0.25;

constexpr float lowPassFrequency = 7500.0f, highPassFrequency = 120.0f;
constexpr float twoVoicesGain = 0.70710678f, outputGain = 0.85f * 3.0f;
constexpr float highestLoopGain = 0.999f;
} // namespace

void ShimmerFeed::prepare (double newSampleRate, std::uint32_t seed)
{
    sampleRate = (float) newSampleRate;
    secondVoiceLine.setMaximumDelay ((int) (secondVoiceSeconds * newSampleRate));

    // The RC filters of the textbook, stepped by the backward Euler rule.
    const float lowPassStep = twoPi * lowPassFrequency / sampleRate;
    lowPassShare = lowPassStep / (lowPassStep + 1.0f);
    highPassGain = 1.0f / (1.0f + twoPi * highPassFrequency / sampleRate);

    for (auto* glide : { &level, &inputShare, &tankShare })
        glide->prepare (glideSeconds, newSampleRate);

    for (auto& voice : voices)
        voice.drift = voice.driftTarget = 0.0f;

    driftShare = shareOfWay (driftSeconds, newSampleRate, moveInterval);
    samplesToDraw = 0;
    // reset() leaves the drift, its countdown and the random sequence alone; only prepare() starts
    // the same wander again.
    random.setSeed (seed);
    reset();
}

void ShimmerFeed::reset() noexcept
{
    for (size_t v = 0; v < voices.size(); ++v)
    {
        voices[v].shifter.reset();
        voices[v].vibratoPhase = vibratoStarts[v];
    }

    level.jumpTo (0.0f);

    for (auto* glide : { &level, &inputShare, &tankShare })
        glide->reset();

    secondVoiceLine.reset();
    balancePhase = lowPassed = highPassed = 0.0f;
    samplesToMove = 0;
}

float ShimmerFeed::processVoices (float input, float tank, float loopGain) noexcept
{
    if (--samplesToMove < 0)
        moveVoices();

    const bool hasTank = settings.source != Source::input, hasInput = settings.source != Source::tank;
    const float source = input * inputShare.next (! hasInput ? 0.0f : hasTank ? inputShareOfBoth
                                                                              : 1.0f)
                         + tank * tankShare.next (hasTank ? 1.0f : 0.0f);
    secondVoiceLine.write (source);

    const auto sing = [] (Voice& voice, float sample) { return voice.gain * voice.shifter.processSample (sample, voice.ratio); };
    const float sum = sing (voices[0], source) + sing (voices[1], secondVoiceLine.at (secondVoiceLine.getMaximumDelay()));

    // The high pass works on the differences of its input, and this change is just that, so no
    // earlier sample is kept for it.
    const float change = (twoVoicesGain * sum - lowPassed) * lowPassShare;
    lowPassed += change;
    highPassed = (highPassed + change) * highPassGain;

    // The same limit as in sleeps(): below it the level has to aim at exactly 0, or it could
    // settle above silence and the feed would not fall asleep.
    const float amount = settings.amount > smallestAmount ? settings.amount : 0.0f;
    return highPassed * level.next (outputGain * amount * (1.0f - std::clamp (loopGain, 0.0f, highestLoopGain)));
}

void ShimmerFeed::moveVoices() noexcept
{
    const auto swing = [this] (float& phase, float rate) {
        phase = wrapPhase (phase + moveInterval * rate / sampleRate);
        return std::sin (twoPi * phase);
    };

    // The count is lowered before it is tested, so 63 makes 64 samples from one move to the next.
    samplesToMove = moveInterval - 1;
    const float balance = balanceDepth * swing (balancePhase, balanceRate);

    if (settings.wander > 0.0f)
        driftVoices();

    for (size_t v = 0; v < voices.size(); ++v)
    {
        auto& voice = voices[v];
        const float cents = vibratoCents * swing (voice.vibratoPhase, vibratoRates[v]) + driftCents * settings.wander * voice.drift;
        voice.ratio = ratioOfSemitones (settings.semitones[v] + 0.01f * cents);

        // Downwards, several of the shifter's bins meet in one and add up.
        voice.gain = (middleGain + (v == 0 ? balance : -balance)) * std::min (voice.ratio, 1.0f);
    }
}

void ShimmerFeed::driftVoices() noexcept
{
    const bool draws = samplesToDraw <= 0;
    // The overshoot carries over to the next draw. At 44.1 kHz, 5292 samples are no multiple of
    // 64: 83 calls end at -20, and the next wait is 20 samples shorter, which keeps the average at
    // 0.12 s.
    samplesToDraw += (draws ? (int) (secondsBetweenDraws * sampleRate) : 0) - moveInterval;

    for (auto& voice : voices)
    {
        if (draws)
            voice.driftTarget = random.nextBipolar();

        voice.drift += (voice.driftTarget - voice.drift) * driftShare;
    }
}

} // namespace halcyne
