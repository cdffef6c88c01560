// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <atomic>
#include <span>
#include <vector>

namespace halcyne
{

/** The magnitudes of an engine's latest frame, for a visualiser to read while the engine goes on writing.

    Nothing is locked: a picture may mix two frames, which nobody sees.
*/
class PublishedSpectrum
{
public:
    explicit PublishedSpectrum (int maxBins) : magnitudes ((size_t) maxBins) {}

    /** Bins 0 to N/2, each times a scale. */
    void publish (std::span<const float> bins, float scale = 1.0f) noexcept
    {
        for (size_t k = 0; k < bins.size(); ++k)
            magnitudes[k].store (bins[k] * scale, std::memory_order_relaxed);

        numBins = (int) bins.size();
        ++frameCount;
    }

    /** 0 before the first frame. */
    int getNumBins() const noexcept { return numBins; }
    int getMaxBins() const noexcept { return (int) magnitudes.size(); }
    unsigned getFrameCount() const noexcept { return frameCount; }

    float operator[] (int bin) const noexcept { return magnitudes[(size_t) bin].load (std::memory_order_relaxed); }

private:
    std::vector<std::atomic<float>> magnitudes;
    std::atomic<int> numBins { 0 };
    std::atomic<unsigned> frameCount { 0 };
};

} // namespace halcyne
