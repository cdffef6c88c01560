// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/tape/TapeSimTransformer.h"

#include "engines/dynamics/tape/TapeSimPanel.h"
#include "engines/dynamics/tape/TapeSimVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Joins the tape core to the rest of the plug-in: it registers the engine with its panel and
// visualiser, describes the parameters, and turns their values into the core's settings for each
// block. The saved state is the object of the core's model slot with the neural switch added.
// Parameters are addressed by their place in the list, so the descriptors and the Parameter enum
// have to change together.
const RegisteredEngine<TapeSimTransformer, TapeSimPanel, TapeSimVisualiser> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // The ids are also the ones by which TapeSimPanel adds its controls, so a renamed id has to be
    // changed there too.
    return {
        makePercentage ("drive", "Drive", "How hard the signal hits the tape", 30.0f),
        makePercentage ("sat", "Sat", "Tape formulation  -  how easily it saturates", 50.0f),
        makePercentage ("bias", "Bias", "Recording bias  -  under (warm) to over (clean)", 50.0f),
        makePercentage ("speed", "Speed", "Tape speed  -  affects HF response and head bump", 50.0f),
        makePercentage ("wow", "Wow", "Slow pitch wobble depth", 15.0f),
        makePercentage ("flutter", "Flutter", "Fast pitch flutter depth", 10.0f),
        makePercentage ("bump", "Bump", "Head bump low-frequency resonance", 30.0f),
        makePercentage ("noise", "Noise", "Tape hiss level"),
        { .id = "neural", .name = "Neural", .description = "Use neural tape model instead of algorithmic", .isChoice = true, .modulatable = false },
    };
}
} // namespace

static constexpr auto neuralModeKey = "neuralMode";

TapeSimTransformer::TapeSimTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

juce::String TapeSimTransformer::getDescription() const
{
    return "Physical model tape simulation  -  Jiles-Atherton hysteresis, wow and flutter";
}

void TapeSimTransformer::process (const ProcessContext&, EngineOutput& output)
{
    // Read afresh for each block; the core does the smoothing. Designated initialisers must follow
    // the order in which Settings declares its members. Points for the display are gathered only
    // while isWatched is set.
    const TapeSimCore::Settings settings { .drive = parameters.getShare (Parameter::drive),
                                           .saturation = parameters.getShare (Parameter::saturation),
                                           .bias = parameters.getShare (Parameter::bias),
                                           .speed = parameters.getShare (Parameter::speed),
                                           .wow = parameters.getShare (Parameter::wow),
                                           .flutter = parameters.getShare (Parameter::flutter),
                                           .bump = parameters.getShare (Parameter::bump),
                                           .noise = parameters.getShare (Parameter::noise),
                                           .isNeural = parameters.isOn (Parameter::neural),
                                           .isWatched = isWatched() };
    core.process (settings, output.left, output.right, output.numSamples);
}

juce::var TapeSimTransformer::getCustomState() const
{
    auto state = core.modelSlot.getState();
    // The slot's getState() returns an object even when it has nothing to save, so there is one to
    // write to here. The var only refers to it, and the property therefore is in what gets
    // returned.
    state.getDynamicObject()->setProperty (neuralModeKey, parameters.isOn (Parameter::neural));
    return state;
}

void TapeSimTransformer::setCustomState (const juce::var& state)
{
    core.modelSlot.setState (state);

    // A missing key reads as false. Then, as with a saved false, the parameter keeps the value it
    // has, so this can turn the switch on but not off.
    if ((bool) state[neuralModeKey])
        setParameter ((int) Parameter::neural, 1.0f);
}

} // namespace halcyne
