// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/twoinput/SpectralBands.h"
#include "engines/spectral/twoinput/TwoInputTransformer.h"

namespace halcyne
{

/** The spectral gate: a band of the carrier opens where the modifier is loud enough, compared with its loudest band and with
    the same band in the last seconds. */
class SpectralGateTransformer final : public TwoInputTransformer
{
public:
    static constexpr auto typeId = "spectralgate";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        threshold,
        bands,
        range,
        attack,
        release,
        side
    };

    SpectralGateTransformer();

    juce::String getDescription() const override;

private:
    float combine (const Spectra&) noexcept override;
    void forget() noexcept override;
    void measure (std::span<const Bin> modifier, const SpectralBands::Ballistics&) noexcept;

    SpectralBands bands;
    SpectralBands::Values bandGate {};    // 0 closed, 1 open
    SpectralBands::Values recentPeaks {}; // how loud the modifier's bands were lately
};

} // namespace halcyne
