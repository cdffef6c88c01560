// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/lustre/LustreCore.h"

#include "dsp/Hadamard8.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

namespace
{
// Lengths at a size factor of 1, in ascending order, because back() serves as the longest line
// when the tank's memory and the shimmer limiter are set up.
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

// Runs from 0.3 at size 0 to 2.0 at size 1. The tank's memory is reserved for size 1, so a larger
// size wouldn't fit.
constexpr double sizeFactor (double size) noexcept { return 0.3 + 1.7 * size; }

// The RC filters of the textbook, stepped by the backward Euler rule.
float highPassGainAt (double cutoff, double sampleRate) noexcept
{
    // For example, 30 Hz at a rate of 48000 gives 1 / (1 + 0.0039), about 0.996.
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
    // Room for the longest line at full size, 0.4578 seconds, while its motion stretches it as far
    // as it can.
    tank.prepare (sampleRate, (int) (lineSeconds.back() * sizeFactor (1.0) * sampleRate + LustreMotion::getReach (sampleRate)) + 2);

    for (size_t i = 0; i < diffusers.size(); ++i)
        diffusers[i].setMaximumDelay (diffuserDelays[i]);

    for (size_t i = 0; i < tankAllpasses.size(); ++i)
        tankAllpasses[i].setMaximumDelay (tankAllpassDelays[i]);

    for (size_t side = 0; side < motions.size(); ++side)
    {
        blooms[side].prepare (sampleRate);
        motions[side].prepare (sampleRate, startPhases[side], seeds[side]);
    }

    shimmerFeeds.prepare (sampleRate, seeds);
    shimmerLimiter.prepare (sampleRate);
    sparkle.prepare (sampleRate);
    dcBlocker.prepare (sampleRate, dcCutoff);
    prepareGlides (sampleRate, highPassGain, lowPassShare, bloomShare, density, allpassShare, dampShare, feedback, width);
    // Has to come last: it puts everything that was prepared above into its starting state.
    reset();
}

void LustreCore::reset() noexcept
{
    resetEach (blooms, diffusers, motions, tankAllpasses);
    resetAll (runs, preDelay, tank, shimmerFeeds, shimmerLimiter, sparkle, dcBlocker);
    resetAll (highPassGain, lowPassShare, bloomShare, density, allpassShare, dampShare, feedback, width);
    inputStages = {};
    damped = {};
}

void LustreCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    // The sound of a run is taken from what the tank already holds, and its input goes in
    // afterwards. Only listen sees the settings; feed relies on the glides aimed there and on the
    // taps it leaves behind.
    runs.process (
        left, right, numSamples, [&] { return listen (settings); }, [this] (const WideRun& input) { feed (input); });
}

void LustreCore::aim (const Settings& settings) noexcept
{
    for (auto& bloom : blooms)
        bloom.setAmount (settings.bloom);

    preDelay.aim ((int) (std::min (settings.preDelay, longestPreDelay) * sampleRate));
    highPassGain.aim (highPassGainAt (settings.highPass, sampleRate));
    lowPassShare.aim (lowPassShareAt (settings.lowPass, sampleRate));
    // Only fades the swell in or out. How slow the swell is was set in the blooms above.
    bloomShare.aim (settings.bloom > 0.0f ? 1.0f : 0.0f);
    density.aim (settings.density);
    // An allpass with a gain of zero still delays, so at a density of about 0.0017 or less the
    // tank fades over to the plain taps.
    allpassShare.aim (tankAllpassGain * settings.density > leastAllpassGain ? 1.0f : 0.0f);
    // Damp takes the cutoff from 22000 Hz down to 800 Hz. The cap keeps it below half the sample
    // rate: at 44100 it is 19845 Hz, which already catches the 19880 Hz of a damp of 0.1.
    dampShare.aim (lowPassShareAt (std::min (22000.0 - 21200.0 * settings.damp, 0.45 * sampleRate), sampleRate));
    // Goes from 0.1 to 0.95, so it stays below 1 at the longest decay. The root spreads out the
    // short end: a decay of 0.5 gives about 0.70.
    feedback.aim (0.1f + 0.85f * std::sqrt (settings.decay));
    shimmerFeeds.setSettings (settings.shimmer);
    // Reads the feedback glide, so it has to follow the aim above.
    shimmerLimiter.setTank (lineSeconds.back() * sizeFactor (settings.size), feedback.getLast());
    width.aim (settings.width);
    tank.setFrozen (settings.freeze);
    sparkle.setAmount (settings.boost);
}

