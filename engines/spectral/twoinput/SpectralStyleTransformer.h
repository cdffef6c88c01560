// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/shared/FreezeLatch.h"
#include "engines/spectral/twoinput/TwoInputTransformer.h"

namespace halcyne
{

/** Spectral style: bends the carrier's spectral envelope towards the modifier's. */
class SpectralStyleTransformer final : public TwoInputTransformer
{
public:
    static constexpr auto typeId = "spectralstyle";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        depth,
        smooth,
        rangeLow,
        rangeHigh,
        side,
        freeze
    };

    SpectralStyleTransformer();

private:
    static constexpr int order = 11, numBins = (1 << order) / 2 + 1;
    using Magnitudes = std::array<float, numBins>;
    using Envelope = std::array<float, numBins>; // natural logarithms

    float combine (const Spectra&) noexcept override;
    void forget() noexcept override
    {
        heldModifier = {};
        heldEnvelope.reset();
    }

    Envelope smoothedLogEnvelope (const Magnitudes&) const noexcept;
    void transfer (const Envelope& wanted, std::span<Bin> carrier) const noexcept;

    Magnitudes heldModifier {};
    std::optional<Envelope> heldEnvelope; // made of them
    FreezeLatch latch;
};

} // namespace halcyne
