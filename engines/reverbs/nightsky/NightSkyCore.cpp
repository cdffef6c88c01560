// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/nightsky/NightSkyCore.h"

#include "dsp/Primes.h"

namespace halcyne
{

namespace
{
// Makes the reverb in short runs, reading the tank for the output before the input of the same run
// is fed into it. The target gains are worked out once for each block, and each run then aims its
// glides and filters at them. The read leaves its taps and their mean behind, and the feed turns
// these into what is written back, so the two must alternate in that order. Shimmer branches off
// within the feed: a limited mix of input and tank goes through two reversed grains and returns to
// the lines in unequal shares.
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

// From 0.3 at the smallest size to 3 at the largest, where the longest line lasts 0.3411 s.
// Prepare takes the scale at size 1 to find how much memory the lines need.
constexpr double lineScale (double size) noexcept { return 0.3 + 2.7 * size; }
constexpr double diffuserScale (double size) noexcept { return 0.5 + size; }
} // namespace

void NightSkyCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    // Room for the longest line at full size and at the furthest swing: 0.3471 s, or 16661 samples
    // at 48 kHz with the one that makes up for the cut fraction.
    tank.setMaximumDelay ((int) ((lineSeconds.back() * lineScale (1.0) + deepestModSeconds) * sampleRate) + 1);

    for (size_t i = 0; i < diffusers.size(); ++i)
        diffusers[i].setMaximumDelay ((int) (diffuserSeconds[i] * diffuserScale (1.0) * sampleRate) + 1);

    // At 48 kHz the two sides get 37 and 53 samples. Being unequal, they smear left and right
    // differently. The allpass below is sized by the longer, so these must be known first.
    for (size_t side = 0; side < outputDelays.size(); ++side)
        outputDelays[side] = nearestPrime ((int) (outputSeconds[side] * sampleRate));

    outputAllpass.setMaximumDelay (std::ranges::max (outputDelays));

    grainSpan = (float) (grainSpanSeconds * sampleRate);
    // Ages count back from the newest sample. As they grow by two, a grain of 3840 samples at 48
    // kHz is over after 1920, or 40 ms, and the second one runs 300 samples ahead of the first.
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

// The phase of the modulation and the ages of the grains carry on through a reset; only prepare
// sets them back.
void NightSkyCore::reset() noexcept
{
    resetEach (diffusers);
    resetAll (runs, tank, shelves, modDepth, diffusion, loopGain, shimmer, shimmerLimiter, grainLine);
    resetAll (outputAllpass, outputShelves, dcBlocker, outputPeak);
}

void NightSkyCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    findGains (settings);
    runs.process (
        left, right, numSamples, [&] { return listen (settings); }, [this] (const WideRun& input) { feed (input); });
    outputPeak.add (left, right, numSamples);
}

/** Decay and boosts together must leave a loss in every round, or the tank drones, and at last sticks at its
    ceiling and is mute. What there is no room for of a boost is given to the output. */
void NightSkyCore::findGains (const Settings& settings) noexcept
{
    lowGain = juce::Decibels::decibelsToGain (settings.low);
    // Tone only ever takes from the high shelf: with high at +9 dB and tone at 1, the shelf ends
    // up at -3 dB.
    highGain = juce::Decibels::decibelsToGain (settings.high - darkestTone * settings.tone);

    loopTarget = std::lerp (lowestLoopGain, highestLoopGain, settings.decay);
    // The eighth root of a loop gain makes a tail eight times as long. At a decay of 0.5 the loop
    // gain is 0.649 and its root 0.947, which leaves room for a boost of 1.46. At full decay the
    // cap of 0.998 leaves a factor of 1, thus no boost inside the loop.
    largestBoost = std::min (std::pow (loopTarget, 1.0f / longestStretch), highestLoopGain) / loopTarget;
}

