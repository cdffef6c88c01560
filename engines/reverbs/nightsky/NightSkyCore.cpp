// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/nightsky/NightSkyCore.h"

#include "dsp/Primes.h"

namespace halcyne
{

namespace
{
constexpr std::array lineSeconds { 0.0297, 0.0371, 0.0443, 0.0539, 0.0671, 0.0797, 0.0973, 0.1137 };
constexpr std::array diffuserSeconds { 0.0047, 0.0061, 0.0083, 0.0113 };
constexpr std::array outputSeconds { 0.00077, 0.0011 };
constexpr double deepestModSeconds = 0.006, grainSpanSeconds = 0.08, secondGrainSeconds = 0.0125, dcCutoff = 19.1;

constexpr float inputGain = 0.354f, outputDiffusion = 0.5f, darkestTone = 12.0f; // the last in dB
constexpr float leastShimmer = 0.001f, shimmerHeadroom = 0.5f, faded = 1.0e-6f;

constexpr float lowestLoopGain = 0.3f, highestLoopGain = 0.998f;
constexpr float longestStretch = 8.0f; // of the tail, by a boosted shelf

/** One turn of a raised sine over the lines. */
constexpr std::array shimmerWeights { 0.5f, 0.85341f, 1.0f, 0.85398f, 0.5008f, 0.14715f, 0.0f, 0.14546f };

constexpr double lineScale (double size) noexcept { return 0.3 + 2.7 * size; }
constexpr double diffuserScale (double size) noexcept { return 0.5 + size; }
} // namespace

void NightSkyCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    tank.setMaximumDelay ((int) ((lineSeconds.back() * lineScale (1.0) + deepestModSeconds) * sampleRate) + 1);

    for (size_t i = 0; i < diffusers.size(); ++i)
        diffusers[i].setMaximumDelay ((int) (diffuserSeconds[i] * diffuserScale (1.0) * sampleRate) + 1);

    for (size_t side = 0; side < outputAllpasses.size(); ++side)
    {
        outputDelays[side] = nearestPrime ((int) (outputSeconds[side] * sampleRate));
        outputAllpasses[side].setMaximumDelay (outputDelays[side]);
    }

    grainSpan = (float) (grainSpanSeconds * sampleRate);
    grainAges = { 0.0f, (float) (secondGrainSeconds * sampleRate) };
    grainLine.setMaximumDelay ((int) grainSpan + 1);

    modPhase = 0.0f;
    modDepth.prepare (depthGlideSeconds, sampleRate, ControlClock::interval);
    prepareGlides (sampleRate, diffusion, loopGain, shimmer);
    shelves.prepare (sampleRate);
    outputShelves.prepare (sampleRate);
    shimmerLimiter.prepare (sampleRate);
    dcBlocker.prepare (sampleRate, dcCutoff);
    outputPeak.prepare (sampleRate);
    reset();
}

void NightSkyCore::reset() noexcept
{
    resetEach (diffusers, outputAllpasses);
    resetAll (clock,
              tank,
              shelves,
              modDepth,
              diffusion,
              loopGain,
              shimmer,
              shimmerLimiter,
              grainLine,
              outputShelves,
              dcBlocker,
              outputPeak);
}

void NightSkyCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    findGains (settings);
    processInRuns (
        clock,
        left,
        right,
        numSamples,
        [&] { startRun (settings); },
        [&] (StereoSample sample) { return diffuse (sample); },
        [&] (StereoSample sample) { return ring (sample); },
        [&] (StereoSample sample) { return finish (sample); });
    outputPeak.add (left, right, numSamples);
}

/** Decay and boosts together must leave a loss in every round, or the tank drones, and at last sticks at its
    ceiling and is mute. What there is no room for of a boost is given to the output. */
void NightSkyCore::findGains (const Settings& settings) noexcept
{
    lowGain = juce::Decibels::decibelsToGain (settings.low);
    highGain = juce::Decibels::decibelsToGain (settings.high - darkestTone * settings.tone);

    loopTarget = std::lerp (lowestLoopGain, highestLoopGain, settings.decay);
    largestBoost = std::min (std::pow (loopTarget, 1.0f / longestStretch), highestLoopGain) / loopTarget;
}

void NightSkyCore::startRun (const Settings& settings) noexcept
{
    for (size_t i = 0; i < diffusers.size(); ++i)
        diffusers[i].startRun ((int) (diffuserSeconds[i] * diffuserScale (settings.size) * sampleRate));

    modPhase = ControlClock::movePhase (modPhase, modRateInHz (settings.modRate), (float) sampleRate);
    const float depth = modDepth.next (settings.modDepth * (float) (deepestModSeconds * sampleRate));

    for (size_t i = 0; i < lineSeconds.size(); ++i)
        tank.aim (i, lineSeconds[i] * lineScale (settings.size) * sampleRate, depth * sineOfTurns (modPhase + 0.125f * (float) i));

    shelves.aim (std::min (lowGain, largestBoost), std::min (highGain, largestBoost));
    outputShelves.aim (std::max (lowGain / largestBoost, 1.0f), std::max (highGain / largestBoost, 1.0f));
    diffusion.aim (0.3f + 0.45f * settings.texture);
    loopGain.aim (loopTarget);
    shimmerLimiter.setTank (lineSeconds.back() * lineScale (settings.size), loopTarget);
    shimmer.aim (settings.shimmer > leastShimmer ? settings.shimmer : 0.0f);
}

inline StereoSample NightSkyCore::diffuse (StereoSample input) noexcept
{
    const float diffuserGain = -diffusion.next();

    for (auto& diffuser : diffusers)
        input = diffuser.process (input, diffuserGain);

    return input;
}

inline StereoSample NightSkyCore::ring (StereoSample input) noexcept
{
    const float gain = loopGain.next();
    const auto taps = tank.read();
    const auto even = sumOf<0, 2> (taps), odd = sumOf<1, 2> (taps);
    const auto mean = (even + odd) * 0.125f;
    const auto grains = playBackwards (shimmerLimiter.process (input * shimmerHeadroom, mean));

    // Householder's reflection takes twice the mean from each line.
    for (size_t i = 0; i < taps.size(); ++i)
    {
        const auto returned = shelves.process (i, (taps[i] - mean * 2.0f) * gain) + grains * shimmerWeights[i];
        tank.write (i, input * inputGain + softClipSides (returned));
    }

    return makeStereo (meanOfSides (even), meanOfSides (odd)) * 0.5f;
}

inline StereoSample NightSkyCore::finish (StereoSample output) noexcept
{
    const auto smear = [&] (size_t side) {
        return outputAllpasses[side].process (output.get (side), outputDelays[side], -outputDiffusion);
    };
    return dcBlocker.process (outputShelves.process (0, makeStereo (smear (0), smear (1))));
}

/** A tap that ages by two samples for each one that is written plays backwards. */
inline StereoSample NightSkyCore::playBackwards (StereoSample tankSound) noexcept
{
    const float amount = shimmer.next();
    StereoSample grains (0.0f);

    if (amount < faded)
    {
        grainLine.reset(); // or it would play something old when it is next turned up
        return grains;
    }

    grainLine.write (tankSound);

    for (auto& age : grainAges)
    {
        age += age + 2.0f < grainSpan ? 2.0f : 2.0f - grainSpan;
        grains += grainLine.read (age) * hannAt (age / grainSpan);
    }

    return grains * amount;
}

} // namespace halcyne
