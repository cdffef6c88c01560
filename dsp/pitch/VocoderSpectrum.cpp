// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/pitch/VocoderSpectrum.h"

#include "dsp/SpectrumMath.h"

#include <juce_core/juce_core.h>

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
    resize (found.magnitudes, found.frequencies, found.phases, radians, peakList, lastPassed);
    resize (moved.magnitudes, moved.phases, moved.steps, moved.sources);
}

void VocoderSpectrum::reset() noexcept
{
    std::ranges::fill (found.phases, 0);
    std::ranges::fill (moved.phases, 0);
    hasPassed = hasAnalysed = false;
}

void VocoderSpectrum::pass (std::span<Bin> bins) noexcept
{
    std::ranges::copy (bins, lastPassed.begin());
    hasPassed = true;

    for (auto& bin : bins)
        bin *= gain;
}

void VocoderSpectrum::measure (std::span<const Bin> bins) noexcept
{
    spectrum::magnitudes (bins, found.magnitudes.data());
    spectrum::phases (bins, radians.data());

    for (size_t k = 0; k < bins.size(); ++k)
    {
        const Phase phase = std::isnan (radians[k]) ? 0 : wrapped (radians[k] * phasePerRadian);
        const auto surplus = (std::int32_t) (phase - found.phases[k] - (Phase) k * (Phase) quarterTurn);
        found.frequencies[k] = (int) k + surplus * (1.0 / quarterTurn);
        found.phases[k] = phase;
    }
}

void VocoderSpectrum::analyse (std::span<const Bin> bins) noexcept
{
    if (std::exchange (hasPassed, false))
    {
        measure ({ lastPassed.data(), bins.size() });
        std::ranges::copy (found.phases, moved.phases.begin());
    }

    measure (bins);
    hasAnalysed = true;
    numBins = (int) bins.size();
    stretch = 1.0f;
    peakReach = 1;

    std::fill_n (moved.magnitudes.begin(), numBins, 0.0f);
    std::fill_n (moved.steps.begin(), numBins, 0);
    std::fill_n (moved.sources.begin(), numBins, noSource);
}

/** Of several bins that meet, the loudest sets the frequency: a quiet one beside a note may belong to another. */
inline void VocoderSpectrum::move (size_t from, size_t to, Phase step) noexcept
{
    const float magnitude = found.magnitudes[from];
    moved.magnitudes[to] += magnitude;

    if (auto& source = moved.sources[to]; source == noSource || magnitude >= found.magnitudes[(size_t) source])
    {
        source = (int) from;
        moved.steps[to] = step;
    }
}

void VocoderSpectrum::moveAll (float ratio) noexcept
{
    stretch = ratio;
    peakReach = 2;

    for (size_t k = 0; k < (size_t) numBins; ++k)
        if (const float place = (float) k * ratio; place > -1.0f && place < (float) numBins)
            move (k, (size_t) (int) place, wrapped (found.frequencies[k] * ratio * quarterTurn));
}

void VocoderSpectrum::moveTogether (size_t first, size_t end, double frequency, double newFrequency) noexcept
{
    const int distance = juce::roundToInt (newFrequency - frequency);
    const Phase step = wrapped (newFrequency * quarterTurn);

    for (int k = std::max ((int) first, -distance); k < std::min ((int) end, numBins - distance); ++k)
        move ((size_t) k, (size_t) (k + distance), step);
}

/** The bins that are louder than their neighbours on either side. */
std::span<const int> VocoderSpectrum::findPeaks (const std::vector<float>& magnitudes) noexcept
{
    constexpr float quietest = 5.0e-10f;
    const float* level = magnitudes.data();
    const int reach = peakReach, end = numBins - reach;
    size_t numPeaks = 0;

    for (int k = reach; k < end; ++k)
    {
        const float around = std::max (std::max (level[k - reach], level[k - 1]), std::max (level[k + 1], level[k + reach]));
        peakList[numPeaks] = k;
        numPeaks += level[k] > std::max (around, quietest) ? 1u : 0u;
    }

    return { peakList.data(), numPeaks };
}

/** The first bin that is nearer to the next peak. */
size_t VocoderSpectrum::endOfPeak (std::span<const int> peaks, size_t index) const noexcept
{
    return (size_t) (index + 1 < peaks.size() ? (peaks[index] + peaks[index + 1]) / 2 + 1 : numBins);
}

/** Each bin keeps its distance in phase from the nearest peak, stretched as the bins are (Laroche and Dolson). Left to
    themselves, the bins of one note drift apart until they cancel.

    The distances are those at the middle of the frame, half a turn for each bin from those at its start: only there do
    the bins of a steady note agree, whatever has been done to their spacing.
*/
void VocoderSpectrum::lockTo (std::span<const int> peaks) noexcept
{
    const auto halfTurns = [] (size_t count) { return (Phase) count << 31; };
    const auto phaseInMiddle = [&] (int source) { return found.phases[(size_t) source] + halfTurns ((size_t) source); };

    for (size_t p = 0, k = 0; p < peaks.size(); ++p)
    {
        const auto peak = (size_t) peaks[p];
        const size_t end = endOfPeak (peaks, p);
        const Phase before = phaseInMiddle (moved.sources[peak]), after = moved.phases[peak] + halfTurns (peak);

        for (; k < end; ++k)
            if (const int source = moved.sources[k]; source != noSource)
                moved.phases[k] = after + wrapped ((double) stretch * (std::int32_t) (phaseInMiddle (source) - before)) + halfTurns (k);
    }
}

void VocoderSpectrum::synthesise (std::span<Bin> bins) noexcept
{
    for (size_t k = 0; k < bins.size(); ++k)
        moved.phases[k] += moved.steps[k];

    lockTo (findPeaks (moved.magnitudes));

    for (size_t k = 0; k < bins.size(); ++k)
    {
        radians[k] = (float) (std::int32_t) moved.phases[k] * (float) (1.0 / phasePerRadian);
        moved.magnitudes[k] *= gain;
    }

    spectrum::fromPolar (moved.magnitudes.data(), radians.data(), bins);
}

} // namespace halcyne
