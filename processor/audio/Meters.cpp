// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/Meters.h"

#include "dsp/SampleMath.h"

namespace halcyne
{

// Keeps a ring of the left channel and the peaks of both channels without a lock, along with the
// peaks of the layers. Writing fills the ring and the running peaks, and finishBlock publishes
// those peaks, so it has to follow the last write of a block. The samples are stored before the
// index is released, so a reader that acquires the index sees them.
void SignalScope::write (const float* left, const float* right, int numSamples) noexcept
{
    const int start = writeIndex.load (std::memory_order_relaxed);

    // The mask wraps the index: 2040 + 10 = 2050 becomes 2.
    for (int i = 0; i < numSamples; ++i)
        ring[(size_t) ((start + i) & (size - 1))].store (left[i], std::memory_order_relaxed);

    writeIndex.store ((start + numSamples) & (size - 1), std::memory_order_release);
    peaks[0].add (samples::peakOf (left, numSamples));
    peaks[1].add (samples::peakOf (right, numSamples));
}

void SignalScope::finishBlock() noexcept
{
    for (auto& peak : peaks)
        peak.finishBlock();

    numBlocks.fetch_add (1, std::memory_order_relaxed);
}

void SignalScope::clearPeaks() noexcept
{
    for (auto& peak : peaks)
        peak.clear();
}

void SignalScope::read (std::array<float, size>& destination) const noexcept
{
    // The next slot to be written holds the oldest sample, so the copy starts there.
    const int start = writeIndex.load (std::memory_order_acquire);

    for (int i = 0; i < size; ++i)
        destination[(size_t) i] = ring[(size_t) ((start + i) & (size - 1))].load (std::memory_order_relaxed);
}

//==============================================================================
bool Meters::showsSound() const noexcept
{
    // -80 dB.
    constexpr float audible = 0.0001f;
    return std::max ({ input.getPeak (0), input.getPeak (1), output.getPeak (0), output.getPeak (1) }) > audible;
}

void Meters::clearLayerPeaks() noexcept
{
    for (auto* peaks : { &layerInputPeaks, &layerOutputPeaks })
        for (auto& peak : *peaks)
            peak.clear();
}

void Meters::finishBlock() noexcept
{
    input.finishBlock();
    output.finishBlock();

    for (auto* peaks : { &layerInputPeaks, &layerOutputPeaks })
        for (auto& peak : *peaks)
            peak.finishBlock();
}

} // namespace halcyne
