// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/LPFTransformer.h"

#include "engines/filters/LPFPanel.h"
#include "engines/filters/LPFVisualiserPanel.h"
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
          .choices = { "LP", "HP" },
          .modulatable = false },
        { .id = "slope",
          .name = "Slope",
          .description = "Filter slope in dB/octave",
          .maxValue = 3.0f,
          .defaultValue = 1.0f,
          .isChoice = true,
          .choices = { "12dB", "24dB", "36dB", "48dB" },
          .modulatable = false },
    };
}
} // namespace

LPFTransformer::LPFTransformer() : CatalogueTransformer (typeId, makeDescriptors()) {}

void LPFTransformer::prepare (double sampleRate, int)
{
    scope.sampleRate = sampleRate;
    filter.prepare (sampleRate);
    fade.prepare (sampleRate);
}

void LPFTransformer::reset()
{
    filter.reset();
    fade.reset();
}

FilterCascade::Structure LPFTransformer::getStructure() const noexcept
{
    return { .mode = parameters.isOn (Parameter::mode) ? FilterCascade::Mode::highPass : FilterCascade::Mode::lowPass,
             .numSections = juce::jlimit (1, FilterCascade::maxSections, parameters.getInt (Parameter::slope) + 1) };
}

void LPFTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    scope.pre.write (output.left, output.right, output.numSamples);

    if (const auto structure = getStructure(); structure != filter.getStructure() && ! fade.isActive())
    {
        fade.start (filter);
        filter.setStructure (structure);
    }

    filter.moveTo (parameters[Parameter::cutoff], parameters[Parameter::resonance] * 0.01f, output.numSamples);
    filter.process (output.left, output.right, output.numSamples);
    fade.process (context, output);

    scope.post.write (output.left, output.right, output.numSamples);
}

//==============================================================================
std::unique_ptr<TransformerPanel> LPFTransformer::createPanel (DesignSystem& theme,
                                                               juce::AudioProcessorValueTreeState& tree,
                                                               const ParameterBindings& bindings)
{
    return std::make_unique<LPFPanel> (EnginePanel::Context { theme, tree, bindings, *this });
}

std::unique_ptr<TransformerVisualiserPanel> LPFTransformer::createVisualiser (DesignSystem& theme)
{
    return std::make_unique<LPFVisualiserPanel> (theme, *this);
}

} // namespace halcyne
