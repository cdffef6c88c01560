// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/binaural/BinauralTransformer.h"

#include "engines/dynamics/binaural/BinauralPanel.h"
#include "engines/dynamics/binaural/BinauralVisualiserPanel.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Registers the binaural panner with its panel and visualiser, describes its parameters and turns
// their values into a direction and a width for the core. The core itself notices whether the
// direction has changed, so the values are simply passed on for every block.
const RegisteredEngine<BinauralTransformer, BinauralPanel, BinauralVisualiserPanel> registration;

// The order has to stay that of Parameter, which picks the values by position.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        { .id = "azimuth",
          .name = "Azimuth",
          .description = "Horizontal angle: 0=front, +90=right, -90=left, 180=behind",
          .minValue = -180.0f,
          .maxValue = 180.0f,
          .unit = u8"°" },
        { .id = "elevation",
          .name = "Elevation",
          .description = "Vertical angle: 0=ear level, +90=above, -40=below",
          .minValue = -40.0f,
          .maxValue = 90.0f,
          .unit = u8"°" },
        makePercentage ("width", "Width", "Stereo width: 0%=full binaural, 100%=original stereo bypass"),
    };
}
} // namespace

BinauralTransformer::BinauralTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

void BinauralTransformer::process (const ProcessContext&, EngineOutput& output)
{
    // Angles go to the core in degrees, as the parameters hold them. Only the width is converted,
    // from a percentage to 0..1.
    const BinauralCore::Direction direction { parameters[Parameter::azimuth], parameters[Parameter::elevation] };
    core.process (direction, parameters.getShare (Parameter::width), output.left, output.right, output.numSamples);
}

} // namespace halcyne
