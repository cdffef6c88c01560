// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/VCFTransformer.h"

#include "engines/filters/VCFPanel.h"
#include "engines/filters/VCFVisualiserPanel.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/transformer/TransformerRegistry.h"

namespace halcyne
{

namespace
{
// Registers the filter engine and runs it block by block. The signal goes into the scope, through
// the filter in place, through the fade and into the scope again. Mode and slope form a structure
// that is exchanged under a fade, while frequency and resonance are passed to the filter in every
// block. The parameter descriptors, the enum in the header and the filter's own enums have to
// agree in order.
const RegisteredTransformer<CatalogueTransformerFactory<VCFTransformer>> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // Same order as the Parameter enum. The mode and slope names must also follow the filter's
    // enums, because the chosen index is cast straight to them.
    return {
        makeFrequency ("frequency", "Frequency", "Filter cutoff frequency", { 20.0f, 20000.0f, 1000.0f, 0.3f }),
        makePercentage ("resonance", "Resonance", "Filter resonance - self-oscillation at 100%"),
        makeChoice ("mode", "Mode", "Filter type: LP, HP, BP, Notch, Comb", { "LP", "HP", "BP", "NOTCH", "COMB" }),
        makeChoice ("slope", "Slope", "Filter slope: 6dB, 12dB, 24dB (ladder)", { "6dB", "12dB", "24dB" }, 1),
    };
}
} // namespace

VCFTransformer::VCFTransformer() : CatalogueTransformer (typeId, makeDescriptors()) {}

void VCFTransformer::prepare (double sampleRate, int)
{
    // The scope needs the rate too, so that what is drawn from it matches the audio.
    scope.sampleRate = sampleRate;
    filter.prepare (sampleRate);
    fade.prepare (sampleRate, filter);
}

void VCFTransformer::reset()
{
    filter.reset();
    fade.reset();
}

VoltageControlledFilter::Structure VCFTransformer::getStructure() const noexcept
{
    using Filter = VoltageControlledFilter;
    // Limited before the cast, so an index outside the list can't become an enumerator that
    // doesn't exist. A mode index of 7 would count as comb, the last one.
    return { .mode = (Filter::Mode) juce::jlimit (0, (int) Filter::Mode::comb, parameters.getInt (Parameter::mode)),
             .slope =
                 (Filter::Slope) juce::jlimit (0, (int) Filter::Slope::decibels24, parameters.getInt (Parameter::slope)) };
}

void VCFTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    // Has to precede the filter, which overwrites these same buffers.
    scope.pre.write (output.left, output.right, output.numSamples);

    // While a fade runs the filter keeps its old structure, so a newer choice still differs and is
    // taken up by the first block after the fade.
    if (const auto structure = getStructure(); structure != filter.getStructure() && ! fade.isActive())
    {
        // The fade gets the filter before the change. With these two lines swapped it would start
        // from the new structure.
        fade.start (filter);
        filter.setStructure (structure);
    }

    filter.moveTo (parameters[Parameter::frequency], parameters.getShare (Parameter::resonance));
    filter.process (output.left, output.right, output.numSamples);
    fade.process (context, output);

    // Taken after the fade, so the scope holds what leaves the engine, transitions included.
    scope.post.write (output.left, output.right, output.numSamples);
}

//==============================================================================
std::unique_ptr<TransformerPanel> VCFTransformer::createPanel (DesignSystem& theme,
                                                               juce::AudioProcessorValueTreeState& tree,
                                                               const ParameterBindings& bindings)
{
    return std::make_unique<VCFPanel> (EnginePanel::Context { theme, tree, bindings, *this });
}

std::unique_ptr<TransformerVisualiserPanel> VCFTransformer::createVisualiser (DesignSystem& theme)
{
    return std::make_unique<VCFVisualiserPanel> (theme, *this);
}

} // namespace halcyne
