// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/lustre/LustreTank.h"

#include "dsp/Hadamard8.h"

namespace halcyne
{

namespace
{
constexpr double fadeInSeconds = 0.08, fadeOutSeconds = 0.25, seamSeconds = 0.01;
constexpr float frozenFeedback = 0.9998f;
} // namespace

void LustreTank::prepare (double sampleRate, int longestDelay)
{
    for (auto& line : lines)
    {
        line.live.setMaximumDelay (longestDelay);
        line.frozen.setMaximumDelay (longestDelay);
    }

    seamStep = (float) (1.0 / (seamSeconds * sampleRate));
    fadeInStep = (float) (1.0 / (fadeInSeconds * sampleRate));
    fadeOutStep = (float) (1.0 / (fadeOutSeconds * sampleRate));
}

void LustreTank::reset() noexcept
{
    for (auto& line : lines)
    {
        line.live.reset();
        line.swings.reset();
    }

    copyRings = false;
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

void LustreTank::aim (size_t index, int length, StereoSample swings) noexcept
{
    auto& line = lines[index];
    const auto before = std::exchange (line.swings, swings).value_or (swings);
    line.delays = before + (float) length;
    line.steps = (swings - before) * (1.0f / (float) RunLine::runLength);
    line.live.startLinearRun (line.delays, line.steps);
    samplesOfRun = 0;
}

inline StereoSample LustreTank::readFrozen (const Line& line, float delay) const noexcept
{
    const auto at = [&] (int whole) { return whole <= samplesSinceFreezing ? line.frozen.at (whole - 1) : line.live.at (whole); };
    const int whole = (int) delay;
    const auto newer = at (whole);
    return newer + (at (whole + 1) - newer) * (delay - (float) whole);
}

void LustreTank::readCopy() noexcept
{
    copyGain = std::clamp (copyGain + (isFrozen ? fadeInStep : -fadeOutStep), 0.0f, 1.0f);
    copyRings = isFrozen || copyGain > 0.0f;
    const auto numSteps = (float) ++samplesOfRun;

    for (size_t i = 0; i < numLines; ++i)
    {
        const auto delays = lines[i].delays + lines[i].steps * numSteps;
        frozenTaps[i] = makeStereo (leftOf (readFrozen (lines[i], leftOf (delays))), rightOf (readFrozen (lines[i], rightOf (delays))));
    }
}

void LustreTank::writeCopy (Taps samples) noexcept
{
    // The copy parts from the live lines gradually: a step between the two would go round in it as a click for ever.
    const float ownShare = std::min (seamStep * (float) samplesSinceFreezing, 1.0f);
    Hadamard8::mix (frozenTaps);

    for (size_t i = 0; i < numLines; ++i)
        lines[i].frozen.write (frozenTaps[i] * (frozenFeedback * ownShare) + samples[i] * (1.0f - ownShare));

    samplesSinceFreezing = std::min (samplesSinceFreezing, lines[0].frozen.getMaximumDelay()) + 1;
}

} // namespace halcyne
