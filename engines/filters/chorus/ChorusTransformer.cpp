// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/chorus/ChorusTransformer.h"

#include "engines/filters/chorus/ChorusPanel.h"
#include "engines/filters/chorus/ChorusVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/parameters/TempoSync.h"

namespace halcyne
{

namespace
{
// Declares the parameters of the chorus, turns their values into settings for the core and hands
// it each block to process in place. The registration ties this engine to its panel and
// visualiser. Values go from the parameters through getSettings() into core.process(), so the core
// itself knows neither parameters nor switches. A start of the transport reaches the core's LFO
// only while tempo sync is on.
const RegisteredEngine<ChorusTransformer, ChorusPanel, ChorusVisualiser> registration;

// The order is that of ChorusTransformer::Parameter, which is what the values are looked up by. A
// new parameter needs the same place in both lists.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makeFrequency ("rate", "Rate", "LFO rate in Hz", { 0.01f, 20.0f, 0.5f, 0.4f }),
        makePercentage ("depth", "Depth", "Modulation depth", 50.0f),
        makePercentage ("width", "Width", "Stereo width of voice panning", 70.0f),
        makePercentage ("tone", "Tone", "BBD lowpass filter brightness", 70.0f),
        makePercentage ("widedepth", "Wide", "WIDE stereo decorrelation depth", 50.0f),
        makePercentage ("hyperdepth", "Hyper", "HYPER spatial diffusion depth"),
        makeChoice ("voices", "Voices", "Number of chorus voices", { "2", "3", "4" }, 1),
        makeSwitch ("wide", "Wide", "WIDE mode on/off"),
        makeSwitch ("hyper", "Hyper", "HYPER mode on/off"),
        makeTempoSync(),
        makeTempoDivision(),
    };
}
} // namespace

ChorusTransformer::ChorusTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

juce::String ChorusTransformer::getDescription() const
{
    return "Multi-voice chorus with BBD modelling, WIDE and HYPER modes";
}

ChorusCore::Settings ChorusTransformer::getSettings (double hostTempo) const noexcept
{
    // A mode that is switched off becomes an amount of 0, whatever its knob says, so the core
    // needs no switches. The choice of voices is an index from 0: index 1, the entry "3", gives 2
    // + 1 = 3 voices.
    return { .rate = syncedRate<Parameter> (parameters, hostTempo),
             .depth = parameters.getShare (Parameter::depth),
             .width = parameters.getShare (Parameter::width),
             .tone = parameters.getShare (Parameter::tone),
             .wide = parameters.isOn (Parameter::wide) ? parameters.getShare (Parameter::wideDepth) : 0.0f,
             .hyper = parameters.isOn (Parameter::hyper) ? parameters.getShare (Parameter::hyperDepth) : 0.0f,
             .numVoices = 2 + parameters.getInt (Parameter::voices) };
}

void ChorusTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    core.process (getSettings (context.tempo), output.left, output.right, output.numSamples);
}

void ChorusTransformer::transportStarted()
{
    // Without sync the LFO runs on freely across a start of the transport.
    if (parameters.isOn (Parameter::sync))
        core.restartLfo();
}

} // namespace halcyne
