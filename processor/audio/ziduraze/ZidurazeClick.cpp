// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/ziduraze/ZidurazeClick.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <numbers>
#include <utility>

namespace halcyne
{

namespace
{
// Adds a short, decaying sine to the output on each beat, from one instance per process. process()
// first follows the switches, then takes or renews the lead through these two shared atomics, and
// startTick() sets up the tone that the sample loop plays. An instance that loses the lead starts
// no more ticks but lets the last one ring out. The pointer is only compared, not followed, so it
// may outlast a look from any thread.
std::atomic<const ZidurazeClick*> leader { nullptr };
std::atomic<std::uint32_t> leaderLastSeen { 0 }; // milliseconds

constexpr double inaudible = 0.0001, tickLevel = 0.22;
} // namespace

void ZidurazeClick::process (const Moment& moment, float* left, float* right, int numSamples) noexcept
{
    followSwitches (moment);
    const bool startsTicks = takeLead (moment) && ! moment.isOffline && (moment.isPlaying || isArmed);

    // Forgetting the last beat lets the same beat tick again after a restart.
    if (! startsTicks && amplitude <= inaudible)
        return lastBeat.reset();

    // Beats per sample, 1/24000 at 120 BPM and 48 kHz. The lower limit keeps the step above zero.
    // The slack absorbs rounding: a position a hair past 4.0 still finds beat 4, not 5.
    const double step = std::max (moment.tempo, 20.0) / (60.0 * moment.sampleRate), slack = 0.001 * step;

    // The host's position replaces the own one only while it plays; otherwise the own one runs on
    // freely. A difference of more than four samples is a jump, such as a loop, after which the
    // same beat may tick again.
    if (moment.isPlaying && std::abs (moment.ppqPosition - std::exchange (position, moment.ppqPosition)) > 4.0 * step)
        lastBeat.reset();

    for (int i = 0; i < numSamples; ++i, position += step)
    {
        if (const double beat = std::ceil (position - slack); startsTicks && beat < position + step - slack && beat != lastBeat)
            startTick (beat, moment);

        if (amplitude > inaudible)
        {
            const auto sample = (float) (tickLevel * amplitude * std::sin (phase));
            left[i] += sample;
            // With one shared channel the sample has already been added through left.
            right[i] += right != left ? sample : 0.0f;
            phase += increment;
            amplitude *= decay;
        }
    }
}

void ZidurazeClick::followSwitches (const Moment& moment) noexcept
{
    // Empty before the first call and so not equal to false: a click that is on from the beginning
    // doesn't count as switched on by hand.
    const bool hasBeenSwitchedOn = moment.isSwitchedOn && wasSwitchedOn == false;
    const bool hasStopped = wasPlaying && ! moment.isPlaying;

    isArmed = (isArmed || (hasBeenSwitchedOn && ! moment.isPlaying)) && moment.isSwitchedOn && moment.isZidurazeRunning && ! hasStopped;
    wasSwitchedOn = moment.isSwitchedOn;
    wasPlaying = moment.isPlaying;
}

/** The lead passes on when its holder no longer wants the click, or has not been called for a while. */
bool ZidurazeClick::takeLead (const Moment& moment) noexcept
{
    if (! moment.isSwitchedOn || ! moment.isZidurazeRunning)
    {
        giveUpLead();
        return false;
    }

    // With a sign, since the leader may have looked at the clock after this one did.
    const auto absence = (std::int32_t) (moment.milliseconds - leaderLastSeen.load());
    // At least 250 ms, or three host blocks if that is longer: 8192 samples at 48 kHz give 512 ms.
    const double patience = std::max (250.0, 3.0 * 1000.0 * moment.hostBlockSize / moment.sampleRate);
    auto* holder = leader.load();

    if (holder != nullptr && holder != this && absence <= patience)
        return false;

    leaderLastSeen = moment.milliseconds; // first, so that nobody sees a new leader with an old time
    // If several instances find the lead free at once, the exchange lets one of them win. For the
    // present holder it just confirms the lead.
    return leader.compare_exchange_strong (holder, this);
}

void ZidurazeClick::giveUpLead() noexcept
{
    // The exchange writes to its first argument when it fails, so it needs a copy of this.
    if (const ZidurazeClick* self = this; leader.load() == self)
        leader.compare_exchange_strong (self, nullptr);
}

void ZidurazeClick::startTick (double beat, const Moment& moment) noexcept
{
    const double sinceBarStart = beat - moment.lastBarStart + 1.0e-9;
    // Rounding down also suits beats before the bar start: beat -1 in a bar of 4 becomes 3, not
    // the first.
    const bool isFirstOfBar = sinceBarStart - moment.barLength * std::floor (sinceBarStart / moment.barLength) < 1.0;

    lastBeat = beat;
    amplitude = 1.0;
    phase = 0.0;
    increment = 2.0 * std::numbers::pi * (isFirstOfBar ? 1600.0 : 1000.0) / moment.sampleRate;
    decay = std::pow (0.9993, 44100.0 / moment.sampleRate); // a time constant of 32 ms
}

} // namespace halcyne
