// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <atomic>

namespace halcyne
{

/** The highest level of the host's last block, gathered from its runs. */
class BlockPeak
{
public:
    void add (float level) noexcept { highest = std::max (highest, level); }
    void finishBlock() noexcept { shown.store (std::exchange (highest, 0.0f), std::memory_order_relaxed); }

    /** These two are for any thread. */
    float load() const noexcept { return shown.load (std::memory_order_relaxed); }
    void clear() noexcept { shown.store (0.0f, std::memory_order_relaxed); }

private:
    float highest = 0.0f;
    std::atomic<float> shown { 0.0f };
};

/** The last 2048 samples of the left channel and the peaks of both in the last block, for the editor to draw. */
class SignalScope
{
public:
    static constexpr int size = 2048; // a power of two

    void write (const float* left, const float* right, int numSamples) noexcept;
    void finishBlock() noexcept;

    float getPeak (int channel) const noexcept { return peaks[(size_t) channel].load(); }

    /** Another number after each block. */
    int getNumBlocks() const noexcept { return numBlocks.load (std::memory_order_relaxed); }

    void clearPeaks() noexcept;

    /** Copies the ring, oldest sample first. */
    void read (std::array<float, size>&) const noexcept;

private:
    std::array<std::atomic<float>, size> ring {};
    std::array<BlockPeak, 2> peaks {};
    std::atomic<int> writeIndex { 0 };
    std::atomic<int> numBlocks { 0 };
};

/** Everything the editor's meters show. Written by the audio thread, read without a lock. */
struct Meters
{
    SignalScope input, output;
    std::array<BlockPeak, 8> layerInputPeaks {};
    std::array<BlockPeak, 8> layerOutputPeaks {};
    std::atomic<int> midiEvents { 0 };
    std::atomic<int> noteOns { 0 };
    std::atomic<float> limiterTripped { 0.0f }; // the editor takes it with an exchange

    /** True while something goes in or comes out. */
    bool showsSound() const noexcept;

    void clearLayerPeaks() noexcept;

    /** Shows what the runs of a block have measured. */
    void finishBlock() noexcept;
};

} // namespace halcyne
