// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/LPFTransformer.h"

#include "plugin/panels/TransformerPanel.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "plugin/transformer/TransformerRegistry.h"

namespace halcyne
{

namespace
{
const RegisteredTransformer<CatalogueTransformerFactory<LPFTransformer>> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        { .id = "cutoff",
          .name = "Cutoff",
          .description = "Filter cutoff frequency 20Hz - 20kHz",
          .minValue = 20.0f,
          .maxValue = 20000.0f,
          .defaultValue = 20000.0f,
          .skew = 0.3f,
          .unit = "Hz" },
        { .id = "resonance",
          .name = "Resonance",
          .description = "Resonance - 0 to self-oscillation (applied to final stage only)",
          .maxValue = 100.0f,
          .unit = "%" },
        { .id = "mode",
          .name = "Mode",
          .description = "Filter mode: low-pass or high-pass",
          .isChoice = true,
          .choices = { "LP", "HP" } },
        { .id = "slope",
          .name = "Slope",
          .description = "Filter slope in dB/octave",
          .maxValue = 3.0f,
          .defaultValue = 1.0f,
          .isChoice = true,
          .choices = { "12dB", "24dB", "36dB", "48dB" } },
    };
}
} // namespace

LPFTransformer::LPFTransformer() : CatalogueTransformer (typeId, makeDescriptors()) {}

void LPFTransformer::prepare (double sampleRate, int)
{
    scope.sampleRate = sampleRate;
    filter.prepare (sampleRate);
}

void LPFTransformer::reset()
{
    filter.reset();
}

FilterCascade::Settings LPFTransformer::getSettings() const noexcept
{
    return { .cutoff = parameters[Parameter::cutoff],
             .resonance = parameters[Parameter::resonance] * 0.01f,
             .mode = parameters.isOn (Parameter::mode) ? FilterCascade::Mode::highPass : FilterCascade::Mode::lowPass,
             .numSections = parameters.getInt (Parameter::slope) + 1 };
}

void LPFTransformer::process (const ProcessContext&, EngineOutput& output)
{
    scope.pre.write (output.left, output.right, output.numSamples);
    filter.setSettings (getSettings());
    filter.process (output.left, output.right, output.numSamples);
    scope.post.write (output.left, output.right, output.numSamples);
}

//==============================================================================
std::unique_ptr<TransformerPanel>
    LPFTransformer::createPanel (DesignSystem&, juce::AudioProcessorValueTreeState&, const ParameterBindings&)
{
    return std::make_unique<TransformerPanel>();
}

std::unique_ptr<TransformerVisualiserPanel> LPFTransformer::createVisualiser (DesignSystem&)
{
    return std::make_unique<TransformerVisualiserPanel>();
}

} // namespace halcyne
