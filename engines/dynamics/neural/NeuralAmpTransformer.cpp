// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/neural/NeuralAmpTransformer.h"

#include "engines/dynamics/neural/NeuralAmpPanel.h"
#include "engines/dynamics/neural/NeuralAmpVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// The neural amp as an engine. It turns its three parameters into gains and a tone share for each
// block, and leaves the sound to the core. The model isn't a parameter: it lives in the core's
// slot and is saved and restored as custom state.
const RegisteredEngine<NeuralAmpTransformer, NeuralAmpPanel, NeuralAmpVisualiser> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // The order matches the Parameter enum, which process() uses for its lookups.
    return {
        { .id = "inputgain",
          .name = "Input",
          .description = "Input gain (drive into model)",
          .minValue = -24.0f,
          .maxValue = 24.0f,
          .unit = "dB",
          .bipolar = true },
        { .id = "outputgain",
          .name = "Output",
          .description = "Output gain after model",
          .minValue = -24.0f,
          .maxValue = 24.0f,
          .unit = "dB",
          .bipolar = true },
        makePercentage ("tone", "Tone", "Post-model tone control", 50.0f),
    };
}
} // namespace

NeuralAmpTransformer::NeuralAmpTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

void NeuralAmpTransformer::process (const ProcessContext&, EngineOutput& output)
{
    // The core multiplies by plain factors: 0 dB becomes 1, 24 dB about 15.8 and -24 dB about
    // 0.063.
    const NeuralAmpCore::Settings settings { .inputGain = juce::Decibels::decibelsToGain (parameters[Parameter::inputGain]),
                                             .outputGain = juce::Decibels::decibelsToGain (parameters[Parameter::outputGain]),
                                             .tone = parameters.getShare (Parameter::tone) };
    core.process (settings, output.left, output.right, output.numSamples);
}

} // namespace halcyne
