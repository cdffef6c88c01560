// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <atomic>

namespace halcyne
{

/** The last 2048 samples of a stereo signal and its peaks in the last block, for the editor to draw. */
class SignalScope
{
public:
    static constexpr int size = 2048; // a power of two

    void write (const float* left, const float* right, int numSamples) noexcept;

    float getPeak (int channel) const noexcept { return peaks[(size_t) channel].load (std::memory_order_relaxed); }

    /** Another number after each block. */
    int getNumBlocks() const noexcept { return numBlocks.load (std::memory_order_relaxed); }

    void clearPeaks() noexcept;

    /** Copies the ring, oldest sample first. */
    void read (int channel, std::array<float, size>&) const noexcept;

private:
    std::array<std::array<std::atomic<float>, size>, 2> rings {};
    std::array<std::atomic<float>, 2> peaks {};
    std::atomic<int> writeIndex { 0 };
    std::atomic<int> numBlocks { 0 };
};

/** Everything the editor's meters show. Written by the audio thread, read without a lock. */
struct Meters
{
    SignalScope input, output;
    std::array<std::atomic<float>, 8> layerInputPeaks {};
    std::array<std::atomic<float>, 8> layerOutputPeaks {};
    std::atomic<int> midiEvents { 0 };
    std::atomic<int> noteOns { 0 };
    std::atomic<float> limiterTripped { 0.0f }; // the editor takes it with an exchange

    /** True while something goes in or comes out. */
    bool showsSound() const noexcept;

    void clearLayerPeaks() noexcept;

    /** The input goes on while the layers rest. */
    void showBypassedInput (const float* left, const float* right, int numSamples) noexcept;
};

} // namespace halcyne
