// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/fdn/FDNReverbCore.h"

#include "dsp/Hadamard8.h"
#include "dsp/Primes.h"

namespace halcyne
{

namespace
{
// Runs two eight-line feedback networks, one per stereo side, over the input in short runs. For
// each run, listen reads the lines from the tank into taps and mixes the output from them, then
// feed filters, mixes and scales the same taps and writes them back together with the diffused
// input. The taps are the link between the two halves, so listen has to come first. A change of
// settings is worked out once into tuning, and the glides are aimed at that on each run. prepare
// has to come before process, because it sizes the delays.
constexpr std::array lineSeconds { 0.0297f, 0.0371f, 0.0411f, 0.0437f, 0.0509f, 0.0571f, 0.0641f, 0.0703f };
// Has to stay the mean of the eight lengths above, so that weave spreads the lines around it
// without shifting their average.
constexpr float meanLineSeconds = 0.04925f;
constexpr std::array diffuserShares { 0.053f, 0.107f, 0.157f, 0.211f }; // of the shortest line
// At full size the longest line takes 0.0703 * 8 = 0.5624 s, which has to fit into longestSeconds.
constexpr double longestSeconds = 0.6, lengthGlideSeconds = 0.052, dcCutoff = 0.764;
constexpr int spareSamples = 64;

constexpr std::array modRates { 0.05f, 0.1f, 0.15f, 0.2f, 0.25f, 0.3f, 0.35f, 0.4f }; // Hz
constexpr float deepestMod = 8.0f;                                                    // samples
constexpr float inputGain = 0.354f, outputGain = 0.95f, fullDiffusion = 0.65f, skewedDecay = 0.3f;
constexpr float endlessFrom = 29.0f; // seconds
constexpr float highestLineGain = 0.9999f;
constexpr std::array<std::uint32_t, 2> shimmerSeeds { 0x51a7, 0xc0de };

// Grows with the square: 0.5 at a size of 0, 2.375 at 0.5 and 8 at 1.
constexpr float sizeFactor (float size) noexcept { return size * size * 7.5f + 0.5f; }

/** The gain with which a line of so many seconds loses 60 dB in the decay time. */
float gainOfLine (float seconds, float decay) noexcept
{
    // The cube gives the short times most of the knob: a decay of 0.5 comes to 3.97 s, 1 to 30 s.
    // Above about 0.989 the time passes endlessFrom, and the gain becomes exactly 1.
    const float decaySeconds = 0.25f + 29.75f * decay * decay * decay;
    return decaySeconds > endlessFrom ? 1.0f : std::pow (10.0f, -3.0f * seconds / decaySeconds);
}

/** The feed gives less the longer the tank rings. This makes up for it, in tenths of the decay. */
float shimmerMakeUp (float decay) noexcept
{
    constexpr std::array gains { 0.9f, 0.95f, 0.95f, 1.18f, 1.61f, 1.88f, 2.44f, 3.1f, 4.04f, 5.49f };
    const float place = 10.0f * std::min (decay, 0.9f);
    // Stops one short of the last entry, so that below + 1 stays inside the table. A decay of 0.45
    // gives place 4.5, halfway between 1.61 and 1.88, thus 1.745 / 1.8 = 0.97.
    const auto below = std::min ((size_t) place, gains.size() - 2);
    return std::lerp (gains[below], gains[below + 1], place - (float) below) / 1.8f;
}

/** The cosine and the sine of a share of 45 degrees. */
StereoSample turnedBy (float share) noexcept
{
    // The squares of the two add up to 1, so a turn keeps the energy. A share of 0 gives 1 and 0,
    // a share of 1 gives 0.707 twice.
    const float angle = share * 0.25f * juce::MathConstants<float>::pi;
    return makeStereo (std::cos (angle), std::sin (angle));
}
} // namespace

void FDNReverbCore::Turn::prepare (double seconds, double rate) noexcept
{
    cosine.prepare (seconds, rate);
    sine.prepare (seconds, rate);
}

void FDNReverbCore::Turn::aim (StereoSample cosineAndSine) noexcept
{
    cosine.aim (leftOf (cosineAndSine));
    sine.aim (rightOf (cosineAndSine));
}

void FDNReverbCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    tank.setMaximumDelay ((int) (longestSeconds * sampleRate) + spareSamples);

