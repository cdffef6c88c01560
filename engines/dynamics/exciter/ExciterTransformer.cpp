// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterTransformer.h"

#include "engines/dynamics/exciter/ExciterPanel.h"
#include "engines/dynamics/exciter/ExciterVisualiserPanel.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Joins the exciter's core to the plugin: it registers the engine with its two panels, describes
// the parameters, and runs each block through the core. The constructor hands the descriptors to
// the base; after that, process() gathers the parameters into one ExciterSettings and passes it on
// with the buffers. The sound itself is worked on in the core alone.
const RegisteredEngine<ExciterTransformer, ExciterPanel, ExciterVisualiserPanel> registration;

// Parameter names these by position, so a descriptor that is added, removed or moved needs the
// same change there; otherwise getSettings() would read a neighbour's value. Drive and Output name
// no default and so keep what ParameterDescriptor itself gives.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makeFrequency ("high_tune",
                       "High Tune",
                       "Frequency above which the high section works (550 Hz to 16 kHz)",
                       { 550.0f, 16000.0f, 3000.0f, 0.373f }),
        makePercentage ("high_amount", "High Amount", "How much of the high section is added to the sound", 50.0f),
        makePercentage (
            "character",
            "Character",
            "How the brightness is made: Clean at the left, Warm (even harmonics) in the middle, Bright (odd harmonics) at the right",
            50.0f),
        makePercentage (
            "clarity",
            "Clarity",
            "Adds air above 1.2 kHz: a little harmonic sparkle and more of the stereo width already in the sound; below 1.2 kHz is left alone"),
        makeFrequency ("low_tune", "Low Tune", "The bass region to strengthen (40 Hz to 190 Hz)", { 40.0f, 190.0f, 80.0f, 0.6f }),
        makePercentage ("low_amount", "Low Amount", "How much bass is added", 25.0f),
        makePercentage ("low_shape", "Low Shape", "Soft, deep bass at the left; tight, punchy bass at the right", 50.0f),
        makePercentage ("amount", "Amount", "Raises or lowers the whole effect at once", 100.0f),
        { .id = "drive",
          .name = "Drive",
          .description = "How hard the high section drives the harmonic generator (-20 dB to +6 dB)",
          .minValue = -20.0f,
          .maxValue = 6.0f,
          .unit = "dB" },
        { .id = "output",
          .name = "Output",
          .description = "Final output level (-12 dB to +12 dB)",
          .minValue = -12.0f,
          .maxValue = 12.0f,
          .unit = "dB",
          .bipolar = true },
        makeSwitch ("auto_gain", "Auto Gain", "Keeps the processed sound as loud as the bypassed sound"),
        makeSwitch ("listen_added", "Listen Added", "Plays only what the exciter is adding"),
        makePercentage ("demud", "De-Mud", "Pulls back the muddy lower midrange around 400 Hz"),
    };
}
} // namespace

ExciterTransformer::ExciterTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

ExciterSettings ExciterTransformer::getSettings() const noexcept
{
    // Designated initialisers must follow the order of the members of ExciterSettings, which is
    // not that of Parameter: drive stands fourth here and ninth there. isWatched is the one field
    // that comes from no parameter.
    return { .highTune = parameters[Parameter::highTune],
             .highAmount = parameters.getShare (Parameter::highAmount),
             .character = parameters.getShare (Parameter::character),
             .drive = parameters[Parameter::drive],
             .lowTune = parameters[Parameter::lowTune],
             .lowAmount = parameters.getShare (Parameter::lowAmount),
             .lowShape = parameters.getShare (Parameter::lowShape),
             .clarity = parameters.getShare (Parameter::clarity),
             .demud = parameters.getShare (Parameter::demud),
             .amount = parameters.getShare (Parameter::amount),
             .output = parameters[Parameter::output],
             .matchesLoudness = parameters.isOn (Parameter::autoGain),
             .playsOnlyAdded = parameters.isOn (Parameter::listenAdded),
             .isWatched = isWatched() };
}

void ExciterTransformer::process (const ProcessContext&, EngineOutput& output)
{
    // The settings are taken once, so a parameter that moves later in the block acts from the next
    // one. The core gets only the output buffers, so the sound to work on must already be in them.
    core.process (getSettings(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
