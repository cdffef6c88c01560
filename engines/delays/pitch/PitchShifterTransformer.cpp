// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/pitch/PitchShifterTransformer.h"

#include "engines/delays/pitch/PitchShifterPanel.h"
#include "engines/delays/pitch/PitchShifterVisualiser.h"
#include "engines/delays/shared/DelayParameters.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

using namespace delays;

namespace
{
// Connects the pitch shifter's parameters to its core and reports the delay that its FFT causes.
// Each block, process reads the settings afresh, shifts the output in place and, while someone
// watches, copies the result to a ring for the visualiser.
const RegisteredEngine<PitchShifterTransformer, PitchShifterPanel, PitchShifterVisualiser> registration;

// The order must match the Parameter enum, which finds each value by position. The ranges of scale
// and quality come from the scale table and the vocoder, so their top steps follow those when they
// change.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makeKnob ("shift", "Shift", "Pitch shift in semitones", { .lowest = -24.0f, .highest = 24.0f, .bipolar = false }, "st"),
        makeKnob (
            "fine", "Fine", "Fine pitch adjustment in cents", { .lowest = -100.0f, .highest = 100.0f, .bipolar = false }, "ct"),
        makeSteps ("scale", "Scale", "Scale constraint for shift intervals", { 0.0f, (float) pitchScales.size() - 1.0f }),
        makeSteps ("chords", "Chords", "Harmonic reshaping - snaps all frequencies to scale", { 0.0f, 1.0f }),
        makeSteps ("fftsize",
                   "Quality",
                   "FFT size  -  smaller = less latency, larger = better quality",
                   { 0.0f, PitchVocoder::highestQuality, 1.0f }),
        makeKnob ("formant",
                  "Formant",
                  "Formant preservation (0% = off, +100% = full, -100% = inverse)",
                  { .lowest = -100.0f, .highest = 100.0f, .bipolar = false },
                  "%"),
    };
}
} // namespace

PitchShifterTransformer::PitchShifterTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

void PitchShifterTransformer::prepare (double newSampleRate, int maxBlockSize)
{
    // Kept here as well because getTailLengthSeconds divides by it.
    sampleRate = newSampleRate;
    CoreTransformer::prepare (newSampleRate, maxBlockSize);
}

// One FFT length, taken from the quality parameter and not from the core, which may still be
// fading out at its old size.
int PitchShifterTransformer::getLatencySamples() const
{
    return PitchVocoder::sizeAt (parameters.getInt (Parameter::quality));
}

PitchShifterCore::Settings PitchShifterTransformer::getSettings() const noexcept
{
    // The shift is rounded, since modulation may leave it between steps, and the cents are added
    // after that: a shift of 7.4 with -50 cents gives 7 - 0.5 = 6.5 semitones.
    return { .semitones = std::round (parameters[Parameter::shift]) + 0.01f * parameters[Parameter::fine],
             .scale = parameters.getInt (Parameter::scale),
             .makesChords = parameters.isOn (Parameter::chords),
             .quality = parameters.getInt (Parameter::quality),
             .formant = parameters.getShare (Parameter::formant) };
}

void PitchShifterTransformer::process (const ProcessContext&, EngineOutput& output)
{
    core.process (getSettings(), output.left, output.right, output.numSamples);

    // The copy is made after the core has run, so the ring holds the shifted sound, and the work
    // is skipped when nobody looks.
    if (isWatched())
        latestOutput.write (output.left, output.right, output.numSamples);
}

} // namespace halcyne
