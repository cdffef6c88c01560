// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/Transport.h"

namespace halcyne
{

namespace
{
// Keeps the host's tempo, time signature and position in atomics, where a missing or unusable
// value leaves the last one standing. update() takes them over once per block, passes the tempo to
// watchTempo(), which looks for one that holds, and reports starts and stops. All accesses are
// relaxed, so a reader on another thread gets whole values but not necessarily ones of the same
// block.
constexpr float sameTempo = 0.05f;          // in BPM
constexpr double steadyTempoSeconds = 0.35; // before a new tempo counts
constexpr float lowestTempo = 1.0f;
constexpr double highestTempo = 10000.0; // no host has more, but a broken one may send anything
} // namespace

void Transport::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    playing.store (false, std::memory_order_relaxed);
}

Transport::Change Transport::update (const juce::AudioPlayHead::PositionInfo& position, int numSamples, bool isOffline) noexcept
{
    if (const auto bpm = position.getBpm(); bpm.hasValue() && std::isfinite (*bpm))
    {
        // Limited while still a double, since a huge value may not fit into a float.
        const auto newTempo = (float) juce::jlimit (0.0, highestTempo, *bpm);
        tempo.store (newTempo, std::memory_order_relaxed);
        watchTempo (newTempo, numSamples);

        // isPlaying() still tells the state of the block before, as playing is exchanged further
        // down. So the first playing block of a bounce still takes its tempo at once.
        if (isOffline && (! isPlaying() || getSteadyTempo() < lowestTempo))
            steadyTempo.store (candidateTempo, std::memory_order_relaxed);
    }

    if (const auto signature = position.getTimeSignature())
    {
        if (signature->numerator > 0)
            numerator.store (signature->numerator, std::memory_order_relaxed);

        if (signature->denominator > 0)
            denominator.store (signature->denominator, std::memory_order_relaxed);
    }

    if (const auto ppq = position.getPpqPosition(); ppq.hasValue() && std::isfinite (*ppq))
        ppqPosition.store (*ppq, std::memory_order_relaxed);

    if (const auto barStart = position.getPpqPositionOfLastBarStart(); barStart.hasValue() && std::isfinite (*barStart))
        lastBarStart.store (*barStart, std::memory_order_relaxed);

    const bool isNowPlaying = position.getIsPlaying();

    if (playing.exchange (isNowPlaying, std::memory_order_relaxed) == isNowPlaying)
        return Change::none;

    return isNowPlaying ? Change::started : Change::stopped;
}

void Transport::watchTempo (float newTempo, int numSamples) noexcept
{
    if (newTempo <= lowestTempo)
        return;

    // Compared with the candidate, not with the last block, so a slow ramp starts the count anew
    // whenever it has drifted by more than 0.05 BPM.
    if (std::abs (newTempo - candidateTempo) > sameTempo)
    {
        candidateTempo = newTempo;
        candidateSamples = 0;
        return;
    }

    const int neededSamples = (int) (sampleRate * steadyTempoSeconds);
    // Capped, so that the count can't overflow while a tempo holds for hours. At 48 kHz about
    // 16800 samples are needed, which is 33 blocks of 512 after the one that brought the tempo.
    candidateSamples = juce::jmin (candidateSamples + numSamples, neededSamples);

    if (candidateSamples >= neededSamples && std::abs (candidateTempo - getSteadyTempo()) > sameTempo)
        steadyTempo.store (candidateTempo, std::memory_order_relaxed);
}

void Transport::advance (int numSamples) noexcept
{
    constexpr double secondsPerMinute = 60.0;

    // Quarter notes: 512 samples at 120 BPM and 48 kHz move the position on by about 0.0213.
    if (isPlaying())
        ppqPosition.store (getPpqPosition() + numSamples * (double) getTempo() / (secondsPerMinute * sampleRate),
                           std::memory_order_relaxed);
}

} // namespace halcyne
