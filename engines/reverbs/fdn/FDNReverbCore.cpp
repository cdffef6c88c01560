// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/fdn/FDNReverbCore.h"

#include "dsp/Hadamard8.h"
#include "dsp/Primes.h"

namespace halcyne
{

namespace
{
constexpr std::array lineSeconds { 0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0509f, 0.0571f, 0.0641f, 0.0703f };
constexpr float meanLineSeconds = 0.04925f;
constexpr std::array diffuserShares { 0.053f, 0.107f, 0.157f, 0.211f }; // of the shortest line
constexpr double longestSeconds = 0.6, lengthGlideSeconds = 0.052, dcCutoff = 0.764;
constexpr int spareSamples = 64;

constexpr float deepestMod = 8.0f, slowestModRate = 0.05f; // samples, Hz
constexpr float inputGain = 0.354f, outputGain = 0.95f, fullDiffusion = 0.65f, skewedDecay = 0.3f;
constexpr float endlessFrom = 29.0f; // seconds
constexpr float highestLineGain = 0.9999f;
constexpr std::array<std::uint32_t, 2> shimmerSeeds { ShimmerFeed::usualSeed ^ 0x51a7, ShimmerFeed::usualSeed ^ 0xc0de };

constexpr float sizeFactor (float size) noexcept { return size * size * 7.5f + 0.5f; }

/** The gain with which a line of so many seconds loses 60 dB in the decay time. */
float gainOfLine (float seconds, float decay) noexcept
{
    const float decaySeconds = 0.25f + 29.75f * decay * decay * decay;
    return decaySeconds > endlessFrom ? 1.0f : std::pow (10.0f, -3.0f * seconds / decaySeconds);
}

/** The feed gives less the longer the tank rings. This makes up for it, in tenths of the decay. */
float shimmerMakeUp (float decay) noexcept
{
    constexpr std::array gains { 0.9f, 0.95f, 0.95f, 1.18f, 1.61f, 1.88f, 2.44f, 3.1f, 4.04f, 5.49f };
    const float place = 10.0f * std::min (decay, 0.9f);
    const auto below = std::min ((size_t) place, gains.size() - 2);
    return std::lerp (gains[below], gains[below + 1], place - (float) below) / 1.8f;
}

/** The cosine and the sine of a share of 45 degrees. */
StereoSample turnedBy (float share) noexcept
{
    const float angle = share * 0.25f * juce::MathConstants<float>::pi;
    return makeStereo (std::cos (angle), std::sin (angle));
}
} // namespace

void FDNReverbCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    tank.setMaximumDelay ((int) (longestSeconds * sampleRate) + spareSamples);

    for (size_t i = 0; i < diffusers.size(); ++i)
        diffusers[i].setMaximumDelay (nearestPrime ((int) (sizeFactor (1.0f) * lineSeconds[0] * diffuserShares[i] * sampleRate))
                                      + spareSamples);

    for (size_t i = 0; i < numLines; ++i)
    {
        lines[i].length.prepare (lengthGlideSeconds, sampleRate, ControlClock::interval);
        lines[i].modPhase = wrapPhase (goldenTurn * (float) i);
        lines[i].dcBlocker.prepare (sampleRate, dcCutoff);
        prepareGlides (sampleRate, lines[i].gain);
    }

    for (size_t side = 0; side < shimmerFeeds.size(); ++side)
    {
        shimmerFeeds[side].prepare (sampleRate, shimmerSeeds[side]);
        limiters[side].prepare (sampleRate);
    }

    modDepth.prepare (depthGlideSeconds, sampleRate, ControlClock::interval);
    prepareGlides (sampleRate, diffusion, shimmerGain, weave, pan, crossMix);
    grains.prepare (sampleRate);
    shelves.prepare (sampleRate);
    inputPeak.prepare (sampleRate);
    tunedTo.reset();
    reset();
}

void FDNReverbCore::reset() noexcept
{
    for (auto& line : lines)
        resetAll (line.length, line.gain, line.dcBlocker);

    resetEach (diffusers, limiters, shimmerFeeds);
    resetAll (clock, grains, tank, shelves, modDepth, diffusion, shimmerGain, weave, pan, crossMix, inputPeak);
    shownLevel = level = 0.0f;
}

void FDNReverbCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    inputPeak.add (left, right, numSamples);
    processInRuns (
        clock,
        left,
        right,
        numSamples,
        [&] { startRun (settings); },
        [&] (StereoSample sample) { return diffuse (grains.process (sample)); },
        [&] (StereoSample sample) { return ring (sample); });
    shownLevel = level;
}

void FDNReverbCore::tune (const Settings& settings) noexcept
{
    tunedTo = settings;
    tuneLengths (settings);
    tuneGains (settings);

    // The even lines stand so far to the left, the odd ones as far to the right.
    const float offCentre = 0.7f * (1.0f - 0.7f * settings.panorama);
    tuning.pan = turnedBy (1.0f - offCentre) * outputGain;
    tuning.crossMix = turnedBy (1.0f - std::abs (settings.skew)) * std::sqrt (0.5f);
    tuning.weave = turnedBy (settings.weave);

    for (auto& feed : shimmerFeeds)
        feed.setSettings ({ .amount = settings.shimmer, .wander = settings.wander });
}

