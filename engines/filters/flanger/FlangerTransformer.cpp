// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/flanger/FlangerTransformer.h"

#include "engines/filters/flanger/FlangerPanel.h"
#include "engines/filters/flanger/FlangerVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/parameters/TempoSync.h"
#include "plugin/services/StateValues.h"

namespace halcyne
{

namespace
{
// Makes the flanger known together with its panel and visualiser, describes its parameters and
// hands them to the core as settings, once for each block. The place of a frozen sweep is no
// parameter, so it travels through the custom state instead: the core finds it while it runs,
// getCustomState() saves it and setCustomState() puts it back.
const RegisteredEngine<FlangerTransformer, FlangerPanel, FlangerVisualiser> registration;
const juce::Identifier frozenPhaseKey ("frozenPhase");

// The order has to match FlangerTransformer::Parameter, whose values serve as indices into this
// list. An entry that is added or moved here must be added or moved there as well.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makeFrequency ("rate",
                       "Rate",
                       "Sweep speed. The classic flanger sound lives at the slow end, 0.1 to 0.5 Hz",
                       { 0.02f, 12.0f, 0.4f, 0.4f }),
        makePercentage ("range", "Range", "How much of the delay span the sweep covers - the width of the flange", 70.0f),
        makePercentage ("manual", "Manual", "Where the sweep is centred. With MATRIX on this tunes the fixed comb", 50.0f),
        makePercentage ("color",
                        "Color",
                        "Regeneration. Past two-thirds it turns metallic and resonant; "
                        "at the top it is on the edge of runaway",
                        50.0f),
        makePercentage ("tone",
                        "Tone",
                        "Brightness of the regeneration: how much each pass through the loop darkens",
                        60.0f),
        makePercentage ("width",
                        "Width",
                        "Stereo: offsets the right channel's sweep from the left, 0 = mono, 100 = quadrature",
                        50.0f),
        makeSwitch ("matrix", "Matrix", "FILTER MATRIX: stops the sweep dead and leaves a fixed comb, tuned by MANUAL"),
        makeSwitch ("invert", "Invert", "Negative mix: a hollow notch-at-DC flange rather than the positive peak"),
        makeTempoSync(),
        makeTempoDivision(),
    };
}
} // namespace

FlangerTransformer::FlangerTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

juce::String FlangerTransformer::getDescription() const
{
    return "BBD flanger inspired by the classic analogue flangers - wide log sweep, deep regeneration, FILTER MATRIX";
}

FlangerCore::Settings FlangerTransformer::getSettings (double hostTempo) const noexcept
{
    // The percentages arrive as shares: a range of 70 becomes 0.7.
    return { .rate = syncedRate<Parameter> (parameters, hostTempo),
             .range = parameters.getShare (Parameter::range),
             .manual = parameters.getShare (Parameter::manual),
             .colour = parameters.getShare (Parameter::colour),
             .tone = parameters.getShare (Parameter::tone),
             .width = parameters.getShare (Parameter::width),
             .isFrozen = parameters.isOn (Parameter::matrix),
             .isInverted = parameters.isOn (Parameter::invert) };
}

void FlangerTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    core.process (getSettings (context.tempo), output.left, output.right, output.numSamples);
}

void FlangerTransformer::transportStarted()
{
    // A restart shifts the phase, and while the sweep is frozen the core would store the shifted
    // phase as the frozen one. So MATRIX keeps the place that was found by ear, even if the sync
    // is on.
    if (parameters.isOn (Parameter::sync) && ! parameters.isOn (Parameter::matrix))
        core.restartLfo();
}

juce::var FlangerTransformer::getCustomState() const
{
    // Copied once, because the core may clear the shared value between the test and the use.
    const std::optional<float> phase = core.frozenPhase;

    if (! phase.has_value())
        return {};

    // Held by a unique_ptr until the var takes it over and counts its references, so it is freed
    // if setting the property throws.
    auto state = std::make_unique<juce::DynamicObject>();
    state->setProperty (frozenPhaseKey, *phase);
    return state.release();
}

void FlangerTransformer::setCustomState (const juce::var& state)
{
    // The phase is limited to 0..1, whatever the state holds. The core takes it up in its next run
    // if the sweep stands still, or else when it is next frozen.
    if (const auto phase = readFloat (state[frozenPhaseKey]))
        core.frozenPhase = juce::jlimit (0.0f, 1.0f, *phase);
}

} // namespace halcyne
