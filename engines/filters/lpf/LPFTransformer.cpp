// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/lpf/LPFTransformer.h"

#include "engines/filters/lpf/LPFPanel.h"
#include "engines/filters/lpf/LPFVisualiserPanel.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Makes the LP/HP filter known with its panel and visualiser, and sets up a cascade from its
// parameters for each block. getStructure() is public because the visualiser draws its curve from
// the same structure that filter() uses.
const RegisteredEngine<LPFTransformer, LPFPanel, LPFVisualiserPanel> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // In the order of LPFTransformer::Parameter. The last argument of the slope preselects the
    // second choice, 24dB.
    return {
        makeFrequency ("cutoff", "Cutoff", "Filter cutoff frequency 20Hz - 20kHz", { 20.0f, 20000.0f, 20000.0f, 0.3f }),
        makePercentage ("resonance", "Resonance", "Resonance - 0 to self-oscillation (applied to final stage only)"),
        makeChoice ("mode", "Mode", "Filter mode: low-pass or high-pass", { "LP", "HP" }),
        makeChoice ("slope", "Slope", "Filter slope in dB/octave", { "12dB", "24dB", "36dB", "48dB" }, 1),
    };
}
} // namespace

LPFTransformer::LPFTransformer() : ScopedFilterTransformer (typeId, makeDescriptors()) {}

FilterCascade::Structure LPFTransformer::getStructure() const noexcept
{
    // Each section adds 12 dB per octave: the choices 0 to 3 give 1 to 4 sections.
    return { .mode = parameters.isOn (Parameter::mode) ? FilterCascade::Mode::highPass : FilterCascade::Mode::lowPass,
             .numSections = 1 + parameters.getInt (Parameter::slope) };
}

void LPFTransformer::filter (EngineOutput& output) noexcept
{
    // Structure, cutoff and resonance are all set before the block is processed, so that it is
    // filtered with the current ones.
    core.setStructure (getStructure());
    core->moveTo (parameters[Parameter::cutoff], parameters.getShare (Parameter::resonance));
    core.process (output.left, output.right, output.numSamples);
}

} // namespace halcyne
