// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/blackhole/BlackholeCore.h"

#include "dsp/Primes.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

namespace
{
// clang-format off
/** Three geometric series: the cascade, the left branch, the right branch. */
constexpr std::array<float, BlackholeCore::numAllpasses> allpassMilliseconds {
    1.0f, 1.339f, 1.794f, 2.402f, 3.217f, 4.309f, 5.771f, 7.729f, 10.351f, 13.863f, 18.566f, 24.866f, 33.302f, 44.601f, 59.733f, 80.0f,
    2.0f, 3.289f, 5.408f, 8.892f, 14.621f, 24.041f, 39.53f, 65.0f,
    2.5f, 4.064f, 6.607f, 10.74f, 17.459f, 28.381f, 46.136f, 75.0f
};
// clang-format on

constexpr int shortestDelay = 4, longestPreDelay = 191999, roomForPrimes = 64; // samples
constexpr double longestPreDelaySeconds = 2.0, dcCutoff = 0.955;
constexpr float deepestMod = 8.0f, fullyModulatedMilliseconds = 30.0f, phaseStep = 0.7236068f;
constexpr float frozenLoopGain = 0.9999f, highestLoopGain = 0.995f, frozenCeiling = 1.5f;

float scaleOf (float size) noexcept
{
    // From 0.05 at size 0 to 4 at size 1, by equal ratios for equal steps; size 0.5 gives about
    // 0.45. The 80 ms all-pass thus ranges from 4 ms to 320 ms.
    return 0.05f * std::pow (80.0f, size);
}

float allpassGainOf (const BlackholeCore::Settings& settings) noexcept
{
    const float pull = std::abs (settings.gravity);
    // The magnitude runs from 0.5 without pull to 0.91 at full pull; a pull of 0.5 gives about
    // 0.83.
    const float gain = 0.5f + (pull < 0.001f ? 0.0f : 0.41f * std::pow (pull, 0.326f));
    // Negative gravity turns the sign of the gain, and reverse turns it once more, so both
    // together give a positive gain again.
    return (settings.gravity < 0.0f) == settings.reverse ? gain : -gain;
}

/** The last tenth of the knob is for the longest tails. */
float loopGainOf (float feedback) noexcept
{
    // Feedback 1 gives 0.98 and 1.05 gives 0.99. From 1.075 on the limit of 0.995 holds, so an
    // unfrozen loop keeps its gain below 1.
    return std::min (feedback <= 1.0f ? 0.98f * feedback : 0.98f + 0.2f * (feedback - 1.0f), highestLoopGain);
}

constexpr size_t startOfBranch (size_t side) noexcept
{
    // Index 16 for the left branch and 24 for the right, in the table as in the delays.
    return BlackholeCore::cascadeLength + side * BlackholeCore::branchLength;
}

using simd::Four;

forcedinline Four sideBySide (StereoSample first, StereoSample second) noexcept
{
    // takeApart() and the output sums in render() rely on this order of lanes.
    return Four::vSIMDType { leftOf (first), rightOf (first), leftOf (second), rightOf (second) };
}

forcedinline std::pair<StereoSample, StereoSample> takeApart (Four both) noexcept
{
    return { makeStereo (both.get (0), both.get (1)), makeStereo (both.get (2), both.get (3)) };
}
} // namespace

void BlackholeCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    // Two seconds fit up to just below 96 kHz; from there on the limit in samples shortens the
    // longest pre-delay.
    preDelay.prepare (sampleRate, std::min ((int) (longestPreDelaySeconds * sampleRate), longestPreDelay));

    std::array<int, numAllpasses> longestDelays;
    Delays::Values startPhases;

    for (size_t i = 0; i < numAllpasses; ++i)
    {
        // Room for the largest scale, the deepest swing and a prime that lies above the wanted
        // length. The lines are sized here so that tune() can change lengths without allocating.
        const double longest = allpassMilliseconds[i] * scaleOf (1.0f) * 0.001 * sampleRate + scaledToRate (deepestMod, sampleRate);
        longestDelays[i] = (int) longest + roomForPrimes;
        // Multiples of one step, wrapped, so that neighbouring delays do not swing together.
        startPhases[i] = wrapPhase (phaseStep * (float) (i + 1));
    }

    cascade.setMaximumDelays (longestDelays.data());

    for (size_t side = 0; side < branches.size(); ++side)
        branches[side].setMaximumDelays (longestDelays.data() + startOfBranch (side));

    delays.prepare (sampleRate, startPhases);
    cuts.prepare (sampleRate);
    dcBlocker.prepare (sampleRate, dcCutoff);
    prepareGlides (sampleRate, allpassGain, loopGain, frozenShare);
    latch.prepare (sampleRate);
    outputPeak.prepare (sampleRate);
    // Lengths in samples and the cut tuning depend on the sample rate, so the next run must tune
    // everything anew.
    tunedTo.reset();
    reset();
}

void BlackholeCore::reset() noexcept
{
    // Clears what sounds, but leaves tunedTo and the tuned values, which do not depend on the
    // signal.
    resetEach (branches);
    resetAll (runs, preDelay, delays, cascade, cuts, dcBlocker, allpassGain, loopGain, frozenShare, latch, outputPeak);
    returned = 0.0f;
}

void BlackholeCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    runs.process (
        left, right, numSamples, [&] { startRun (settings); }, [&] (size_t first, size_t end) { render (first, end); }, [&] { endRun(); });
}

