// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LevelFollower.h"
#include "engines/spectral/twoinput/SpectralBands.h"
#include "engines/spectral/twoinput/TwoInputTransformer.h"

namespace halcyne
{

/** The spectral gate: a band of the carrier opens where the modifier is loud enough, compared with its loudest band of the
    last seconds. */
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

    SpectralBands bands;
    SpectralBands::Values bandGate {}; // 0 closed, 1 open
    LevelFollower loudest;             // band of the modifier
};

} // namespace halcyne