void NightSkyCore::aim (const Settings& settings) noexcept
{
    for (size_t i = 0; i < diffusers.size(); ++i)
        diffuserDelays[i] = (int) (diffuserSeconds[i] * diffuserScale (settings.size) * sampleRate);

    // The two stages multiply to the gain that was asked for. With room for 1.46, a boost of 9 dB,
    // or 2.82, is split into 1.46 in the loop and 1.93 at the output. A cut stays wholly in the
    // loop, and the output shelf rests at 1.
    shelves.aim (std::min (lowGain, largestBoost), std::min (highGain, largestBoost));
    outputShelves.aim (std::max (lowGain / largestBoost, 1.0f), std::max (highGain / largestBoost, 1.0f));
    diffusion.aim (0.3f + 0.45f * settings.texture);
    loopGain.aim (loopTarget);
    shimmerLimiter.setTank (lineSeconds.back() * lineScale (settings.size), loopTarget);
    // Tiny amounts become an exact zero, so that the glide can come to rest there and the grains
    // can be skipped.
    shimmer.aim (settings.shimmer > leastShimmer ? settings.shimmer : 0.0f);
}

forcedinline WideRun NightSkyCore::listen (const Settings& settings) noexcept
{
    aim (settings);
    readTank (settings);

    const auto even = sumOf<0, 2> (taps), odd = sumOf<1, 2> (taps);
    // Also needed by the feed at the end of this run, for the reflection and for the shimmer
    // limiter.
    meanOfTaps = (even + odd) * 0.125f;

    const auto smeared = outputAllpass.process (toLoudspeakers (even, odd) * 0.5f, outputDelays, -outputDiffusion);
    return makeRun ([&] (size_t i) { return dcBlocker.process (outputShelves.process (smeared.at (i))); });
}

forcedinline void NightSkyCore::readTank (const Settings& settings) noexcept
{
    modPhase = ControlClock::movePhase (modPhase, modRateInHz (settings.modRate), (float) sampleRate);
    // The glide moves once a run and is in samples: a depth of 0.3 swings each line by up to 86.4
    // samples at 48 kHz.
    const float depth = modDepth.next (settings.modDepth * (float) (deepestModSeconds * sampleRate));
    const auto sines = spreadSines<numLines> (modPhase, 1.0f / (float) numLines);

    for (size_t i = 0; i < numLines; ++i)
        taps[i] = tank.read (i, lineSeconds[i] * lineScale (settings.size) * sampleRate, depth * sines[i]);
}

forcedinline void NightSkyCore::feed (const WideRun& input) noexcept
{
    const auto diffused = diffuse (input);
    const auto grains = playBackwards (shimmerLimiter.process (diffused * shimmerHeadroom, meanOfTaps));

    // Householder's reflection takes twice the mean from each line.
    for (auto& tap : taps)
        tap = (tap - meanOfTaps * 2.0f) * loopGain.get();

    filterLines (taps, [&] (size_t, const auto& samples) { return shelves.process (samples); });

    // Only what goes round and the grains are clipped; the fresh input is added afterwards,
    // unclipped.
    for (size_t i = 0; i < numLines; ++i)
        tank.write (i, diffused * inputGain + softClipSides (taps[i] + grains * shimmerWeights[i]));
}

forcedinline WideRun NightSkyCore::diffuse (WideRun run) noexcept
{
    for (size_t i = 0; i < diffusers.size(); ++i)
        run = diffusers[i].process (run, diffuserDelays[i], -diffusion.get());

    return run;
}

// Once the shimmer has come to rest at zero, nothing is written to the grain line. It is already
// empty by then, as the end of the fade clears it.
forcedinline WideRun NightSkyCore::playBackwards (const WideRun& tankSound) noexcept
{
    if (shimmer.restsAt (0.0f))
        return 0.0f;

    return makeRun ([&] (size_t i) { return nextGrains (tankSound.at (i), shimmer.valueAt (i)); });
}

/** A tap that ages by two samples for each one that is written plays backwards. */
forcedinline StereoSample NightSkyCore::nextGrains (StereoSample tankSound, float amount) noexcept
{
    StereoSample grains (0.0f);

    if (amount < faded)
    {
        grainLine.reset(); // or it would play something old when it is next turned up
        return grains;
    }

    grainLine.write (tankSound);

    for (auto& age : grainAges)
    {
        // The age wraps before it reaches the span: with a span of 3840, 3836 goes to 3838 and
        // then to 0. The Hann window is zero at that point, which hides the jump from the oldest
        // sample to the newest.
        age += age + 2.0f < grainSpan ? 2.0f : 2.0f - grainSpan;
        grains += grainLine.read (age) * hannAt (age / grainSpan);
    }

    return grains * amount;
}

} // namespace halcyne
