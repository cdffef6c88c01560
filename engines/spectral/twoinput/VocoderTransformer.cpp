// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/VocoderTransformer.h"

#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/twoinput/DualSourceSpectralVisualiserPanel.h"
#include "engines/spectral/twoinput/TwoInputPanels.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
using VocoderVisualiserPanel = DualSourceVisualiserIn<0x39ff12, 0x0e6ffe>;
const RegisteredEngine<VocoderTransformer, VocoderPanel, VocoderVisualiserPanel> registration;

// Fits the usual order of 12 only: N is 4096, its root 64, and 2 / 64 is 1 / 32. Another order
// needs another value here.
constexpr float gainPerMagnitude = 1.0f / 32.0f; // 2 / sqrt (N)
// Reached at an envelope of 128, since 128 / 32 is 4.
constexpr float highestGain = 4.0f;

// The entries must stay in the order of the Parameter enum, which is used to look them up.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makeKnob (
            "bands", "Bands", "Number of vocoder bands  -  8 thick/robotic, 32 classic, 128 hi-def", { 4.0f, 128.0f, 32.0f }),
        makeKnob ("formant",
                  "Formant",
                  "Shift modifier spectral envelope  -  changes perceived voice pitch",
                  { -24.0f, 24.0f, 0.0f },
                  "st"),
        makeKnob ("attack",
                  "Attack",
                  "Envelope follower attack  -  how fast bands respond to rising energy",
                  { 0.1f, 50.0f, 5.0f, 0.5f },
                  "ms"),
        makeKnob ("release",
                  "Release",
                  "Envelope follower release  -  how fast bands respond to falling energy",
                  { 1.0f, 500.0f, 50.0f, 0.4f },
                  "ms"),
        makePercentage ("side", "Side", "Side channel level  -  0% = pure vocoded mono, 100% = full stereo passthrough"),
    };
}
} // namespace

VocoderTransformer::VocoderTransformer() : TwoInputTransformer (typeId, makeDescriptors()) {}

float VocoderTransformer::combine (const Spectra& spectra) noexcept
{
    // The layout is set for each frame, and before follow(), so a turn of the bands knob takes
    // effect with the next frame.
    bands.setLayout (parameters.getInt (Parameter::bands), getBinWidth(), frame.getNumBins());
    bands.follow (spectra.modifier, { parameters[Parameter::attack], parameters[Parameter::release], getFrameRate() });

    SpectralBands::Values gains;
    gains.fill (1.0f);

    // Without a modifier the gains stay at 1 instead of closing on silence, so the carrier's bands
    // are not shaped.
    if (spectra.hasModifier)
        findGains (gains);

    return bands.apply (gains, spectra.carrier) * parameters.getShare (Parameter::side);
}

void VocoderTransformer::findGains (SpectralBands::Values& gains) const noexcept
{
    const auto envelopes = bands.getEnvelopes();
    const int numBands = (int) envelopes.size();
    const auto at = [&] (int band) { return juce::isPositiveAndBelow (band, numBands) ? envelopes[(size_t) band] : 0.0f; };

    // Takes the bands as evenly spaced in pitch, so that a shift in semitones is a constant number
    // of bands.
    const float bandsPerOctave = (float) numBands / std::log2 (SpectralBands::highestFrequency / SpectralBands::lowestFrequency);
    const float shift = parameters[Parameter::formant] / 12.0f * bandsPerOctave;

    for (int band = 0; band < numBands; ++band)
    {
        // Each band looks back by the shift: with 3 bands per octave, 6 semitones are 1.5 bands,
        // and band 10 reads halfway between bands 8 and 9. Rounding down with floor matters below
        // zero: a source of -0.5 mixes band -1, which at() reads as 0, with band 0.
        const float source = (float) band - shift, below = std::floor (source);
        const float envelope = juce::jmap (source - below, at ((int) below), at ((int) below + 1));
        gains[(size_t) band] = std::min (envelope * gainPerMagnitude, highestGain);
    }
}

} // namespace halcyne
