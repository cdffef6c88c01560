// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/widener/StereoWidenerTransformer.h"

#include "engines/dynamics/widener/StereoWidenerPanel.h"
#include "engines/dynamics/widener/StereoWidenerVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Turns the widener's parameters into settings for its core and runs the core in place on the
// output's buffers. The static registration ties the transformer to its panel and visualiser.
const RegisteredEngine<StereoWidenerTransformer, StereoWidenerPanel, StereoWidenerVisualiser> registration;

// The Parameter enum picks entries by position, so a descriptor that is moved or added needs the
// same change there.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makePercentage ("width", "Width", "Master stereo width amount", 50.0f),
        makePercentage ("width_lo", "Lo", "Width for low band", 50.0f),
        makePercentage ("width_hi", "Hi", "Width for high band", 50.0f),
        makeFrequency ("xover", "Crossover", "Crossover frequency between low and high bands", { 100.0f, 8000.0f, 800.0f, 0.3f }),
        makeSwitch ("side", "Side", "Process side channel only (M/S)"),
    };
}
} // namespace

StereoWidenerTransformer::StereoWidenerTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

StereoWidenerCore::Settings StereoWidenerTransformer::getSettings() const noexcept
{
    // The master width multiplies both bands: with all three at their default of 50% each band
    // gets 0.5 * 0.5 = 0.25, and a master of 0 silences the effect.
    const float width = parameters.getShare (Parameter::width);
    return { .lowWidth = width * parameters.getShare (Parameter::lowWidth),
             .highWidth = width * parameters.getShare (Parameter::highWidth),
             .crossover = parameters[Parameter::crossover],
             .widensSide = parameters.isOn (Parameter::side) };
}

void StereoWidenerTransformer::process (const ProcessContext&, EngineOutput& output)
{
    core.process (getSettings(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
