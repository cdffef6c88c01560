// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/autopan/AutoPanCore.h"

namespace halcyne
{

namespace
{
// Computes a pair of channel gains once per control run and ramps them across the run's samples.
// process() hands the clock two callbacks: startRun() moves the phase on and aims the ramp, and
// render multiplies both channels by it in place. The phase and the glides thus move in steps of
// ControlClock::interval, which is why prepare() gives the glides that length.
constexpr double glideSeconds = 0.005;
constexpr float slowestRate = 0.01f, fastestRate = 50.0f;
constexpr float smallestDepth = 0.001f;
} // namespace

void AutoPanCore::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    depth.prepare (glideSeconds, sampleRate, ControlClock::interval);
    presence.prepare (glideSeconds, sampleRate, ControlClock::interval);
    reset();
}

void AutoPanCore::reset() noexcept
{
    phase = 0.0;
    restart = {};
    clock.reset();
    depth.reset();
    presence.reset();
    gains = {};
}

void AutoPanCore::startRun (float rate, float newDepth) noexcept
{
    const bool isSwaying = newDepth >= smallestDepth;

    if (isSwaying)
    {
        // Counted in cycles. The restart's share can push the phase either way, hence the wrap at
        // both ends.
        phase += ControlClock::interval * std::clamp (rate, slowestRate, fastestRate) / sampleRate + restart.next();

        if (phase >= 1.0)
            phase -= 1.0;
        else if (phase < 0.0)
            phase += 1.0;
    }

    const auto swayed = equalPowerGains (panAt ((float) phase, depth.next (newDepth)));
    // Blends from unity to the swayed gains, so that switching off doesn't jump: a centre gain of
    // 0.707 at half presence becomes 0.854.
    gains.aim ((swayed - 1.0f) * presence.next (isSwaying ? 1.0f : 0.0f) + 1.0f);
}

void AutoPanCore::process (float rate, float newDepth, float* left, float* right, int numSamples) noexcept
{
    const auto render = [&] (int start, int count) {
        for (int i = start; i < start + count; ++i)
        {
            const auto output = makeStereo (left[i], right[i]) * gains.next();
            left[i] = leftOf (output);
            right[i] = rightOf (output);
        }
    };

    clock.run (
        numSamples, [&] { startRun (rate, newDepth); }, render);
    shownPhase = (float) phase;
}

} // namespace halcyne
