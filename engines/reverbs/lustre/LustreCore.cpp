// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/lustre/LustreCore.h"

#include "dsp/Hadamard8.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

namespace
{
constexpr std::array lineSeconds { 0.0625, 0.0822, 0.0998, 0.1205, 0.1398, 0.165, 0.1887, 0.2289 };
constexpr std::array inputGains { 0.4f, -0.3f, 0.35f, -0.25f, 0.3f, -0.2f, 0.25f, -0.15f };

// In samples at every rate, and at full density.
constexpr std::array diffuserDelays { 142, 379, 107, 277 };
constexpr std::array diffuserGains { 0.5f, 0.5f, 0.4f, 0.4f };
constexpr std::array tankAllpassDelays { 53, 71, 89, 113, 131, 149, 167, 191 };
constexpr float tankAllpassGain = 0.6f, leastAllpassGain = 0.001f;

constexpr std::array<std::uint32_t, 2> seeds { 625341585, 625341585 ^ 0x4f1bbd00 };
constexpr std::array startPhases { 0.0f, 0.5f };
constexpr float shimmerGain = 1.2403474f, shimmerHeadroom = 2.0f, faded = 1.0e-6f;
constexpr double dcCutoff = 38.2;

constexpr double sizeFactor (double size) noexcept { return 0.3 + 1.7 * size; }

// The RC filters of the textbook, stepped by the backward Euler rule.
float highPassGainAt (double cutoff, double sampleRate) noexcept
{
    return (float) (1.0 / (1.0 + juce::MathConstants<double>::twoPi * cutoff / sampleRate));
}

float lowPassShareAt (double cutoff, double sampleRate) noexcept
{
    return 1.0f - highPassGainAt (cutoff, sampleRate);
}
} // namespace

void LustreCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    preDelay.prepare (sampleRate, (int) (longestPreDelay * sampleRate));
    tank.prepare (sampleRate, (int) (lineSeconds.back() * sizeFactor (1.0) * sampleRate + LustreMotion::getReach (sampleRate)) + 2);

    for (size_t i = 0; i < diffusers.size(); ++i)
        diffusers[i].setMaximumDelay (diffuserDelays[i]);

    for (size_t i = 0; i < tankAllpasses.size(); ++i)
        tankAllpasses[i].setMaximumDelay (tankAllpassDelays[i]);

    for (size_t side = 0; side < motions.size(); ++side)
    {
        blooms[side].prepare (sampleRate);
        motions[side].prepare (sampleRate, startPhases[side], seeds[side]);
        shimmerFeeds[side].prepare (sampleRate, ShimmerFeed::usualSeed ^ seeds[side]);
    }

    shimmerLimiter.prepare (sampleRate);
    sparkle.prepare (sampleRate);
    dcBlocker.prepare (sampleRate, dcCutoff);
    prepareGlides (sampleRate, highPassGain, lowPassShare, bloomShare, inputDensity, tankDensity, allpassShare, dampShare, feedback, width);
    reset();
}

void LustreCore::reset() noexcept
{
    resetEach (blooms, diffusers, motions, tankAllpasses, shimmerFeeds);
    resetAll (clock, preDelay, tank, shimmerLimiter, sparkle, dcBlocker);
    resetAll (highPassGain, lowPassShare, bloomShare, inputDensity, tankDensity, allpassShare, dampShare, feedback, width);
    inputStages = {};
    damped = {};
}

void LustreCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    processInRuns (
        clock,
        left,
        right,
        numSamples,
        [&] { startRun (settings); },
        [&] (StereoSample sample) { return swell (filterInput (preDelay.process (sample))); },
        [&] (StereoSample sample) { return diffuse (sample); },
        [&] (StereoSample sample) { return ring (sample); },
        [&] (StereoSample sample) { return dcBlocker.process (sparkle.process (sample)); });
}