void FDNReverbCore::tuneLengths (const Settings& settings) noexcept
{
    const float factor = sizeFactor (settings.size), rate = (float) sampleRate;

    // Without weave all lines are of one length, and their echoes fall together.
    for (size_t i = 0; i < numLines; ++i)
        tuning.lengths[i] = nearestPrime ((int) (((lineSeconds[i] - meanLineSeconds) * settings.weave + meanLineSeconds) * factor * rate));

    for (size_t i = 0; i < diffusers.size(); ++i)
        tuning.diffuserDelays[i] = nearestPrime ((int) (factor * lineSeconds[0] * diffuserShares[i] * rate));
}

void FDNReverbCore::tuneGains (const Settings& settings) noexcept
{
    tuning.lowGain = juce::Decibels::decibelsToGain (settings.low);
    tuning.highGain = juce::Decibels::decibelsToGain (settings.high);
    const float boost = std::max ({ tuning.lowGain, tuning.highGain, 1.0f }); // colours the tail, and must not lengthen it

    for (size_t side = 0; side < shimmerFeeds.size(); ++side)
    {
        const float decay = std::clamp (settings.decay + (side == 0 ? skewedDecay : -skewedDecay) * settings.skew, 0.0f, 1.0f);
        tuning.shimmerGain.set (side, inputGain * shimmerMakeUp (decay));
        tuning.loopGains[side] = 0.0f;

        for (size_t i = 0; i < numLines; ++i)
        {
            const float gain = gainOfLine ((float) (tuning.lengths[i] / sampleRate), decay);
            tuning.lineGains[i].set (side, std::min (gain / boost, highestLineGain));
            tuning.loopGains[side] = std::max (tuning.loopGains[side], gain);
        }
    }
}

void FDNReverbCore::startRun (const Settings& settings) noexcept
{
    if (tunedTo != settings)
        tune (settings);

    const float depth = modDepth.next (settings.smear * scaledToRate (deepestMod, sampleRate));

    for (size_t i = 0; i < numLines; ++i)
    {
        auto& line = lines[i];
        line.modPhase = ControlClock::movePhase (line.modPhase, slowestModRate * (float) (i + 1), (float) sampleRate);
        line.gain.aim (tuning.lineGains[i]);
        tank.aim (i, 0.0, line.length.next (tuning.lengths[i]) + depth * sineOfTurns (line.modPhase)); // all of it glides
    }

    for (size_t i = 0; i < diffusers.size(); ++i)
        diffusers[i].startRun (tuning.diffuserDelays[i]);

    grains.aim (settings.reverse);
    shelves.aim (tuning.lowGain, tuning.highGain);
    diffusion.aim (fullDiffusion * settings.smear * settings.weave);
    shimmerGain.aim (tuning.shimmerGain);
    weave.aim (tuning.weave);
    pan.aim (tuning.pan);
    crossMix.aim (tuning.crossMix);
}

inline StereoSample FDNReverbCore::diffuse (StereoSample input) noexcept
{
    const float diffuserGain = -diffusion.next();

    for (auto& diffuser : diffusers)
        input = diffuser.process (input, diffuserGain);

    return input * inputGain;
}

inline StereoSample FDNReverbCore::ring (StereoSample input) noexcept
{
    const auto taps = tank.read();
    const auto limitGain = limit (taps);
    std::array<StereoSample, numLines> returned;

    for (size_t i = 0; i < numLines; ++i)
        returned[i] = shelves.process (i, taps[i]);

    const auto fed = input + shimmer (input, sumOf (returned) * 0.25f);
    const auto turn = weave.next();
    Hadamard8::mix (returned, leftOf (turn), rightOf (turn));

    for (size_t i = 0; i < numLines; ++i)
        tank.write (i, softClipSides (fed + lines[i].dcBlocker.process (returned[i] * lines[i].gain.next() * limitGain)));

    return mixDown (taps);
}

inline StereoSample FDNReverbCore::limit (const std::array<StereoSample, numLines>& taps) noexcept
{
    const auto meanSquare = energyOf (taps) * (1.0f / (float) numLines);
    level = std::sqrt (leftOf (meanSquare));
    return makeStereo (limiters[0].next (level), limiters[1].next (std::sqrt (rightOf (meanSquare))));
}

inline StereoSample FDNReverbCore::shimmer (StereoSample input, StereoSample tankSound) noexcept
{
    const auto feed = [&] (size_t side) {
        return shimmerFeeds[side].process (input.get (side), tankSound.get (side), tuning.loopGains[side]);
    };
    return makeStereo (feed (0), feed (1)) * shimmerGain.next();
}

inline StereoSample FDNReverbCore::mixDown (const std::array<StereoSample, numLines>& taps) noexcept
{
    const auto even = sumOf<0, 2> (taps), odd = sumOf<1, 2> (taps);
    const auto sides = pan.next(), shares = crossMix.next(); // of a side's own network and of the other
    const auto toLeft = (even * leftOf (sides) + odd * rightOf (sides)) * shares;
    const auto toRight = (odd * leftOf (sides) + even * rightOf (sides)) * withSidesSwapped (shares);
    return makeStereo (leftOf (toLeft) + rightOf (toLeft), leftOf (toRight) + rightOf (toRight));
}

} // namespace halcyne