    // Sized for the largest size factor with the same formula as in tuneLengths; a change to one
    // has to be made in the other.
    for (size_t i = 0; i < diffusers.size(); ++i)
        diffusers[i].setMaximumDelay (nearestPrime ((int) (sizeFactor (1.0f) * lineSeconds[0] * diffuserShares[i] * sampleRate))
                                      + spareSamples);

    for (size_t i = 0; i < numLines; ++i)
    {
        lengths[i].prepare (lengthGlideSeconds, sampleRate, ControlClock::interval);
        modPhases[i] = wrapPhase (goldenTurn * (float) i);
        prepareGlides (sampleRate, lineGains[i]);
    }

    dcBlocker.prepare (sampleRate, dcCutoff);
    limiter.prepare (sampleRate);
    shimmer.prepare (sampleRate, shimmerSeeds);
    modDepth.prepare (depthGlideSeconds, sampleRate, ControlClock::interval);
    prepareGlides (sampleRate, diffusion, shimmerGain, weave, pan, crossMix);
    grains.prepare (sampleRate);
    shelves.prepare (sampleRate);
    boosts.prepare (sampleRate);
    inputPeak.prepare (sampleRate);
    // The tuning depends on the sample rate, so it is dropped here and worked out again on the
    // next run, even if the settings stay the same.
    tunedTo.reset();
    reset();
}

void FDNReverbCore::reset() noexcept
{
    resetEach (diffusers, lengths, lineGains);
    resetAll (runs, grains, tank, shelves, boosts, dcBlocker, limiter, shimmer, inputPeak);
    resetAll (modDepth, diffusion, shimmerGain, weave, pan, crossMix);
    shownLevel = 0.0f;
}

void FDNReverbCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    // Has to come before the runs, which overwrite both channels with the reverb.
    inputPeak.add (left, right, numSamples);
    runs.process (
        left, right, numSamples, [&] { return listen (settings); }, [this] (const WideRun& input) { feed (input); });
}

void FDNReverbCore::tune (const Settings& settings) noexcept
{
    tunedTo = settings;
    // Has to come before tuneGains, which works out the gain of each line from its tuned length.
    tuneLengths (settings);
    tuneGains (settings);

    // The even lines stand so far to the left, the odd ones as far to the right.
    const float offCentre = 0.7f * (1.0f - 0.7f * settings.panorama);
    tuning.pan = turnedBy (1.0f - offCentre) * outputGain;
    // Without skew both factors are 0.5, and each channel hears both networks equally. At full
    // skew they are 0.707 and 0, and each channel hears its own network alone.
    tuning.crossMix = turnedBy (1.0f - std::abs (settings.skew)) * std::sqrt (0.5f);
    tuning.weave = turnedBy (settings.weave);
    shimmer.setSettings ({ .amount = settings.shimmer, .wander = settings.wander });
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

    for (size_t side = 0; side < 2; ++side)
    {
        // A decay of 0.5 with a skew of 0.5 becomes 0.65 on the left and 0.35 on the right.
        const float decay = std::clamp (settings.decay + (side == 0 ? skewedDecay : -skewedDecay) * settings.skew, 0.0f, 1.0f);
        tuning.shimmerGain.set (side, inputGain * shimmerMakeUp (decay));
        tuning.loopGains.set (side, 0.0f);

        for (size_t i = 0; i < numLines; ++i)
        {
            const float gain = gainOfLine ((float) (tuning.lengths[i] / sampleRate), decay);
            // The cap keeps the gain of a line below 1 even when the decay is endless. loopGains
            // below collects the largest gain before the cap, so it can reach 1.
            tuning.lineGains[i].set (side, std::min (gain, highestLineGain));
            tuning.loopGains.set (side, std::max (tuning.loopGains.get (side), gain));
        }
    }
}

