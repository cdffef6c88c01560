// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/aperture/ApertureBand.h"

#include "dsp/SpectrumMath.h"
#include "engines/spectral/shared/BinValues.h"

#include <numbers>

namespace halcyne
{

namespace
{
constexpr float widestTaper = 32.0f; // bins on either side of an edge

/** The tilt goes on beyond the edges, and the narrower the band, the more steeply: up to what its knob reaches. */
constexpr float largestTilt = 6.0f;

/** Half a cosine around an edge, for a bin so far inside it. */
float edgeGain (float binsInside, float taper) noexcept
{
    if (binsInside >= taper)
        return 1.0f;

    return binsInside <= -taper ? 0.0f : 0.5f + 0.5f * std::sin (0.5f * std::numbers::pi_v<float> * binsInside / taper);
}
} // namespace

void ApertureBand::findGains (Gains& gains) const noexcept
{
    const float binsPerHz = (float) frameSize / sampleRate;
    const float lower = std::max (1.0f, std::min (low, high)), upper = std::max (lower + 1.0f, std::max (low, high));
    const float lowerBin = lower * binsPerHz, upperBin = upper * binsPerHz;
    const float centreBin = std::sqrt (lowerBin * upperBin);
    const float halfOctaves = std::max (0.001f, 0.5f * std::log2 (upper / lower));
    const float decibelsPerNeper = tilt / (halfOctaves * std::numbers::ln2_v<float>);

    for (int k = 0; k < numBins; ++k)
        gains[(size_t) k] = (float) std::max (1, k) / centreBin;

    spectrum::logarithms (gains, 0.0f, gains.data());

    for (auto& gain : gains)
        gain = std::clamp (gain * decibelsPerNeper, -largestTilt, largestTilt) * nepersPerDecibel;

    spectrum::exponentials (gains, gains.data());
    const float taper = std::round (slope * widestTaper);

    for (int k = 0; k < numBins; ++k)
    {
        const float passed = edgeGain (std::min ((float) k - lowerBin, upperBin - (float) k), taper);
        gains[(size_t) k] *= isInverted ? 1.0f - passed : passed;
    }

    gains[numBins - 1] = gains[numBins - 2];
}

} // namespace halcyne
