// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/SpectralGateTransformer.h"

#include "dsp/Glide.h"
#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/twoinput/DualSourceSpectralVisualiserPanel.h"
#include "engines/spectral/twoinput/TwoInputPanels.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
using SpectralGateVisualiserPanel = DualSourceVisualiserIn<0xffc300, 0xc1111e>;
// Opens and closes the carrier's bands by how loud the modifier is in the same bands. For each
// frame combine first calls measure, which updates the layout, the envelopes and the slowly fading
// peaks, and then compares each envelope with a reference made of them. The decisions drive
// bandGate, which moves with the attack and release times and is turned into the gains that
// SpectralBands applies. All of this state carries over from frame to frame until forget clears
// it.
const RegisteredEngine<SpectralGateTransformer, SpectralGatePanel, SpectralGateVisualiserPanel> registration;

constexpr float silentBelow = 1.0e-8f;

// Every band remembers its own level. The loudest one is mostly a bass, whose past would keep hi-hats and consonants out: only
// a share of it counts for all, so that nothing opens for the little that is left when the modifier rests.
constexpr double memorySeconds = 3.0;
constexpr float sharedMemory = 0.1f;

std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makePercentage ("threshold", "Threshold", "Gate threshold  -  how much modifier energy needed to open a band", 12.0f),
        makeKnob ("bands",
                  "Bands",
                  "Number of frequency bands  -  4 broad/dramatic, 32 classic, 128 detailed",
                  { 4.0f, 128.0f, 128.0f }),
        makePercentage (
            "range", "Range", "Floor gain for closed bands  -  0% hard gate, higher values let carrier bleed through", 3.5f),
        makeKnob ("attack",
                  "Attack",
                  "Gate opening speed  -  fast preserves transients, slow creates swells",
                  { 0.1f, 50.0f, 0.1f, 0.5f },
                  "ms"),
        makeKnob ("release",
                  "Release",
                  "Gate closing speed  -  short gives tight staccato, long gives flowing sustain",
                  { 1.0f, 500.0f, 1.5f, 0.4f },
                  "ms"),
        makePercentage ("side", "Side", "Side channel level  -  0% = pure gated mono, 100% = full stereo passthrough"),
    };
}
} // namespace

SpectralGateTransformer::SpectralGateTransformer() : TwoInputTransformer (typeId, makeDescriptors()) {}

juce::String SpectralGateTransformer::getDescription() const
{
    return "Spectral gate  -  modifier energy opens/closes carrier frequency bands";
}

void SpectralGateTransformer::forget() noexcept
{
    bands.reset();
    bandGate = {};
    recentPeaks = {};
}

void SpectralGateTransformer::measure (std::span<const Bin> modifier, const SpectralBands::Ballistics& ballistics) noexcept
{
    // Taken before setLayout, which may change the number of bands.
    const size_t lastCount = bands.getEnvelopes().size();
    bands.setLayout (parameters.getInt (Parameter::bands), getBinWidth(), frame.getNumBins());
    bands.follow (modifier, ballistics);

    const auto envelopes = bands.getEnvelopes();
    // The share of a remembered peak that is left after one frame.
    const float kept = 1.0f - shareOfWay (memorySeconds, getFrameRate());

    if (envelopes.size() != lastCount) // narrower ones had other levels
        recentPeaks = {};

    // A peak rises at once with its envelope and otherwise shrinks by the same factor per frame.
    for (size_t band = 0; band < envelopes.size(); ++band)
        recentPeaks[band] = std::max (envelopes[band], kept * recentPeaks[band]);
}

float SpectralGateTransformer::combine (const Spectra& spectra) noexcept
{
    const SpectralBands::Ballistics ballistics (parameters[Parameter::attack], parameters[Parameter::release], getFrameRate());
    measure (spectra.modifier, ballistics);

    const auto envelopes = bands.getEnvelopes();
    // The peaks can be searched whole, since those past the current number of bands stay 0: a
    // change of the number clears them all. If the loudest band is at 0.01 now and the highest
    // peak is 0.5, the reference is 0.05, so a resting modifier doesn't open bands with its
    // remains.
    const float loudest = std::max (std::ranges::max (envelopes), sharedMemory * std::ranges::max (recentPeaks));
    const float threshold = parameters.getShare (Parameter::threshold), closedGain = parameters.getShare (Parameter::range);
    SpectralBands::Values gains {};

    for (size_t band = 0; band < envelopes.size(); ++band)
    {
        // With an envelope of 0.02, a loudest of 0.05 and an own peak of 0.1, the reference is 0.1
        // and the share 0.2, which opens the band at a threshold of 0.12. The limit on the next
        // line avoids dividing by zero in silence.
        const float reference = std::max (loudest, recentPeaks[band]);
        const float share = reference > silentBelow ? envelopes[band] / reference : 0.0f;
        // Without a modifier all bands move towards open, so the carrier comes through instead of
        // being shut out. The gate glides there rather than jumping.
        ballistics.follow (bandGate[band], ! spectra.hasModifier || share >= threshold ? 1.0f : 0.0f);
        // A half open gate with a floor of 0.2 gives a gain of 0.6.
        gains[band] = juce::jmap (bandGate[band], closedGain, 1.0f);
    }

    // The side level follows the gate: gains with a mean of 0.25 and a SIDE of 0.8 return 0.2.
    return bands.apply (gains, spectra.carrier) * parameters.getShare (Parameter::side);
}

} // namespace halcyne
