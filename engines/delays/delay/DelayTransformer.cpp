// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/delay/DelayTransformer.h"

#include "engines/delays/delay/DelayPanel.h"
#include "engines/delays/delay/DelayVisualiserPanel.h"
#include "engines/delays/shared/DelayParameters.h"
#include "engines/delays/shared/EchoTempo.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

using namespace delays;

namespace
{
// Describes the parameters of the multi-tap delay and turns their values into settings for its
// core. For a block of audio, process() stores the tempo, builds the settings from it and the
// parameters, and runs the core on the output buffers. The visualiser calls the same
// getSettings(), so picture and sound follow one reading of the knobs.
const RegisteredEngine<DelayTransformer, DelayPanel, DelayVisualiserPanel> registration;

// An entry that is added or moved here needs the same change in Parameter, or getSettings() reads
// the value of another knob.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makeKnob ("time", "Time", "Delay time in milliseconds", { 10.0f, 5000.0f, 500.0f, 0.35f }, "ms"),
        makePercentage ("feedback", "Feedback", "Delay feedback - high values cause self-oscillation", 40.0f),
        makePercentage ("smear", "Smear", "Cross-feed between taps - diffuse, reverb-like decay", 20.0f),
        makePercentage ("panorama", "Panorama", "Draws the echoes from the sides to the middle", 30.0f),
        makeSupCom(),
        makePercentage ("sparkle", "Sparkle", "Presence and air boost applied to output"),
        makeSteps ("taps", "Taps", "Number of delay taps (1-4)", { 1.0f, 4.0f, 2.0f }, { "1", "2", "3", "4" }),
        makeSwitch ("sync", "Sync", "Sync delay time to DAW tempo"),
        makeTempoDivision(),
    };
}
} // namespace

DelayTransformer::DelayTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

int DelayTransformer::getDivision() const noexcept
{
    return tempoDivisionFromValue (parameters[Parameter::division]);
}

DelayCore::Settings DelayTransformer::getSettings() const noexcept
{
    // Read once, so that seconds and isSynced agree even if the switch is turned meanwhile.
    const bool isSynced = parameters.isOn (Parameter::sync);

    // Unsynced, 500 ms become 0.5 s; synced, the time knob has no say.
    return { .seconds = isSynced ? tempoDivisionSeconds (getDivision(), tempo) : parameters[Parameter::time] / 1000.0,
             .isSynced = isSynced,
             .numTaps = parameters.getInt (Parameter::taps),
             .feedback = parameters.getShare (Parameter::feedback),
             .smear = parameters.getShare (Parameter::smear),
             .panorama = parameters.getShare (Parameter::panorama),
             .sparkle = parameters.getShare (Parameter::sparkle),
             .supCom = SupCom (parameters.getShare (Parameter::supCom)) };
}

void DelayTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    // Must come before getSettings(), which reads this tempo for a synced time.
    tempo = echoTempo (context.tempo);
    core.process (getSettings(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
