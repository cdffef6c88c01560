// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/vcf/VCFTransformer.h"

#include "engines/filters/vcf/VCFPanel.h"
#include "engines/filters/vcf/VCFVisualiserPanel.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Nothing refers to this object by name. Its construction at start-up ties the engine to its panel
// and its visualiser.
const RegisteredEngine<VCFTransformer, VCFPanel, VCFVisualiserPanel> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // The order must match VCFTransformer::Parameter, which is used as an index. The choices must
    // also keep the order of the filter's own enums, since getStructure() casts their index
    // without a table between.
    return {
        makeFrequency ("frequency", "Frequency", "Filter cutoff frequency", { 20.0f, 20000.0f, 1000.0f, 0.3f }),
        makePercentage ("resonance", "Resonance", "Filter resonance - self-oscillation at 100%"),
        makeChoice ("mode", "Mode", "Filter type: LP, HP, BP, Notch, Comb", { "LP", "HP", "BP", "NOTCH", "COMB" }),
        makeChoice ("slope", "Slope", "Filter slope: 6dB, 12dB, 24dB (ladder)", { "6dB", "12dB", "24dB" }, 1),
    };
}
} // namespace

VCFTransformer::VCFTransformer() : ScopedFilterTransformer (typeId, makeDescriptors()) {}

VoltageControlledFilter::Structure VCFTransformer::getStructure() const noexcept
{
    using Filter = VoltageControlledFilter;
    return { .mode = (Filter::Mode) parameters.getInt (Parameter::mode),
             .slope = (Filter::Slope) parameters.getInt (Parameter::slope) };
}

void VCFTransformer::filter (EngineOutput& output) noexcept
{
    // The structure goes to the SwitchFade itself, frequency and resonance to the filter that it
    // holds. All are set before the samples, once for a block, and the output is filtered in
    // place.
    core.setStructure (getStructure());
    core->moveTo (parameters[Parameter::frequency], parameters.getShare (Parameter::resonance));
    core.process (output.left, output.right, output.numSamples);
}

} // namespace halcyne
