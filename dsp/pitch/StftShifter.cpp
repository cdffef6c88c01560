// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/pitch/StftShifter.h"

namespace halcyne
{

void StftShifter::reset() noexcept
{
    frame.reset();
    bins.reset();
}

void StftShifter::shift (float ratio) noexcept
{
    bins.analyse (frame.spectrum());
    move (ratio);
    bins.advance();
    lockTo (findPeaks(), ratio);
    bins.synthesise (frame.spectrum());
}

/** Moves every bin to a multiple of its frequency. Of several that meet, the loudest sets the frequency: a quiet one beside
    a note may belong to another. */
void StftShifter::move (float ratio) noexcept
{
    for (size_t k = 0; k < (size_t) numBins; ++k)
    {
        const float place = (float) k * ratio;

        if (! (place > -1.0f && place < (float) numBins))
            continue;

        const auto to = (size_t) (int) place;
        const float magnitude = bins.found.magnitudes[k];
        bins.moved.magnitudes[to] += magnitude;

        if (auto& source = bins.moved.sources[to]; source == VocoderSpectrum::noSource || magnitude >= bins.found.magnitudes[(size_t) source])
        {
            source = (int) k;
            bins.moved.steps[to] = VocoderSpectrum::wrapped (bins.found.frequencies[k] * ratio * VocoderSpectrum::quarterTurn);
        }
    }
}

/** The moved bins that are louder than two neighbours on either side. */
std::span<const int> StftShifter::findPeaks() noexcept
{
    constexpr float quietest = 5.0e-10f;
    const float* level = bins.moved.magnitudes.data();
    size_t numPeaks = 0;

    for (int k = 2; k < numBins - 2; ++k)
    {
        const float around = std::max (std::max (level[k - 2], level[k - 1]), std::max (level[k + 1], level[k + 2]));
        peakList[numPeaks] = k;
        numPeaks += level[k] > std::max (around, quietest) ? 1u : 0u;
    }

    return { peakList.data(), numPeaks };
}

/** Each bin turns with the nearest peak. */
void StftShifter::lockTo (std::span<const int> peaks, float ratio) noexcept
{
    for (size_t p = 0, k = 0; p < peaks.size(); ++p)
    {
        const auto peak = (size_t) peaks[p];
        const auto end = (size_t) (p + 1 < peaks.size() ? (peaks[p] + peaks[p + 1]) / 2 + 1 : numBins);

        for (; k < end; ++k)
            if (bins.moved.sources[k] != VocoderSpectrum::noSource)
                bins.moved.phases[k] = bins.phaseBeside (peak, k, ratio);
    }
}

} // namespace halcyne
