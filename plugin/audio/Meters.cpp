// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/audio/Meters.h"

namespace halcyne
{

// Keeps the latest stretch of a stereo signal in rings of atomics, with the peak of the last block
// beside them. write() fills the slots first and then moves writeIndex on; read() starts from that
// index to copy one channel out in order of time.
void SignalScope::write (const float* left, const float* right, int numSamples) noexcept
{
    const int start = writeIndex.load (std::memory_order_relaxed);
    const std::array<const float*, 2> channels { left, right };

    for (size_t channel = 0; channel < channels.size(); ++channel)
    {
        float peak = 0.0f;

        for (int i = 0; i < numSamples; ++i)
        {
            const float sample = channels[channel][i];
            // A block longer than the ring overwrites its own beginning, so its last samples
            // remain.
            rings[channel][(size_t) ((start + i) % size)].store (sample, std::memory_order_relaxed);
            peak = juce::jmax (peak, std::abs (sample));
        }

        peaks[channel].store (peak, std::memory_order_relaxed);
    }

    // Released after both channels are stored, so a reader that acquires this index also sees the
    // samples behind it.
    writeIndex.store ((start + numSamples) % size, std::memory_order_release);
}

void SignalScope::read (int channel, std::array<float, size>& destination) const noexcept
{
    const int start = writeIndex.load (std::memory_order_acquire);

    // The slot due to be written next holds the oldest sample, so the copy runs from oldest to
    // newest.
    for (int i = 0; i < size; ++i)
        destination[(size_t) i] = rings[(size_t) channel][(size_t) ((start + i) % size)].load (std::memory_order_relaxed);
}

} // namespace halcyne