void LustreCore::startRun (const Settings& settings) noexcept
{
    const auto leftSwings = motions[0].next (settings.motion), rightSwings = motions[1].next (settings.motion);

    for (size_t i = 0; i < diffusers.size(); ++i)
        diffusers[i].startRun (diffuserDelays[i]);

    for (size_t i = 0; i < lineSeconds.size(); ++i)
    {
        tank.aim (i, (int) (lineSeconds[i] * sizeFactor (settings.size) * sampleRate), makeStereo (leftSwings[i], rightSwings[i]));
        tankAllpasses[i].startRun (tankAllpassDelays[i]);
    }

    for (size_t side = 0; side < motions.size(); ++side)
    {
        blooms[side].setAmount (settings.bloom);
        shimmerFeeds[side].setSettings (settings.shimmer);
    }

    preDelay.aim ((int) (std::min (settings.preDelay, longestPreDelay) * sampleRate));
    highPassGain.aim (highPassGainAt (settings.highPass, sampleRate));
    lowPassShare.aim (lowPassShareAt (settings.lowPass, sampleRate));
    bloomShare.aim (settings.bloom > 0.0f ? 1.0f : 0.0f);
    inputDensity.aim (settings.density);
    tankDensity.aim (settings.density);
    allpassShare.aim (tankAllpassGain * settings.density > leastAllpassGain ? 1.0f : 0.0f);
    dampShare.aim (lowPassShareAt (std::min (22000.0 - 21200.0 * settings.damp, 0.45 * sampleRate), sampleRate));
    feedback.aim (0.1f + 0.85f * std::sqrt (settings.decay));
    shimmerLimiter.setTank (lineSeconds.back() * sizeFactor (settings.size), feedback.get());
    width.aim (settings.width);
    tank.setFrozen (settings.freeze);
    sparkle.setAmount (settings.boost);
}

inline StereoSample LustreCore::diffuse (StereoSample input) noexcept
{
    const float densityNow = inputDensity.next();

    for (size_t i = 0; i < diffusers.size(); ++i)
        input = diffusers[i].process (input, diffuserGains[i] * densityNow);

    return input;
}

inline StereoSample LustreCore::ring (StereoSample input) noexcept
{
    const float loopGain = feedback.next();
    auto heard = readTank(), returned = heard;
    const auto fed = input + shimmer (input, shimmerLimiter.process (input * shimmerHeadroom, sumOf (heard) * 0.25f), loopGain);
    Hadamard8::mix (returned);

    for (size_t i = 0; i < returned.size(); ++i)
        returned[i] = returned[i] * loopGain + fed * inputGains[i];

    tank.addFrozenTo (heard);
    tank.write (returned);
    return mixDown (heard);
}

inline StereoSample LustreCore::filterInput (StereoSample input) noexcept
{
    const float gain = highPassGain.next(), share = lowPassShare.next();

    for (auto& stage : inputStages)
    {
        stage.highPassed = (stage.highPassed + input - std::exchange (stage.lastInput, input)) * gain;
        input = stage.output += (stage.highPassed - stage.output) * share;
    }

    return input;
}

inline StereoSample LustreCore::swell (StereoSample input) noexcept
{
    const float share = bloomShare.next();

    if (share < faded)
        return input;

    const auto swelling = input * makeStereo (blooms[0].next (leftOf (input)), blooms[1].next (rightOf (input)));
    return input + (swelling - input) * share;
}

inline LustreCore::Taps LustreCore::readTank() noexcept
{
    const float share = dampShare.next(), diffusedShare = allpassShare.next(), gain = tankAllpassGain * tankDensity.next();
    auto taps = tank.read();

    for (size_t i = 0; i < taps.size(); ++i)
    {
        damped[i] += (taps[i] - damped[i]) * share;
        const auto diffused = tankAllpasses[i].process (damped[i], gain);
        taps[i] = damped[i] + (diffused - damped[i]) * diffusedShare;
    }

    return taps;
}

/** Voices that hardly shift make a loop that gains in a short tank, and nothing else in the tank has a ceiling. */
inline StereoSample LustreCore::shimmer (StereoSample input, StereoSample tankSound, float loopGain) noexcept
{
    const auto feed = [&] (size_t side) { return shimmerFeeds[side].process (input.get (side), tankSound.get (side), loopGain); };
    return clampSides (makeStereo (feed (0), feed (1)) * shimmerGain, 1.0f);
}

/** Each plate is stereo in itself, and only its outer side is heard. */
inline StereoSample LustreCore::mixDown (const Taps& taps) noexcept
{
    const auto left = taps[0] + taps[2] + taps[5] + taps[7], right = taps[1] + taps[3] + taps[4] + taps[6];
    return ((left + right) + (left - right) * makeStereo (1.0f, -1.0f) * width.next()) * 0.25f;
}

} // namespace halcyne
