// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/SpectralBands.h"

#include "dsp/Glide.h"
#include "dsp/SpectrumMath.h"
#include "engines/spectral/shared/BinValues.h"

#include <numeric>

namespace halcyne
{

// Divides a spectrum into logarithmic bands, follows the modifier's mean magnitude in each and
// scales the carrier's bins by one gain per band. setLayout has to come before follow and apply,
// since both walk the edges it stores. The envelopes outlast a change of layout until reset clears
// them.
SpectralBands::Ballistics::Ballistics (float attackMilliseconds, float releaseMilliseconds, float frameRate) noexcept
    : attack (shareOfWay (attackMilliseconds * 0.001, frameRate)), release (shareOfWay (releaseMilliseconds * 0.001, frameRate))
{
}

void SpectralBands::setLayout (int numBands, float newBinWidth, int numBins) noexcept
{
    if ((size_t) numBands == count && juce::exactlyEqual (newBinWidth, binWidth))
        return;

    count = (size_t) numBands;
    binWidth = newBinWidth;

    for (size_t band = 0; band <= count; ++band)
    {
        // Equal ratios from edge to edge: four bands have theirs at about 80, 318, 1265, 5030 and
        // 20000 Hz.
        const float frequency = lowestFrequency * std::pow (highestFrequency / lowestFrequency, (float) band / (float) count);
        const auto nearest = (size_t) std::min ((int) std::lround (frequency / binWidth), numBins - 1);
        // Low bands can be narrower than a bin. With 128 bands and bins of 21.5 Hz the first two
        // edges both round to bin 4, so the second is pushed to 5.
        edges[band] = band == 0 ? nearest : std::min (std::max (nearest, edges[band - 1] + 1), (size_t) numBins);
    }
}

void SpectralBands::follow (std::span<const Bin> modifier, const Ballistics& ballistics) noexcept
{
    BinValues magnitudes;
    spectrum::magnitudes (modifier, magnitudes.data());

    for (size_t band = 0; band < count; ++band)
    {
        const float sum = std::accumulate (magnitudes.data() + edges[band], magnitudes.data() + edges[band + 1], 0.0f);
        // Bands squeezed against the end of the spectrum may be empty; their sum is 0 and the
        // divisor 1.
        ballistics.follow (envelopes[band], sum / (float) std::max<size_t> (1, edges[band + 1] - edges[band]));
    }
}

float SpectralBands::apply (const Values& gains, std::span<Bin> carrier) const noexcept
{
    for (size_t band = 0; band < count; ++band)
        for (size_t k = edges[band]; k < edges[band + 1]; ++k)
            carrier[k] *= gains[band];

    std::ranges::fill (carrier.first (edges[0]), Bin {});
    std::ranges::fill (carrier.subspan (std::min ((size_t) (highestFrequency / binWidth), carrier.size())), Bin {});
    // A plain mean over the bands, whatever their widths.
    return std::accumulate (gains.data(), gains.data() + count, 0.0f) / (float) count;
}

} // namespace halcyne
