// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/lustre/LustreTransformer.h"

#include "engines/reverbs/lustre/LustrePanel.h"
#include "engines/reverbs/lustre/LustreVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/parameters/TempoSync.h"

namespace halcyne
{

namespace
{
// Ties the plate reverb to its panel and display, describes its parameters and turns their values
// into settings for the core. For each block the settings are gathered anew from the parameters
// and the host's tempo, and the core then works on the output buffers. While somebody is watching,
// the result is also copied to a ring, from which the display takes its spectrum. The descriptors
// and the Parameter enum are linked by position alone, so the two lists have to change together.
const RegisteredEngine<LustreTransformer, LustrePanel, LustreVisualiser> registration;

// The voice number becomes part of the key and of the texts: voice 1 gets the key "shift1" and the
// name "Shift 1". The range is the same both ways, -24 to 24 semitones, and only the default
// differs between the voices.
ParameterDescriptor makeShift (int voice, float defaultValue)
{
    constexpr float widest = LustreTransformer::widestShift;
    const juce::String number (voice);
    auto descriptor = makeSteps ("shift" + number,
                                 "Shift " + number,
                                 "Shimmer voice " + number + " interval in semitones",
                                 { -widest, widest, defaultValue });
    descriptor.unit = "st";
    descriptor.bipolar = true;
    return descriptor;
}

// The place in this list decides which Parameter an entry answers to, not its key: "hipass" is
// read as highPass because both are sixth. An entry put in the middle of one list alone would make
// each later parameter read its neighbour's value.
std::vector<ParameterDescriptor> makeDescriptors()
{
    // Made ahead of the list, because the shared division descriptor needs a description of its
    // own here, and is then copied into its place after the sync switch.
    auto division = makeTempoDivision();
    division.description = "Beat division for pre-delay sync";

    return {
        makeKnob ("predelay", "Pre-D", "Pre-delay before reverb onset", { 0.0f, 500.0f, 10.0f, 0.5f }, "ms"),
        makePercentage ("size", "Size", "Plate area  -  scales reverb space", 50.0f),
        makePercentage ("decay", "Decay", "Reverb tail length  -  RT60 from short to long", 50.0f),
        makePercentage ("damp", "Damp", "High-frequency damping in feedback  -  zero at 0%", 10.0f),
        makePercentage ("width", "Width", "Stereo width via M/S processing", 80.0f),
        makeFrequency ("hipass", "Hi Pass", "Input high-pass cutoff", { 20.0f, 1000.0f, 30.0f, 0.3f }),
        makeFrequency ("lopass", "Lo Pass", "Input low-pass cutoff", { 1000.0f, 22000.0f, 22000.0f, 0.3f }),
        makePercentage ("density", "Density", "Pre-diffusion strength  -  early reflection density", 60.0f),
        makePercentage ("mod", "Mod", "Delay-line modulation depth  -  organic motion", 25.0f),
        makePercentage ("modrate", "Mod Rt", "Modulation rate  -  speed of LFOs", 50.0f),
        makePercentage (
            "boost", "Boost", "Two-band Sparkle EQ  -  3.5 kHz presence bell + 10 kHz air shelf, modern sheen", 30.0f),
        makePercentage ("shimmer", "Shimmer", "Pitch-shifted shimmer voices fed back into the tank  -  zero is off"),
        makeChoice ("shimmode",
                    "Mode",
                    "Input = shimmer the input only, no regeneration.  Tank = shimmer the reverb itself so it ascends.  "
                    "Both = input shimmer plus the ascending tank shimmer",
                    { "INPUT", "TANK", "BOTH" },
                    (int) ShimmerFeed::Source::tank),
        makeShift (1, 12.0f),
        makeShift (2, 19.0f),
        makeSwitch ("sync", "Sync", "Tempo sync for pre-delay"),
        division,
        makePercentage (
            "drift",
            "Drift",
            "Random-walk motion on every delay line, under MOD. MOD is a sine the ear can follow; this has no cycle to find"),
        makePercentage ("bloom", "Bloom", "The reverb swells in after a rest instead of arriving at once - up to 1.5 s at 100%"),
        makePercentage (
            "wander", "Wander", "Slow random drift on the shimmer's pitch, in cents, so the octave is not surgically exact"),
        makeSwitch ("freeze", "Freeze", "Hold what is in the reverb indefinitely while the live reverb carries on over the top"),
    };
}
} // namespace

LustreTransformer::LustreTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

// The rate is kept here as well as in the core, since the display needs it to turn frequencies
// into bins of its transform.
void LustreTransformer::prepare (double newSampleRate, int maxBlockSize)
{
    CoreTransformer::prepare (newSampleRate, maxBlockSize);
    sampleRate = newSampleRate;
}

// Percentages go to the core as shares, the two cutoffs as plain values, and the pre-delay in
// seconds, so that a knob at 10 ms gives 0.01.
LustreCore::Settings LustreTransformer::getSettings (double hostTempo) const noexcept
{
    // Without a usable tempo, zero or less, the pre-delay falls back on its knob even while sync
    // is on.
    const bool followsHost = parameters.isOn (Parameter::sync) && hostTempo > 0.0;

    // The chosen mode is cast straight to ShimmerFeed::Source, so the order INPUT, TANK, BOTH must
    // match that enum. The shifts are cut towards zero to whole semitones: 11.9 becomes 11, and
    // -11.9 becomes -11. The initialisers must also stay in the order in which the core declares
    // its fields, or this won't compile.
    return { .preDelay = followsHost ? syncedSeconds (parameters[Parameter::division], hostTempo)
                                     : parameters[Parameter::preDelay] / 1000.0,
             .size = parameters.getShare (Parameter::size),
             .decay = parameters.getShare (Parameter::decay),
             .damp = parameters.getShare (Parameter::damp),
             .density = parameters.getShare (Parameter::density),
             .width = parameters.getShare (Parameter::width),
             .boost = parameters.getShare (Parameter::boost),
             .bloom = parameters.getShare (Parameter::bloom),
             .highPass = parameters[Parameter::highPass],
             .lowPass = parameters[Parameter::lowPass],
             .motion = { .depth = parameters.getShare (Parameter::modDepth),
                         .rate = parameters.getShare (Parameter::modRate),
                         .drift = parameters.getShare (Parameter::drift) },
             .shimmer = { .amount = parameters.getShare (Parameter::shimmer),
                          .source = (ShimmerFeed::Source) (int) parameters[Parameter::shimmerMode],
                          .semitones = { std::trunc (parameters[Parameter::shift1]), std::trunc (parameters[Parameter::shift2]) },
                          .wander = parameters.getShare (Parameter::wander) },
             .freeze = parameters.isOn (Parameter::freeze) };
}

// The scope is written after the core has run, so it holds what is heard and not the input. With
// nobody watching, the copying is spared and the ring keeps what it last held.
void LustreTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    core.process (getSettings (context.tempo), output.left, output.right, output.numSamples);

    if (isWatched())
        scope.write (output.left, output.right, output.numSamples);
}

} // namespace halcyne
