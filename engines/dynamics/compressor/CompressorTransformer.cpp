// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/compressor/CompressorTransformer.h"

#include "engines/dynamics/compressor/CompressorPanel.h"
#include "engines/dynamics/compressor/CompressorVisualiserPanel.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Ties the compressor's engine, panel and visualiser together through a static object, and
// declares the parameters that drive the core. On each process call the current parameter values
// become one Settings, which the core applies to the output buffers in place.
const RegisteredEngine<CompressorTransformer, CompressorPanel, CompressorVisualiserPanel> registration;

// The entries must stay in the order of the Parameter enum, which picks values by position. A
// field left out, such as the knee's minimum or the make-up's default, takes the descriptor's own
// default.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        { .id = "thresh",
          .name = "Thresh",
          .description = "Level above which compression begins (-60 to 0 dB)",
          .minValue = -60.0f,
          .maxValue = 0.0f,
          .defaultValue = -18.0f,
          .unit = "dB" },
        { .id = "ratio",
          .name = "Ratio",
          .description = "Compression ratio 1:1 to 40:1",
          .minValue = 1.0f,
          .maxValue = 40.0f,
          .defaultValue = 4.0f,
          .skew = 0.5f,
          .unit = ":1" },
        { .id = "knee",
          .name = "Knee",
          .description = "Soft-knee width (0 = hard knee, up to 24 dB)",
          .maxValue = 24.0f,
          .defaultValue = 6.0f,
          .unit = "dB" },
        { .id = "attack",
          .name = "Attack",
          .description = "Attack time 0.1 to 250 ms",
          .minValue = 0.1f,
          .maxValue = 250.0f,
          .defaultValue = 10.0f,
          .skew = 0.3f,
          .unit = "ms" },
        { .id = "release",
          .name = "Release",
          .description = "Release time 5 to 2500 ms",
          .minValue = 5.0f,
          .maxValue = 2500.0f,
          .defaultValue = 120.0f,
          .skew = 0.3f,
          .unit = "ms" },
        { .id = "makeup", .name = "Gain", .description = "Make-up gain 0 to +24 dB", .maxValue = 24.0f, .unit = "dB" },
    };
}
} // namespace

CompressorTransformer::CompressorTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

// The visualiser draws its curve from this too, so picture and sound share one conversion. Knobs
// hold milliseconds and the core wants seconds: an attack of 10 becomes 0.01.
CompressorCore::Settings CompressorTransformer::getSettings() const noexcept
{
    return { .threshold = parameters[Parameter::threshold],
             .ratio = parameters[Parameter::ratio],
             .knee = parameters[Parameter::knee],
             .attack = 0.001f * parameters[Parameter::attack],
             .release = 0.001f * parameters[Parameter::release],
             .makeUp = parameters[Parameter::makeUp] };
}

// Settings are read once per call and hold for the whole block; within it the core glides the
// make-up gain.
void CompressorTransformer::process (const ProcessContext&, EngineOutput& output)
{
    core.process (getSettings(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
