// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/twoinput/TwoInputTransformer.h"

namespace halcyne
{

/** Spectral morph: a weighted geometric mean of both spectra's magnitudes, under the carrier's phases. */
class SpectralMorphTransformer final : public TwoInputTransformer
{
public:
    static constexpr auto typeId = "spectralmorph";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        morph,
        shift,
        smooth,
        side
    };

    SpectralMorphTransformer();

    juce::String getDescription() const override;

private:
    float combine (const Spectra&) noexcept override;
    void forget() noexcept override { smoothedMagnitude = {}; }

    BinValues smoothedMagnitude {};
};

} // namespace halcyne
