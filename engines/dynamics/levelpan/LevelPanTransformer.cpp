// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/levelpan/LevelPanTransformer.h"

#include "engines/dynamics/levelpan/LevelPanPanel.h"
#include "engines/dynamics/levelpan/LevelPanVisualiserPanel.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Level and pan as an engine with two parameters. Each block hands both values to the core as
// shares, and the core scales the output buffers in place and smooths the changes.
const RegisteredEngine<LevelPanTransformer, LevelPanPanel, LevelPanVisualiserPanel> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // The rows keep to the order of the Parameter enum, by which process() looks them up.
    return {
        makePercentage ("level", "Level", "Output level  -  0% silence, 100% unity, linear attenuation in between", 100.0f),
        { .id = "pan",
          .name = "Pan",
          .description = "Stereo pan  -  equal-power law, centre is 0, full left is -100, full right is +100",
          .minValue = -100.0f,
          .maxValue = 100.0f },
    };
}
} // namespace

LevelPanTransformer::LevelPanTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

void LevelPanTransformer::process (const ProcessContext&, EngineOutput& output)
{
    // The core expects 0..1 and -1..1, so a pan of -50 goes in as -0.5.
    core.process (parameters.getShare (Parameter::level),
                  parameters.getShare (Parameter::pan),
                  output.left,
                  output.right,
                  output.numSamples);
}

} // namespace halcyne