void FDNReverbCore::aim (const Settings& settings) noexcept
{
    if (tunedTo != settings)
        tune (settings);

    for (size_t i = 0; i < numLines; ++i)
        lineGains[i].aim (tuning.lineGains[i]);

    grains.aim (settings.reverse);
    shelves.aim (std::min (tuning.lowGain, 1.0f), std::min (tuning.highGain, 1.0f)); // cuts shorten the tail
    // Boosts act on the output alone, since a gain above 1 inside the loop would build up with
    // each pass. With low at 6 dB the shelves get 1 and the boosts about 2.
    boosts.aim (std::max (tuning.lowGain, 1.0f), std::max (tuning.highGain, 1.0f));
    // At a weave of 0 the allpasses turn into plain delays, so that the separate echoes stay
    // sharp.
    diffusion.aim (fullDiffusion * settings.smear * settings.weave);
    shimmerGain.aim (tuning.shimmerGain);
    weave.aim (tuning.weave);
    pan.aim (tuning.pan);
    crossMix.aim (tuning.crossMix);
}

forcedinline WideRun FDNReverbCore::listen (const Settings& settings) noexcept
{
    // Aims first, since readTank glides towards the tuned lengths; mixDown then needs the taps
    // that readTank fills.
    aim (settings);
    readTank (settings);
    return boosts.process (mixDown());
}

forcedinline void FDNReverbCore::readTank (const Settings& settings) noexcept
{
    const float depth = modDepth.next (settings.smear * scaledToRate (deepestMod, sampleRate));
    const auto sines = moveSines (modPhases, modRates, (float) sampleRate);

    for (size_t i = 0; i < numLines; ++i)
        taps[i] = tank.read (i, 0.0, lengths[i].next (tuning.lengths[i]) + depth * sines[i]); // all of it glides
}

forcedinline WideRun FDNReverbCore::mixDown() const noexcept
{
    const auto even = sumOf<0, 2> (taps), odd = sumOf<1, 2> (taps);
    const auto left = even * pan.cosine.get() + odd * pan.sine.get(), right = odd * pan.cosine.get() + even * pan.sine.get();
    // Each side of a run belongs to one network. The other network's share has to change sides, so
    // that the left output still gets the mix that leans to the even lines and the right one that
    // of the odd.
    const auto ofOwnNetwork = joinSides (left, right), ofOtherNetwork = joinSides (right, left).withSidesSwapped();
    return ofOwnNetwork * crossMix.cosine.get() + ofOtherNetwork * crossMix.sine.get();
}

forcedinline void FDNReverbCore::feed (const WideRun& input) noexcept
{
    const auto diffused = diffuse (grains.process (input)) * inputGain;
    // Measured on the taps as they were read, before the steps below change them, but applied only
    // with the line gains.
    const auto limitGain = limit();
    filterLines (taps, [&] (size_t, const auto& samples) { return shelves.process (samples); });

    // The shimmer hears the taps before they are mixed and scaled. Its output goes back into the
    // tank, so it passes through the shimmer again on later rounds.
    const auto fed = diffused + shimmer.process (diffused, sumOf (taps) * 0.25f, tuning.loopGains) * shimmerGain.get();
    // At a weave of 0 the factors are 1 and 0, and each line feeds only itself. At 1 both are
    // 0.707, and every line feeds all eight.
    Hadamard8::mix (taps, weave.cosine.get(), weave.sine.get());

    for (size_t i = 0; i < numLines; ++i)
        taps[i] = taps[i] * lineGains[i].get() * limitGain;

    // Sits inside the loop, where even a small constant offset would otherwise add up from pass to
    // pass.
    filterLines (taps, [&] (size_t, const auto& samples) { return dcBlocker.process (samples); });

    for (size_t i = 0; i < numLines; ++i)
        tank.write (i, softClipSides (fed + taps[i]));
}

forcedinline WideRun FDNReverbCore::diffuse (WideRun run) noexcept
{
    for (size_t i = 0; i < diffusers.size(); ++i)
        run = diffusers[i].process (run, tuning.diffuserDelays[i], -diffusion.get());

    return run;
}

forcedinline WideRun FDNReverbCore::limit() noexcept
{
    const auto meanSquares = energyOf (taps) * (1.0f / (float) numLines);
    // The limiter works on mean squares; the root is taken only for the display, from the last
    // sample of the run.
    shownLevel = std::sqrt (leftOf (meanSquares.at (runLength - 1)));
    return limiter.process (meanSquares);
}

} // namespace halcyne