void BlackholeCore::tune (const Settings& settings) noexcept
{
    // The search for primes is repeated only for a new size, or after prepare() has emptied
    // tunedTo.
    const bool hasNewSize = ! tunedTo || ! juce::exactlyEqual (tunedTo->size, settings.size);
    const float scale = scaleOf (settings.size), rate = 0.3f + 3.7f * settings.modRate;

    // Frozen delays come to rest on whole samples: reading between them takes some of the highs in every round.
    const float depth = settings.freeze ? 0.0f : settings.modDepth * scaledToRate (deepestMod, sampleRate);

    for (size_t i = 0; i < numAllpasses; ++i)
    {
        const float milliseconds = allpassMilliseconds[i] * scale;
        // Short delays swing less: 15 ms gets half the depth, 30 ms and more all of it, and the
        // shortest still get a twentieth.
        motions.depths[i] = depth * std::clamp (milliseconds / fullyModulatedMilliseconds, 0.05f, 1.0f);
        // Each delay swings at its own rate, from 0.6 to 1.4 times the common one, so that they do
        // not move in step.
        motions.rates[i] = rate * (0.6f + 0.8f * wrapPhase (goldenTurn * (float) (i + 1)));

        if (hasNewSize)
            motions.lengths[i] = (float) nearestPrime (std::max ((int) (milliseconds * 0.001 * sampleRate), shortestDelay));
    }

    if (! tunedTo || tunedTo->cuts != settings.cuts)
        cutTuning = ResonantCutFilter::tune (settings.cuts, (float) sampleRate);

    allpassTarget = allpassGainOf (settings);
    tunedTo = settings;
}

forcedinline void BlackholeCore::startRun (Settings settings) noexcept
{
    // The settings come by value because the latch may overrule the key. From here on the latched
    // state counts, also for the comparison with tunedTo and in sendBack().
    settings.freeze = latch.holds (settings.freeze, outputPeak.get());

    if (tunedTo != settings)
        tune (settings);

    cuts.aim (cutTuning);
    preDelay.aim ((int) (settings.preDelay * sampleRate / 1000.0));
    allpassGain.aim (allpassTarget);
    // Frozen, the loop loses only a ten-thousandth in each round, while frozenShare mutes the
    // input and turns the feedback path over to the uncut signal.
    loopGain.aim (settings.freeze ? frozenLoopGain : loopGainOf (settings.feedback));
    frozenShare.aim (settings.freeze ? 1.0f : 0.0f);

    // The delays must move first, since the cascade and both branches take their starts and ends
    // for this run from them.
    delays.move (motions);
    cascade.startRun (delays.getStarts(), delays.getEnds(), allpassGain.get());

    for (size_t side = 0; side < branches.size(); ++side)
        branches[side].startRun (delays.getStarts() + startOfBranch (side), delays.getEnds() + startOfBranch (side), allpassGain.get());
}

void BlackholeCore::render (size_t first, size_t end) noexcept
{
    const auto input = preDelay.process (runs.input * (1.0f - frozenShare.get()));
    // A run may be rendered in several pieces, so the last fed-back sample is kept in a member
    // between them.
    auto fedBack = returned;

    for (size_t i = first; i < end; ++i)
    {
        // The soft clip bounds the sum of input and feedback before it enters the all-passes. Both
        // branches then get the same stem.
        const auto stem = cascade.process (i, softClipSides (input.at (i) + fedBack * loopGain.at (i)));
        const auto whole = sideBySide (softClipSides (branches[0].process (i, stem)), softClipSides (branches[1].process (i, stem)));
        const auto cut = cuts.process (i, whole);
        // Each loudspeaker hears its own branch, with both networks mixed at half level.
        runs.output.set (i, makeStereo (cut.get (0) + cut.get (1), cut.get (2) + cut.get (3)) * 0.5f);
        fedBack = sendBack (whole, cut, frozenShare.valueAt (i));
    }

    returned = fedBack;
}

/** A frozen tail goes round uncut, and through one branch alone, for two would cancel each other bit by bit. */
forcedinline StereoSample BlackholeCore::sendBack (BranchSamples whole, BranchSamples cut, float frozen) noexcept
{
    // The usual case, never frozen or fully thawed: the mean of both branches, with cuts, goes
    // back.
    if (frozenShare.restsAt (0.0f))
    {
        const auto [left, right] = takeApart (dcBlocker.process (cut));
        return (left + right) * 0.5f;
    }

    const auto [wholeLeft, wholeRight] = takeApart (whole);
    // At frozen 0 this is the cut signal, at 1 the uncut one, clipped once more. In between it
    // fades, so that freezing does not click.
    const auto back = dcBlocker.process (cut + (sideBySide (softClipSides (wholeLeft), softClipSides (wholeRight)) - cut) * frozen);
    const auto [left, right] = takeApart (tunedTo->freeze ? clampSides (back, frozenCeiling) : back);
    // The weights go from 0.5 and 0.5 to 1 and 0; at frozen 0.5 they are 0.75 and 0.25. Their sum
    // stays 1.
    return left * (0.5f + 0.5f * frozen) + right * (0.5f - 0.5f * frozen);
}

forcedinline void BlackholeCore::endRun() noexcept
{
    // Only after the whole run is rendered, since the long all-passes write their lines here from
    // the inputs gathered sample by sample.
    preDelay.endRun();
    cascade.endRun();

    for (auto& branch : branches)
        branch.endRun();

    // The latch hears the input and the peak hears the output; both serve the freeze decision at
    // the start of the next run.
    latch.hear (runs.input);
    outputPeak.add (sideOf (runs.output, 0).data(), sideOf (runs.output, 1).data(), runLength);
}

} // namespace halcyne
