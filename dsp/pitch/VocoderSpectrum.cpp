// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/pitch/VocoderSpectrum.h"

#include "dsp/SpectrumMath.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace halcyne
{

namespace
{
constexpr double phasePerRadian = 0x1.0p31 / std::numbers::pi;
} // namespace

VocoderSpectrum::VocoderSpectrum (int maxNumBins)
{
    const auto resize = [maxNumBins] (auto&... arrays) { (arrays.resize ((size_t) maxNumBins), ...); };
    resize (found.magnitudes, found.frequencies, found.phases, radians, peakList);
    resize (moved.magnitudes, moved.phases, moved.steps, moved.sources);
}

void VocoderSpectrum::reset() noexcept
{
    std::ranges::fill (found.phases, 0);
    std::ranges::fill (moved.phases, 0);
}

void VocoderSpectrum::analyse (std::span<const Bin> bins) noexcept
{
    numBins = (int) bins.size();
    spectrum::magnitudes (bins, found.magnitudes.data());
    spectrum::phases (bins, radians.data());

    for (size_t k = 0; k < bins.size(); ++k)
    {
        const Phase phase = std::isnan (radians[k]) ? 0 : wrapped (radians[k] * phasePerRadian);
        const auto surplus = (std::int32_t) (phase - found.phases[k] - (Phase) k * (Phase) quarterTurn);
        found.frequencies[k] = (int) k + surplus * (1.0 / quarterTurn);
        found.phases[k] = phase;
    }

    std::fill_n (moved.magnitudes.begin(), numBins, 0.0f);
    std::fill_n (moved.steps.begin(), numBins, 0);
    std::fill_n (moved.sources.begin(), numBins, noSource);
}

void VocoderSpectrum::moveAll (float ratio) noexcept
{
    for (int k = 0; k < numBins; ++k)
        move (k, (float) k * ratio, found.frequencies[(size_t) k] * ratio);
}

/** The moved bins that are louder than two neighbours on either side. */
std::span<const int> VocoderSpectrum::findPeaks() noexcept
{
    constexpr float quietest = 5.0e-10f;
    const float* level = moved.magnitudes.data();
    size_t numPeaks = 0;

    for (int k = 2; k < numBins - 2; ++k)
    {
        const float around = std::max (std::max (level[k - 2], level[k - 1]), std::max (level[k + 1], level[k + 2]));
        peakList[numPeaks] = k;
        numPeaks += level[k] > std::max (around, quietest) ? 1u : 0u;
    }

    return { peakList.data(), numPeaks };
}

/** Each bin keeps its distance in phase from the nearest peak, stretched by the ratio (Laroche and Dolson). Left to
    themselves, the bins of one note drift apart until they cancel.

    The distances are those at the middle of the frame, half a turn for each bin from those at its start: only there do
    the bins of a steady note agree, whatever the ratio does to their spacing.
*/
void VocoderSpectrum::lockTo (std::span<const int> peaks, float ratio) noexcept
{
    const auto halfTurns = [] (size_t count) { return (Phase) count << 31; };
    const auto phaseInMiddle = [&] (int source) { return found.phases[(size_t) source] + halfTurns ((size_t) source); };

    for (size_t p = 0, k = 0; p < peaks.size(); ++p)
    {
        const auto peak = (size_t) peaks[p];
        const auto last = (size_t) (p + 1 < peaks.size() ? (peaks[p] + peaks[p + 1]) / 2 : numBins - 1);
        const Phase before = phaseInMiddle (moved.sources[peak]), after = moved.phases[peak] + halfTurns (peak);

        for (; k <= last; ++k)
            if (const int source = moved.sources[k]; source != noSource)
                moved.phases[k] = after + wrapped ((double) ratio * (std::int32_t) (phaseInMiddle (source) - before)) + halfTurns (k);
    }
}

void VocoderSpectrum::synthesise (std::span<Bin> bins, float ratio) noexcept
{
    for (size_t k = 0; k < bins.size(); ++k)
        moved.phases[k] += moved.steps[k];

    lockTo (findPeaks(), ratio);

    for (size_t k = 0; k < bins.size(); ++k)
    {
        radians[k] = (float) (std::int32_t) moved.phases[k] * (float) (1.0 / phasePerRadian);
        moved.magnitudes[k] *= gain;
    }

    spectrum::fromPolar (moved.magnitudes.data(), radians.data(), bins);
}

} // namespace halcyne
