// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/autopan/AutoPanTransformer.h"

#include "engines/dynamics/autopan/AutoPanPanel.h"
#include "engines/dynamics/autopan/AutoPanVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/parameters/TempoSync.h"

namespace halcyne
{

namespace
{
// Registers the auto-panner together with its panel and visualiser, describes its parameters and
// passes their current values to the core for each block.
const RegisteredEngine<AutoPanTransformer, AutoPanPanel, AutoPanVisualiser> registration;

// Parameter picks these by position, so a new entry has to go to the same place in both lists.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makeFrequency ("rate", "Rate", "LFO rate in Hz", { 0.01f, 20.0f, 1.0f, 0.4f }),
        makePercentage ("depth", "Depth", "Pan depth - 0% centre, 100% full stereo sweep", 50.0f),
        makeTempoSync(),
        makeTempoDivision(),
    };
}
} // namespace

AutoPanTransformer::AutoPanTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

void AutoPanTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    // The depth is a percentage to the user but a share to the core: the default of 50 arrives as
    // 0.5.
    core.process (syncedRate<Parameter> (parameters, context.tempo),
                  parameters.getShare (Parameter::depth),
                  output.left,
                  output.right,
                  output.numSamples);
}

void AutoPanTransformer::transportStarted()
{
    // A free-running LFO keeps its phase when the transport starts.
    if (parameters.isOn (Parameter::sync))
        core.restartLfo();
}

} // namespace halcyne
