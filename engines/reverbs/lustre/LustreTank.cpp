// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/lustre/LustreTank.h"

#include "dsp/Hadamard8.h"

namespace halcyne
{

namespace
{
constexpr double fadeInSeconds = 0.08, fadeOutSeconds = 0.25, seamSeconds = 0.01;
constexpr float frozenFeedback = 0.9998f;

forcedinline StereoSample readSides (StereoSample ages, auto&& readAt) noexcept
{
    return makeStereo (leftOf (readAt (leftOf (ages))), rightOf (readAt (rightOf (ages))));
}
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
        line.swings = {};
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

LustreTank::Taps LustreTank::read() noexcept
{
    Taps taps;

    for (size_t i = 0; i < numLines; ++i)
    {
        auto& line = lines[i];
        line.ages = line.swings.next() + line.age;
        taps[i] = readSides (line.ages, [&] (float age) { return line.live.readLinear (age); });
    }

    return taps;
}

inline StereoSample LustreTank::readFrozen (const Line& line, float age) const noexcept
{
    const auto at = [&] (int wholeAge) { return (wholeAge < samplesSinceFreezing ? line.frozen : line.live).at (wholeAge); };
    const int whole = (int) age;
    const auto newer = at (whole);
    return newer + (at (whole + 1) - newer) * (age - (float) whole);
}

void LustreTank::addFrozenTo (Taps& heard) noexcept
{
    if (! copyRings)
        return;

    copyGain = std::clamp (copyGain + (isFrozen ? fadeInStep : -fadeOutStep), 0.0f, 1.0f);
    copyRings = isFrozen || copyGain > 0.0f;

    for (size_t i = 0; i < numLines; ++i)
    {
        frozenTaps[i] = readSides (lines[i].ages, [&] (float age) { return readFrozen (lines[i], age); });
        heard[i] += frozenTaps[i] * copyGain;
    }
}

void LustreTank::write (const Taps& samples) noexcept
{
    for (size_t i = 0; i < numLines; ++i)
        lines[i].live.write (samples[i]);

    if (! copyRings)
        return;

    // The copy parts from the live lines gradually: a step between the two would go round in it as a click for ever.
    const float ownShare = std::min (seamStep * (float) samplesSinceFreezing, 1.0f);
    Hadamard8::mix (frozenTaps);

    for (size_t i = 0; i < numLines; ++i)
        lines[i].frozen.write (frozenTaps[i] * (frozenFeedback * ownShare) + samples[i] * (1.0f - ownShare));

    samplesSinceFreezing = std::min (samplesSinceFreezing, lines[0].frozen.getMaximumDelay()) + 1;
}

} // namespace halcyne
