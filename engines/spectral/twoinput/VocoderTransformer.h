// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/twoinput/SpectralBands.h"
#include "engines/spectral/twoinput/TwoInputTransformer.h"

namespace halcyne
{

/** The channel vocoder: the modifier's level in each band is the carrier's gain there. */
class VocoderTransformer final : public TwoInputTransformer
{
public:
    static constexpr auto typeId = "vocoder";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        bands,
        formant,
        attack,
        release,
        side
    };

    VocoderTransformer();

private:
    float combine (const Spectra&) noexcept override;
    void forget() noexcept override { bands.reset(); }

    void findGains (SpectralBands::Values&) const noexcept;

    SpectralBands bands;
};

} // namespace halcyne
