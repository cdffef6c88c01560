// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/octave/OctaveFilterTransformer.h"

#include "engines/filters/octave/OctaveFilterPanel.h"
#include "engines/filters/octave/OctaveFilterVisualiserPanel.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

// Drives the signal, filters it through a bank of octave bands and clips it softly. Sweep and bank
// mode differ only in the weights that getWeights() gives the bands. This table names the bands
// from the lowest to the highest, for the descriptors and the panel alike, and a band's place in
// it is also its index in the weights. It stands before the registration because objects in one
// file are initialised in that order.
const std::array<OctaveFilterTransformer::BandName, OctaveFilterTransformer::numBands> OctaveFilterTransformer::bandNames { {
    { "b31", "31" },
    { "b63", "63" },
    { "b125", "125" },
    { "b250", "250" },
    { "b500", "500" },
    { "b1k", "1K" },
    { "b2k", "2K" },
    { "b4k", "4K" },
    { "b8k", "8K" },
    { "b16k", "16K" },
} };

namespace
{
const RegisteredEngine<OctaveFilterTransformer, OctaveFilterPanel, OctaveFilterVisualiserPanel> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    std::vector<ParameterDescriptor> descriptors {
        makePercentage ("freq", "Freq", "Band selector frequency (sweep mode)", 50.0f),
        makePercentage ("Q", "Q", "Filter resonance / impedance", 20.0f),
        makePercentage ("drive", "Drive", "Input saturation before filtering", 0.0f),
        makePercentage ("clip", "Clip", "Output soft-clip saturation", 0.0f),
        makeChoice ("mode", "Mode", "Sweep (single band) or Bank (all bands)", { "SWEEP", "BANK" }),
    };

    // The levels follow the fixed parameters without a gap, since getWeights() finds them by
    // counting on from firstBandLevel.
    for (const auto& band : OctaveFilterTransformer::bandNames)
        descriptors.push_back (
            makePercentage (band.parameterId, band.name, "Band level at " + juce::String (band.name) + " Hz", 100.0f));

    return descriptors;
}

/** The knobs' first percent leaves the sound alone. */
float driveOf (float percent, float range) noexcept
{
    // Exactly 1 percent still gives 0. With a range of 4, 50 percent gives 3 and 100 percent gives
    // 5.
    const float amount = percent * 0.01f;
    return amount > 0.01f ? 1.0f + range * amount : 0.0f;
}
} // namespace

OctaveFilterTransformer::OctaveFilterTransformer() : CatalogueTransformer (typeId, makeDescriptors()) {}

void OctaveFilterTransformer::prepare (double sampleRate, int)
{
    bank.prepare (sampleRate);
    drive.prepare (sampleRate);
    clip.prepare (sampleRate);
}

void OctaveFilterTransformer::reset()
{
    bank.reset();
    drive.reset();
    clip.reset();
}

OctaveFilterBank::Weights OctaveFilterTransformer::getWeights() const noexcept
{
    OctaveFilterBank::Weights weights {};

    if (parameters.isOn (Parameter::mode))
    {
        for (size_t band = 0; band < weights.size(); ++band)
            weights[band] = parameters.getShare ((size_t) Parameter::firstBandLevel + band);

        return weights;
    }

    // Between two bands both sound, with weights that add up to 1: 50 percent of ten bands is
    // position 4.5, so the bands 500 and 1K get 0.5 each.
    const float position = parameters.getShare (Parameter::frequency) * (float) (numBands - 1);
    const auto lower = (size_t) position;
    const float towardsUpper = position - (float) lower;
    weights[lower] = 1.0f - towardsUpper;

    // At 100 percent the lower band is already the last one and nothing is left for an upper one;
    // without this test the write would go past the end.
    if (towardsUpper > 0.0f)
        weights[lower + 1] = towardsUpper;

    return weights;
}

void OctaveFilterTransformer::process (const ProcessContext&, EngineOutput& output)
{
    constexpr float driveRange = 4.0f, clipRange = 3.0f;
    const auto [left, right, numSamples] = output;

    // The drive has to come before the bank, so that the bands filter the overtones it adds; the
    // clip works on their sum.
    drive.process (driveOf (parameters[Parameter::drive], driveRange), left, right, numSamples);
    bank.setResonance (parameters.getShare (Parameter::resonance));
    bank.process (getWeights(), left, right, numSamples);
    clip.process (driveOf (parameters[Parameter::clip], clipRange), left, right, numSamples);
}

} // namespace halcyne
