// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/SpectralStyleTransformer.h"

#include "dsp/SpectrumMath.h"
#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/twoinput/DualSourceSpectralVisualiserPanel.h"
#include "engines/spectral/twoinput/TwoInputPanels.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
using SpectralStyleVisualiser = DualSourceVisualiserIn<0xff2d9b, 0x6c0fa8>;
// Shapes the carrier so that its smoothed spectrum comes closer to the modifier's. combine keeps
// the modifier's magnitudes and their envelope whenever the latch takes a frame, and transfer
// turns the difference between that envelope and the carrier's own into gains. Both envelopes come
// from smoothedLogEnvelope, so they are equally smooth and can be subtracted. Freezing keeps the
// held envelope at work even when the modifier goes away.
const RegisteredEngine<SpectralStyleTransformer, SpectralStylePanel, SpectralStyleVisualiser> registration;

// Keeps the logarithm finite for empty bins.
constexpr float lowestMagnitude = 1.0e-10f;
// In the natural logarithms of the envelopes. 30 dB is a factor of about 31.6 up or down.
constexpr float largestChange = 30.0f * nepersPerDecibel;

std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makePercentage ("depth", "Depth", "Amount of timbral transfer", 50.0f),
        makeKnob ("smooth", "Smooth", "Envelope smoothness (cepstral order)", { 5.0f, 80.0f, 30.0f }),
        makeKnob ("rangelo", "Range Lo", "Low frequency limit for transfer", { 20.0f, 2000.0f, 20.0f }, "Hz"),
        makeKnob ("rangehi", "Range Hi", "High frequency limit for transfer", { 1000.0f, 20000.0f, 20000.0f }, "Hz"),
        makePercentage ("side", "Side", "Stereo width from carrier"),
        makeSteps ("freeze", "Freeze", "Freeze modulator envelope", { 0.0f, 1.0f }),
    };
}
} // namespace

SpectralStyleTransformer::SpectralStyleTransformer() : TwoInputTransformer (typeId, makeDescriptors(), order) {}

float SpectralStyleTransformer::combine (const Spectra& spectra) noexcept
{
    const bool isFrozen = parameters.isOn (Parameter::freeze);
    Magnitudes modifier;
    spectrum::magnitudes (spectra.modifier, modifier.data());

    // The latch stands first in the condition, so it is asked in every frame, with or without a
    // modifier.
    if (latch.takes (isFrozen, { heldModifier }, { modifier }, 1.0f / getFrameRate()) && spectra.hasModifier)
    {
        heldModifier = modifier;
        heldEnvelope = smoothedLogEnvelope (modifier);
    }

    // Without a modifier and without a frozen envelope the carrier stays as it is.
    if (spectra.hasModifier || (isFrozen && heldEnvelope.has_value()))
        transfer (*heldEnvelope, spectra.carrier);

    return parameters.getShare (Parameter::side);
}

/** A moving mean, the wider the lower SMOOTH stands. */
SpectralStyleTransformer::Envelope SpectralStyleTransformer::smoothedLogEnvelope (const Magnitudes& magnitudes) const noexcept
{
    Envelope levels;
    spectrum::logarithms (magnitudes, lowestMagnitude, levels.data());

    // Entry k holds the sum of all levels below bin k, so the sum over any window is one
    // subtraction and the cost doesn't grow with the width. Doubles keep the small differences
    // between long sums exact enough.
    std::array<double, numBins + 1> sumBelow;
    sumBelow[0] = 0.0;

    for (size_t k = 0; k < numBins; ++k)
        sumBelow[k + 1] = sumBelow[k] + levels[k];

    // Of the 1025 bins, a SMOOTH of 30 gives a reach of 17 and windows of 35 bins; 5 gives 205
    // bins and 80 gives 13.
    const int reach = numBins / parameters.getInt (Parameter::smooth) / 2;

    for (int k = 0; k < numBins; ++k)
    {
        // The window is cut off at both ends of the spectrum and divided by what is left: with a
        // reach of 17, bin 0 averages 18 bins. The levels can be overwritten because the sums are
        // complete.
        const int first = std::max (0, k - reach), end = std::min (numBins, k + reach + 1);
        levels[(size_t) k] = (float) (sumBelow[(size_t) end] - sumBelow[(size_t) first]) / (float) (end - first);
    }

    return levels;
}

void SpectralStyleTransformer::transfer (const Envelope& wanted, std::span<Bin> carrier) const noexcept
{
    const float depth = parameters.getShare (Parameter::depth);
    Magnitudes magnitudes;
    spectrum::magnitudes (carrier, magnitudes.data());
    auto gains = smoothedLogEnvelope (magnitudes);

    // The gains still hold the carrier's envelope here. At a depth of 0.5, a wanted level of -2
    // against -4 gives 1, a gain of about 2.72.
    for (size_t k = 0; k < numBins; ++k)
        gains[k] = std::clamp (depth * (wanted[k] - gains[k]), -largestChange, largestChange);

    spectrum::exponentials (gains, gains.data());

    // Bin 0 is left out however low the limit is. If the low limit stands above the high one, the
    // loop doesn't run and the carrier is unchanged.
    const int first = std::max (1, (int) (parameters[Parameter::rangeLow] / getBinWidth()));
    const int last = std::min (numBins - 1, (int) (parameters[Parameter::rangeHigh] / getBinWidth()));

    for (int k = first; k <= last; ++k)
        carrier[(size_t) k] *= gains[(size_t) k];
}

} // namespace halcyne
