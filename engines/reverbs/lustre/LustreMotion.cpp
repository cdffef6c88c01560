// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/lustre/LustreMotion.h"

#include "dsp/Avx2.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

namespace
{
constexpr std::array rateRatios { 0.31f, 0.43f, 0.57f, 0.71f, 0.83f, 0.97f, 1.13f, 1.29f };
// Different for each line, so that they don't all turn towards new targets together.
constexpr std::array secondsBetweenDraws { 0.06f, 0.0675f, 0.075f, 0.0825f, 0.09f, 0.0975f, 0.105f, 0.1125f };
constexpr float deepestSine = 64.0f, deepestWalk = 24.0f; // samples
constexpr float breathRate = 0.15f, breathShare = 0.6f;   // the depth itself rises and falls
constexpr double walkSeconds = 0.3;
} // namespace

float LustreMotion::getReach (double rate) noexcept
{
    // Sine, breath and walk at their peaks together: 64 * 1.6 + 24 = 126.4 samples, before
    // scaling. The tank reserves this much, so a deeper motion in swing has to be counted here
    // too.
    return scaledToRate (deepestSine * (1.0f + breathShare) + deepestWalk, rate);
}

void LustreMotion::prepare (double newSampleRate, float newStartPhase, std::uint32_t seed) noexcept
{
    sampleRate = (float) newSampleRate;
    startPhase = newStartPhase;
    // Counted in steps of the control clock, like the glides below, because next runs once per
    // interval and not per sample.
    walkShare = shareOfWay (walkSeconds, newSampleRate, ControlClock::interval);
    random.setSeed (seed);

    for (size_t i = 0; i < numLines; ++i)
        phases[i] = wrapPhase (startPhase + (float) i / (float) numLines);

    for (auto* glide : { &depth, &drift })
        glide->prepare (depthGlideSeconds, newSampleRate, ControlClock::interval);
}

void LustreMotion::reset() noexcept
{
    // The phases of the sines and the random sequence run on; only prepare sets those.
    resetAll (depth, drift);
    breathPhase = startPhase;
    walks = {};
}

std::array<float, LustreMotion::numLines> LustreMotion::next (const Settings& settings) noexcept
{
    // Without drift the walks stand still, and the gliding depth fades them out from where they
    // are.
    if (settings.drift > 0.0f)
        moveWalks();

    std::array<float, numLines> swings;
    alsoForAvx2 ([&] { swings = swing (settings); });
    return swings;
}

forcedinline std::array<float, LustreMotion::numLines> LustreMotion::swing (const Settings& settings) noexcept
{
    breathPhase = ControlClock::movePhase (breathPhase, breathRate, sampleRate);
    // The breath multiplies the depth by 0.4 to 1.6.
    const float sineDepth = depth.next (settings.depth) * deepestSine * (1.0f + breathShare * sineOfTurns (breathPhase));
    const float walkDepth = drift.next (settings.drift) * deepestWalk;
    std::array<float, numLines> rates, swings;

    for (size_t i = 0; i < numLines; ++i)
        rates[i] = (0.25f + 2.75f * settings.rate) * rateRatios[i];

    const auto sines = moveSines (phases, rates, sampleRate);

    for (size_t i = 0; i < numLines; ++i)
        swings[i] = scaledToRate (sineDepth * sines[i] + walkDepth * walks[i].place, sampleRate);

    return swings;
}

void LustreMotion::moveWalks() noexcept
{
    for (size_t i = 0; i < numLines; ++i)
    {
        auto& walk = walks[i];

        if (walk.samplesToDraw <= 0)
        {
            walk.target = random.nextBipolar();
            // Added rather than assigned, so that an overshoot is made up for: at 48000 the first
            // line goes on from -8 to 2872, not to 2880.
            walk.samplesToDraw += (int) (secondsBetweenDraws[i] * sampleRate);
        }

        walk.samplesToDraw -= ControlClock::interval;
        walk.place += (walk.target - walk.place) * walkShare;
    }
}

} // namespace halcyne
