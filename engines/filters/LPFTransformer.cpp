// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/LPFTransformer.h"

#include "engines/filters/LPFPanel.h"
#include "engines/filters/LPFVisualiserPanel.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/transformer/TransformerRegistry.h"

namespace halcyne
{

namespace
{
// Registers the low-pass and high-pass filter and runs it on the engine's output in place.
// process() records the signal, changes the filter's structure under a fade if the mode or slope
// has changed, filters, and records the result for the display. A structure is the mode and the
// number of sections; cutoff and resonance move without a fade.
const RegisteredTransformer<CatalogueTransformerFactory<LPFTransformer>> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // The order must match LPFTransformer::Parameter, through which the values are looked up, so a
    // new entry goes to the same place in both.
    return {
        makeFrequency ("cutoff", "Cutoff", "Filter cutoff frequency 20Hz - 20kHz", { 20.0f, 20000.0f, 20000.0f, 0.3f }),
        makePercentage ("resonance", "Resonance", "Resonance - 0 to self-oscillation (applied to final stage only)"),
        makeChoice ("mode", "Mode", "Filter mode: low-pass or high-pass", { "LP", "HP" }),
        makeChoice ("slope", "Slope", "Filter slope in dB/octave", { "12dB", "24dB", "36dB", "48dB" }, 1),
    };
}
} // namespace

LPFTransformer::LPFTransformer() : CatalogueTransformer (typeId, makeDescriptors()) {}

void LPFTransformer::prepare (double sampleRate, int)
{
    scope.sampleRate = sampleRate;
    filter.prepare (sampleRate);
    // Comes after the filter's own preparation, since the fade is given the prepared filter.
    fade.prepare (sampleRate, filter);
}

void LPFTransformer::reset()
{
    filter.reset();
    fade.reset();
}

FilterCascade::Structure LPFTransformer::getStructure() const noexcept
{
    // The slope is an index from 0 to 3, and each section adds 12 dB: "24dB" is index 1 and makes
    // two sections.
    return { .mode = parameters.isOn (Parameter::mode) ? FilterCascade::Mode::highPass : FilterCascade::Mode::lowPass,
             .numSections = juce::jlimit (1, FilterCascade::maxSections, parameters.getInt (Parameter::slope) + 1) };
}

void LPFTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    // Has to come first, because the filter overwrites these buffers.
    scope.pre.write (output.left, output.right, output.numSamples);

    // A change that arrives during a fade isn't lost: the comparison is made again with every
    // block, so it takes effect once the fade is over.
    if (const auto structure = getStructure(); structure != filter.getStructure() && ! fade.isActive())
    {
        // The fade must get the filter before setStructure() changes it.
        fade.start (filter);
        filter.setStructure (structure);
    }

    filter.moveTo (parameters[Parameter::cutoff], parameters.getShare (Parameter::resonance), output.numSamples);
    filter.process (output.left, output.right, output.numSamples);
    fade.process (context, output);

    // Written last, so the display gets the fade as well.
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
