// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/SpectralMorphTransformer.h"

#include "dsp/pitch/Pitches.h"
#include "dsp/SpectrumMath.h"
#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/twoinput/DualSourceSpectralVisualiserPanel.h"
#include "engines/spectral/twoinput/TwoInputPanels.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
using SpectralMorphVisualiserPanel = DualSourceVisualiserIn<0xfff560, 0xec4db0>;
// Gives the carrier's bins new magnitudes, blended from its own and those of the pitch-shifted
// modifier. combine measures both spectra, blends them into a target, lets smoothedMagnitude move
// towards it and writes that back into the carrier. The smoothed magnitudes are the state kept
// between frames, so the result also depends on the frames before.
const RegisteredEngine<SpectralMorphTransformer, SpectralMorphPanel, SpectralMorphVisualiserPanel> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makePercentage ("morph", "Morph", "Spectral morph amount  -  0% = carrier, 100% = modifier", 50.0f),
        makeKnob ("shift", "Shift", "Shift modifier spectrum before morphing", { -24.0f, 24.0f, 0.0f }, "st"),
        makePercentage ("smooth", "Smooth", "Temporal smoothing of spectral analysis"),
        makePercentage ("side", "Side", "Side channel level  -  0% = pure morphed mono, 100% = full stereo passthrough"),
    };
}
} // namespace

SpectralMorphTransformer::SpectralMorphTransformer() : TwoInputTransformer (typeId, makeDescriptors()) {}

juce::String SpectralMorphTransformer::getDescription() const
{
    return "FFT spectral morphing  -  geometric mean blend of carrier and modifier spectra";
}

float SpectralMorphTransformer::combine (const Spectra& spectra) noexcept
{
    BinValues carrier, target;
    spectrum::magnitudes (spectra.carrier, carrier.data());

    if (spectra.hasModifier)
    {
        BinValues modifier;
        spectrum::magnitudes (spectra.modifier, modifier.data());
        stretchBins (modifier, ratioOfSemitones (parameters[Parameter::shift]), target.data());
        // The target is both input and output here. Halfway, magnitudes of 0.1 and 0.4 have a
        // geometric mean of 0.2, where a plain mean would give 0.25.
        blendGeometrically (carrier, target.data(), parameters.getShare (Parameter::morph), target.data());
    }
    else
    {
        // The smoothing goes on without a modifier, so the sound drifts back to the plain carrier
        // instead of jumping.
        target = carrier;
    }

    // At a share of 1 the smoothed magnitudes would take in nothing new and stand still, hence the
    // cap.
    const float kept = std::min (parameters.getShare (Parameter::smooth), mostSmoothing);

    // With 0.75 kept, a value of 0.4 and a target of 0.8 give 0.5.
    for (size_t k = 0; k < target.size(); ++k)
        smoothedMagnitude[k] = kept * smoothedMagnitude[k] + (1.0f - kept) * target[k];

    // These are still the magnitudes measured at the top, before the blend, as the blend went into
    // another array.
    spectrum::setMagnitudes (spectra.carrier, carrier.data(), smoothedMagnitude.data());
    return parameters.getShare (Parameter::side);
}

} // namespace halcyne
