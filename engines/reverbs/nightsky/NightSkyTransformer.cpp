// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/nightsky/NightSkyTransformer.h"

#include "engines/reverbs/nightsky/NightSkyPanel.h"
#include "engines/reverbs/nightsky/NightSkyVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Ties the atmospheric reverb to its panel and display, describes its parameters and passes their
// values on to the core. Each block reads the parameters afresh and hands them over as one set of
// settings, so a block is worked out with a single state of the knobs. The smoothing of changes is
// left to the core.
const RegisteredEngine<NightSkyTransformer, NightSkyPanel, NightSkyVisualiser> registration;

// The keys are those by which the panel asks for its knobs, so a key changed here has to be
// changed there too.
std::vector<ParameterDescriptor> makeDescriptors()
{
    // Shared by both shelves, with twice as much room for cuts as for boosts. Not all of a 9 dB
    // boost need act in the tank: the core moves what would make the tail too long to its output.
    constexpr KnobRange shelf { .lowest = -18.0f, .highest = 9.0f, .bipolar = true };

    return {
        makePercentage ("decay", "Decay", "Reverb decay time", 50.0f),
        makePercentage ("size", "Size", "Room size", 50.0f),
        makePercentage ("shimmer", "Shimmer", "Regeneration through grains that play backwards"),
        makePercentage ("tone", "Tone", "Tonal colour (bright to dark)", 50.0f),
        makePercentage ("texture", "Texture", "Diffusion texture", 50.0f),
        makePercentage ("moddepth", "Mod", "Modulation depth", 30.0f),
        makeKnob ("low", "Low", "Low shelf EQ", shelf, "dB"),
        makeKnob ("high", "High", "High shelf EQ", shelf, "dB"),
        makePercentage ("modrate", "Mod Rt", "Modulation rate", 30.0f),
    };
}
} // namespace

NightSkyTransformer::NightSkyTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

// Percentages become shares, so that a modulation depth of 30% arrives as 0.3. The shelves stay in
// decibels, because the core first takes the tone from the high one and only then converts.
NightSkyCore::Settings NightSkyTransformer::getSettings() const noexcept
{
    return { .decay = parameters.getShare (Parameter::decay),
             .size = parameters.getShare (Parameter::size),
             .shimmer = parameters.getShare (Parameter::shimmer),
             .tone = parameters.getShare (Parameter::tone),
             .texture = parameters.getShare (Parameter::texture),
             .modDepth = parameters.getShare (Parameter::modDepth),
             .modRate = parameters.getShare (Parameter::modRate),
             .low = parameters[Parameter::low],
             .high = parameters[Parameter::high] };
}

// The core replaces the sound in the output buffers, so they must hold the input when this is
// called. The context goes unused, as nothing here follows the tempo.
void NightSkyTransformer::process (const ProcessContext&, EngineOutput& output)
{
    core.process (getSettings(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
