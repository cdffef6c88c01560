// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/filament/FilamentTransformer.h"

#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/filament/FilamentPanel.h"
#include "engines/spectral/filament/FilamentVisualiser.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Ties the engine to its panel and its visualiser, describes its parameters and runs the engine
// itself. The frame calls changeSpectra, which analyses both channels, lets the fundamental glide
// towards the note that was found or set, and has each channel rewrite its spectrum in place. The
// fundamental is kept in Hz and turned into bins for the analysis and the law. It lives on from
// hop to hop, as do the channels' phases, until reset.
const RegisteredEngine<FilamentTransformer, FilamentPanel, FilamentVisualiser> registration;

// The limits serve both the ROOT knob and the search for a pitch. firstRoot is also where the
// glide starts, so it must be above zero.
constexpr float lowestRoot = 27.5f, highestRoot = 1200.0f, firstRoot = 110.0f;

// The order has to match the Parameter enumeration, through which the engine reads the values. The
// panel goes by the ids instead.
std::vector<ParameterDescriptor> makeDescriptors()
{
    constexpr KnobRange eitherWay { -100.0f, 100.0f, 0.0f };

    return {
        makeKnob ("stretch",
                  "STRETCH",
                  "Spreads the harmonics apart or pulls them together - the note itself never moves",
                  eitherWay,
                  "%"),
        makePercentage (
            "curve",
            "CURVE",
            "Blends the shape of the spread: 0 is even respacing (bell, gong), 100 is the stiff-string law that makes pianos stretch sharp (tine, struck wire)"),
        makeKnob (
            "order",
            "ORDER",
            "Thins the even harmonics (positive) or the odd ones (negative) - hollow and woody at one end, reedy at the other",
            eitherWay,
            "%"),
        makePercentage (
            "focus",
            "FOCUS",
            "How much of the breath, bow noise and room stays where it is. 100 re-tunes only the harmonics; 0 warps the whole sound",
            100.0f),
        makeFrequency ("root",
                       "ROOT",
                       "The note the harmonics are measured from, when AUTO is off",
                       { lowestRoot, highestRoot, firstRoot, 0.35f }),
        makeKnob ("glide",
                  "GLIDE",
                  "How quickly the engine follows a new note. Short is accurate, long smears one note's harmonics into the next",
                  { 0.0f, 2000.0f, 60.0f, 0.4f },
                  "ms"),
        makePercentage ("mix", "MIX", "Dry/wet blend - the dry is delay-matched to the wet", 100.0f),
        withModulation (
            makeChoice ("autoroot",
                        "AUTO",
                        "Find the note automatically. Turn off to set ROOT by hand - useful on chords and on unpitched material",
                        { "Off", "On" },
                        1)),
    };
}
} // namespace

// Starts at a real frequency and not at the header's 0, because followFundamental divides by it.
FilamentTransformer::FilamentTransformer() : CatalogueTransformer (typeId, makeDescriptors()), fundamental (firstRoot) {}

void FilamentTransformer::prepare (double newSampleRate, int)
{
    sampleRate = (float) newSampleRate;
    frame.prepare (newSampleRate);
    reset();
}

void FilamentTransformer::reset()
{
    frame.reset();

    for (auto& channel : channels)
        channel.reset();

    // Without a target the fundamental rests at firstRoot and the shown one at 0, which the
    // visualiser takes as no pitch.
    targetFundamental.reset();
    fundamental = firstRoot;
    shownFundamental = 0.0f;
}

void FilamentTransformer::process (const ProcessContext&, EngineOutput& output)
{
    // The first callback changes the spectra; the second has nothing to do here.
    frame.process (
        output, parameters.getShare (Parameter::mix), [this] { changeSpectra(); }, [] (float*, float*, int) {});
}

void FilamentTransformer::changeSpectra() noexcept
{
    // Both channels have to be analysed before FilamentAnalysis is made, since its constructor
    // already reads the two of them.
    for (size_t channel = 0; channel < channels.size(); ++channel)
        channels[channel].analyse (frame.spectrum (channel));

    const FilamentAnalysis analysis (channels);
    followFundamental (analysis);

    BinValues tonalWeights;
    analysis.findTonalWeights (tonalWeights);

    // One law and one set of weights serve both channels, so a harmonic moves to the same place on
    // either side. At 44.1 kHz a bin is 10.77 Hz wide, and 110 Hz becomes 10.2 bins.
    const FilamentLaw law { .fundamental = fundamental / getBinWidth(),
                            .stretch = parameters.getShare (Parameter::stretch),
                            .curve = parameters.getShare (Parameter::curve),
                            .order = parameters.getShare (Parameter::order),
                            .focus = parameters.getShare (Parameter::focus) };

    for (size_t channel = 0; channel < channels.size(); ++channel)
        channels[channel].retune (law, tonalWeights, frame.spectrum (channel));

    // Comes after retune, which makes the outputMagnitudes that are shown.
    if (isWatched())
        publish (analysis);
}

void FilamentTransformer::followFundamental (const FilamentAnalysis& analysis) noexcept
{
    const float binWidth = getBinWidth();

    // If no pitch is found, the last target stays, so the law doesn't jump in pauses or on noise.
    // With AUTO off, ROOT is the target in every hop.
    if (! parameters.isOn (Parameter::autoRoot))
        targetFundamental = parameters[Parameter::root];
    else if (const auto found = analysis.findFundamental (lowestRoot / binWidth, highestRoot / binWidth))
        targetFundamental = *found * binWidth;

    if (targetFundamental.has_value())
    {
        const float share = shareOfWay (parameters[Parameter::glide] * 0.001, sampleRate, FilamentChannel::hopSize);
        // Glides by ratio and so evenly in pitch: with a share of 0.5, the way from 110 to 220 Hz
        // passes 155.6 Hz, half an octave up. The share is worked out for one hop, as this runs
        // once per hop.
        fundamental *= std::pow (*targetFundamental / fundamental, share);
        shownFundamental = fundamental;
    }
}

void FilamentTransformer::publish (const FilamentAnalysis& analysis) noexcept
{
    // With a frame of 4096, a magnitude of 1024 is shown as an amplitude of 1.
    constexpr float amplitudePerMagnitude = 4.0f / FilamentChannel::frameSize;
    BinValues sums;
    juce::FloatVectorOperations::add (sums.data(), channels[0].outputMagnitudes.data(), channels[1].outputMagnitudes.data(), sums.size());

    inputSpectrum.publish (analysis.getMagnitudes(), amplitudePerMagnitude);
    // sums adds the channels up, and the half makes it their mean, as the input's magnitudes are.
    outputSpectrum.publish (sums, 0.5f * amplitudePerMagnitude);
}

void FilamentTransformer::writeDiagnostics (juce::StringArray& lines) const
{
    // The frequency given is the gliding one, which follows ROOT while AUTO is off.
    lines.add ("Filament: detected f0 = " + juce::String (getFundamental(), 2) + " Hz, bin width " + juce::String (getBinWidth(), 2)
               + " Hz, latency " + juce::String (getLatencySamples()) + " smp");
}

} // namespace halcyne