forcedinline WideRun LustreCore::listen (const Settings& settings) noexcept
{
    aim (settings);
    readTank (settings);
    // One low-pass state for each line and side. It sits inside the loop, because feed sends these
    // same taps back, so highs fade faster with each round.
    filterLines (taps, [&] (size_t i, const auto& samples) { return damped += (samples - damped) * dampShare.valueAt (i); });

    for (size_t i = 0; i < taps.size(); ++i)
    {
        // Runs even while its share is 0, so that its memory holds recent sound when it fades in.
        const auto diffused = tankAllpasses[i].process (taps[i], tankAllpassDelays[i], density.get() * tankAllpassGain);
        taps[i] += (diffused - taps[i]) * allpassShare.get();
    }

    // A copy, so that the frozen sound is heard but doesn't get into the taps that feed writes
    // back.
    auto heard = taps;
    tank.addFrozenTo (heard);
    return polish (mixDown (heard));
}

forcedinline void LustreCore::readTank (const Settings& settings) noexcept
{
    // Each call moves a plate's motion on by one run, so this must happen exactly once per run.
    const auto leftSwings = motions[0].next (settings.motion), rightSwings = motions[1].next (settings.motion);
    std::array<int, LustreTank::numLines> lengths;
    LineSamples<LustreTank::numLines> swings;

    for (size_t i = 0; i < lengths.size(); ++i)
    {
        // Whole samples only; fractions come in with the swings. At 48000 and size 1 the first
        // line is 6000 samples long.
        lengths[i] = (int) (lineSeconds[i] * sizeFactor (settings.size) * sampleRate);
        swings.set (i, makeStereo (leftSwings[i], rightSwings[i]));
    }

    tank.read (lengths, swings, taps);
}

/** Each plate is stereo in itself, and only its outer side is heard. */
forcedinline WideRun LustreCore::mixDown (const Taps& heard) const noexcept
{
    const auto left = heard[0] + heard[2] + heard[5] + heard[7], right = heard[1] + heard[3] + heard[4] + heard[6];
    return ((left + right) + (left - right) * makeStereo (1.0f, -1.0f) * width.get()) * 0.25f;
}

forcedinline WideRun LustreCore::polish (const WideRun& run) noexcept
{
    if (sparkle.glides())
        return makeRun ([&] (size_t i) { return dcBlocker.process (sparkle.process (run.at (i))); });

    return makeRun ([&] (size_t i) { return dcBlocker.process (sparkle.processAtRest (run.at (i))); });
}

forcedinline void LustreCore::feed (const WideRun& input) noexcept
{
    const auto diffused = diffuse (swell (filterInput (preDelay.process (input))));
    preDelay.endRun();

    // The shimmer sums the taps, so it has to run before the Hadamard matrix mixes them in place.
    const auto fed = diffused + shimmer (diffused);
    Hadamard8::mix (taps);

    for (size_t i = 0; i < taps.size(); ++i)
        taps[i] = taps[i] * feedback.get() + fed * inputGains[i];

    tank.write (taps);
}

forcedinline WideRun LustreCore::filterInput (const WideRun& input) noexcept
{
    return makeRun ([&] (size_t i) {
        auto sample = input.at (i);

        for (auto& stage : inputStages)
        {
            // The exchange stores this sample for the next step and hands back the one before, so
            // a steady input adds nothing and dies away.
            stage.highPassed = (stage.highPassed + sample - std::exchange (stage.lastInput, sample)) * highPassGain.at (i);
            sample = stage.output += (stage.highPassed - stage.output) * lowPassShare.at (i);
        }

        return sample;
    });
}

forcedinline WideRun LustreCore::swell (const WideRun& input) noexcept
{
    if (bloomShare.restsAt (0.0f))
        return input;

    const auto gains = makeRun ([&] (size_t i) {
        const auto gainOf = [&] (size_t side) { return blooms[side].next (input.at (i).get (side)); };
        // While the share is this small the blooms aren't stepped, and the gain of 1 leaves the
        // input as it is.
        return bloomShare.valueAt (i) < faded ? StereoSample (1.0f) : makeStereo (gainOf (0), gainOf (1));
    });
    // With a share of 0.5 and a gain of 0.2, 0.6 of the input is left.
    return input + (input * gains - input) * bloomShare.get();
}

forcedinline WideRun LustreCore::diffuse (WideRun run) noexcept
{
    for (size_t i = 0; i < diffusers.size(); ++i)
        run = diffusers[i].process (run, diffuserDelays[i], density.get() * diffuserGains[i]);

    return run;
}

/** Voices that hardly shift make a loop that gains in a short tank, and nothing else in the tank has a ceiling. */
forcedinline WideRun LustreCore::shimmer (const WideRun& input) noexcept
{
    const auto tankSound = shimmerLimiter.process (input * shimmerHeadroom, sumOf (taps) * 0.25f);
    // The ceiling holds for the shimmer alone; feed adds the diffused input afterwards.
    return clampSides (shimmerFeeds.process (input, tankSound, feedback.get()) * shimmerGain, 1.0f);
}

} // namespace halcyne
