// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/granular/GranularTransformer.h"

#include "engines/delays/granular/GranularPanel.h"
#include "engines/delays/granular/GranularVisualiserPanel.h"
#include "engines/delays/shared/DelayParameters.h"
#include "engines/delays/shared/EchoTempo.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

using namespace delays;

namespace
{
// Describes the granular delay's parameters and turns their current values into the settings that
// GrainEngine runs on. The registration object ties the engine to its panel and its visualiser.
// For each block, process() first stores the host's tempo, then takes fresh settings, which may
// include that tempo, and hands them to the core. The tempo is a shared value, because the
// visualiser reads it and the settings too.
const RegisteredEngine<GranularTransformer, GranularPanel, GranularVisualiserPanel> registration;

// The order must match the Parameter enum, by which getSettings() looks values up: "rev" stands
// after "panorama" here because reverse does so there. An entry added in the middle of just one of
// them would make later lookups read their neighbours. The size choices have an order to keep as
// well, since their index is cast straight to GrainEngine::Size.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makeKnob ("pitch", "Pitch", "Grain pitch shift in semitones", { -24.0f, 24.0f }, "st"),
        makePercentage ("spray", "Spray", "How far back grains can reach", 30.0f),
        makePercentage ("density", "Density", "Grain spawn rate", 50.0f),
        makePercentage ("pitchrand", "P.Rand", "Random pitch variation per grain"),
        makePercentage ("fwd", "FWD", "Mix in the forward-played grain stream (default 100%)", 100.0f),
        makePercentage ("smear", "Smear", "Per-grain pitch instability", 20.0f),
        makePercentage ("panorama",
                        "Panorama",
                        "Per-grain stereo width modulation - 0% preserves the source stereo image; "
                        "higher values introduce per-grain width deviations and chaos-driven motion"),
        makePercentage ("rev", "REV", "Mix in a parallel stream of reverse-played grains"),
        makeSupCom(),
        makeKnob ("attack", "Attack", "Grain envelope attack time  -  0s = Hann window, up to 5s", { 0.0f, 5.0f }, "s"),
        makeKnob ("release", "Release", "Grain envelope release time  -  0s = Hann window, up to 5s", { 0.0f, 5.0f }, "s"),
        makeKnob ("grains", "Grains", "Maximum number of simultaneous grains (1-24)", { 1.0f, GrainEngine::maxGrains, 12.0f }, {}),
        makeChoice ("size", "Size", "Grain size: Tiny, Small, Medium, Large", { "S", "M", "L", "T" }, 1),
        makeSwitch ("octaves", "Octaves", "Add octave-shifted grains"),
        makeSwitch ("fifths", "Fifths", "Add fifth-shifted grains"),
        makeSwitch ("sync", "Sync", "Sync grain density to DAW tempo"),
    };
}
} // namespace

GranularTransformer::GranularTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

GrainEngine::Settings GranularTransformer::getSettings() const noexcept
{
    // The cast to int cuts off the fraction, so 7.9999 grains would become 7; with this added, it
    // is 8.0009 and becomes 8.
    constexpr float rounding = 0.001f; // a whole number may come back from the host a little short

    // The synced tempo is 0.0 unless sync is on and the tempo lies above slowestEchoTempo. As
    // process() raises slower tempos to exactly that limit, they give 0.0 here too.
    return { .size = (GrainEngine::Size) parameters.getInt (Parameter::size),
             .numGrains = (int) (parameters[Parameter::grains] + rounding),
             .pitch = parameters[Parameter::pitch],
             .levels = { parameters.getShare (Parameter::forward), parameters.getShare (Parameter::reverse) },
             .spray = parameters.getShare (Parameter::spray),
             .density = parameters.getShare (Parameter::density),
             .pitchRandom = parameters.getShare (Parameter::pitchRandom),
             .smear = parameters.getShare (Parameter::smear),
             .panorama = parameters.getShare (Parameter::panorama),
             .attack = parameters[Parameter::attack],
             .release = parameters[Parameter::release],
             .addsOctaves = parameters.isOn (Parameter::octaves),
             .addsFifths = parameters.isOn (Parameter::fifths),
             .syncedTempo = parameters.isOn (Parameter::sync) && tempo > slowestEchoTempo ? getTempo() : 0.0,
             .supCom = SupCom (parameters.getShare (Parameter::supCom)) };
}

void GranularTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    // A host that reports no tempo leaves the last one standing, which is 120 at the start. This
    // comes before getSettings(), so that a new tempo counts in this very block.
    if (context.tempo > 0.0)
        tempo = std::max (context.tempo, slowestEchoTempo);

    core.process (getSettings(), output.left, output.right, output.numSamples);
}

// Only synced grains start over with the transport; without sync, the spawning runs on
// undisturbed.
void GranularTransformer::transportStarted()
{
    if (parameters.isOn (Parameter::sync))
        core.restartSpawning();
}

} // namespace halcyne
