// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/lustre/LustreTank.h"

#include "dsp/Avx2.h"
#include "dsp/Hadamard8.h"

namespace halcyne
{

namespace
{
// Keeps a second set of eight lines ringing after a freeze, beside the live ones. Freezing starts
// a count of samples, by which each tap is taken from the copy or, while it still reaches back
// beyond the freeze, from the live lines. Within a run the read has to come before the write,
// since the write mixes and feeds back the taps that the read left behind. After a thaw the copy
// is kept going until its gain has faded to zero.
constexpr double fadeInSeconds = 0.08, fadeOutSeconds = 0.25, seamSeconds = 0.01;
constexpr float frozenFeedback = 0.9998f;
} // namespace

void LustreTank::prepare (double sampleRate, int newLongestDelay)
{
    longestDelay = newLongestDelay;

    for (size_t i = 0; i < numLines; ++i)
    {
        live[i].setMaximumDelay (longestDelay);
        frozen[i].setMaximumDelay (longestDelay);
    }

    // Each step is the share of a ramp covered in one sample: at 48 kHz the seam takes 480
    // samples, the fade in 3840 and the fade out 12000.
    seamStep = (float) (1.0 / (seamSeconds * sampleRate));
    fadeInStep = (float) (1.0 / (fadeInSeconds * sampleRate));
    fadeOutStep = (float) (1.0 / (fadeOutSeconds * sampleRate));
}

void LustreTank::reset() noexcept
{
    // The frozen lines may keep their old sound, as a new freeze reads from them only what was
    // written after it.
    resetEach (live);
    hasSwung = copyRings = false;
    copyGain = 0.0f;
}

void LustreTank::setFrozen (bool shouldBeFrozen) noexcept
{
    if (shouldBeFrozen && ! isFrozen)
    {
        copyRings = true;
        samplesSinceFreezing = 0;
    }

    isFrozen = shouldBeFrozen;
}

forcedinline WideRun LustreTank::getTimesSinceFreezing() const noexcept
{
    return countedSamples() + (float) (samplesSinceFreezing - 1);
}

void LustreTank::readCopy (const std::array<int, numLines>& lengths) noexcept
{
    const float fadeStep = isFrozen ? fadeInStep : -fadeOutStep;
    copyGains = makeRun ([&] (size_t) { return StereoSample (copyGain = std::clamp (copyGain + fadeStep, 0.0f, 1.0f)); });

    // It doesn't swing: reading between the samples takes some of the highs in every round.
    alsoForAvx2 ([&] {
        for (size_t i = 0; i < numLines; ++i)
            frozenTaps[i] = WideRun::choose (
                (float) lengths[i], getTimesSinceFreezing(), frozen[i].read (lengths[i]), live[i].read (lengths[i]));
    });
}

void LustreTank::writeCopy (const Taps& liveRuns) noexcept
{
    alsoForAvx2 ([&] {
        // The copy parts from the live lines gradually: a step between the two would go round in it as a click for ever.
        const auto ownShare = WideRun::min (getTimesSinceFreezing() * seamStep, 1.0f);
        // This mixes in place, so the taps must have been added to the output before the write.
        Hadamard8::mix (frozenTaps);

        for (size_t i = 0; i < numLines; ++i)
            frozen[i].write (frozenTaps[i] * (ownShare * frozenFeedback) + liveRuns[i] * (1.0f - ownShare));
    });

    // Held near the longest delay, past which the count makes no difference to the reads.
    // Unbounded, an int would overflow after some twelve hours of freeze at 48 kHz.
    samplesSinceFreezing = std::min (samplesSinceFreezing, longestDelay) + (int) runLength;
    copyRings = isFrozen || copyGain > 0.0f;
}

} // namespace halcyne
