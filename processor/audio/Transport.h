// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <atomic>

namespace halcyne
{

/** The host's song position and tempo as the last block saw them. */
class Transport
{
public:
    enum class Change
    {
        none,
        started,
        stopped
    };

    /** A new stream begins: if the host plays in its first block, that is a start. */
    void prepare (double sampleRate) noexcept;

    /** Reads the host's position at the start of a block. The tempo that a bounce starts with is steady at once. */
    Change update (const juce::AudioPlayHead::PositionInfo&, int numSamples, bool isOffline = false) noexcept;

    float getTempo() const noexcept { return tempo.load (std::memory_order_relaxed); }
    int getNumerator() const noexcept { return numerator.load (std::memory_order_relaxed); }
    int getDenominator() const noexcept { return denominator.load (std::memory_order_relaxed); }
    double getPpqPosition() const noexcept { return ppqPosition.load (std::memory_order_relaxed); }
    double getLastBarStart() const noexcept { return lastBarStart.load (std::memory_order_relaxed); }
    bool isPlaying() const noexcept { return playing.load (std::memory_order_relaxed); }

    /** The last tempo that held for a while; 0 before there was one. */
    float getSteadyTempo() const noexcept { return steadyTempo.load (std::memory_order_relaxed); }

    /** Moves the position on within a long block that is rendered in runs. */
    void advance (int numSamples) noexcept;

private:
    void watchTempo (float newTempo, int numSamples) noexcept;

    double sampleRate = 48000.0;
    std::atomic<float> tempo { 120.0f };
    std::atomic<int> numerator { 4 };
    std::atomic<int> denominator { 4 };
    std::atomic<double> ppqPosition { 0.0 };
    std::atomic<double> lastBarStart { 0.0 };
    std::atomic<bool> playing { false };

    float candidateTempo = 0.0f;
    int candidateSamples = 0;
    std::atomic<float> steadyTempo { 0.0f };
};

} // namespace halcyne
