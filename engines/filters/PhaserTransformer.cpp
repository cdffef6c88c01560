// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/PhaserTransformer.h"

#include "engines/filters/PhaserPanel.h"
#include "engines/filters/PhaserVisualiser.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/parameters/TempoSync.h"
#include "plugin/transformer/TransformerRegistry.h"

namespace halcyne
{

namespace
{
// Registers the phaser and runs it: each block reads the parameters, updates the core, processes
// the output in place and lets a fade cover changes of the stage count. The fade is given the core
// before its structure changes, so the order of calls in process matters. The core and the fade
// are prepared and reset together. Panel and visualiser are created on request with a reference to
// this engine.
const RegisteredTransformer<CatalogueTransformerFactory<PhaserTransformer>> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // The order must match the Parameter enum in the header, because values are looked up by those
    // enumerators. A descriptor added or moved here needs the same change there.
    return {
        makeFrequency ("rate", "Rate", "LFO rate in Hz", { 0.01f, 20.0f, 0.5f, 0.4f }),
        makePercentage ("depth", "Depth", "Sweep depth", 50.0f),
        { .id = "feedback",
          .name = "Feedback",
          .description = "Allpass feedback (-100 to +100%)",
          .minValue = -100.0f,
          .maxValue = 100.0f,
          .defaultValue = 30.0f,
          .unit = "%",
          .bipolar = true },
        makePercentage ("spread", "Spread", "Notch spacing (clustered to wide)", 50.0f),
        makePercentage ("stereo", "Stereo", "Stereo width decorrelation", 50.0f),
        makeChoice ("stages", "Stages", "Allpass stages: 4, 8, or 12", { "4", "8", "12" }, 1),
        makeTempoSync(),
        makeTempoDivision(),
    };
}
} // namespace

PhaserTransformer::PhaserTransformer() : CatalogueTransformer (typeId, makeDescriptors()) {}

juce::String PhaserTransformer::getDescription() const
{
    return "Research-grade stereo phaser with dual-bank LFO and LDR thermal lag";
}

void PhaserTransformer::prepare (double sampleRate, int)
{
    core.prepare (sampleRate);
    // Comes after the core's own preparation, since the fade is handed the core as it then stands.
    fade.prepare (sampleRate, core);
}

void PhaserTransformer::reset()
{
    core.reset();
    fade.reset();
}

PhaserCore::Settings PhaserTransformer::getSettings (double hostTempo) const noexcept
{
    // The rate takes the host's tempo into account through the sync and division parameters, which
    // is why they have no field of their own here.
    return { .rate = syncedRate<Parameter> (parameters, hostTempo),
             .depth = parameters.getShare (Parameter::depth),
             .feedback = parameters.getShare (Parameter::feedback),
             .spread = parameters.getShare (Parameter::spread),
             .stereo = parameters.getShare (Parameter::stereo) };
}

void PhaserTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    // Choices 0, 1 and 2, shown as 4, 8 and 12 stages, give 2, 4 and 6 sections. The limit keeps
    // an index outside the list from asking for another number.
    const int numSections = 2 * (1 + juce::jlimit (0, 2, parameters.getInt (Parameter::stages)));

    // A change during a running fade is not lost: the core keeps its old count, so the comparison
    // holds again in later blocks until the fade is over.
    if (numSections != core.getNumSections() && ! fade.isActive())
    {
        // Must come before the new count is set, or the fade would start from the changed core.
        fade.start (core);
        core.setNumSections (numSections);
    }

    core.setSettings (getSettings (context.tempo));
    core.process (output.left, output.right, output.numSamples);
    // Runs last, as it works on the output that the core has just written.
    fade.process (context, output);
}

//==============================================================================
std::unique_ptr<TransformerPanel> PhaserTransformer::createPanel (DesignSystem& theme,
                                                                  juce::AudioProcessorValueTreeState& tree,
                                                                  const ParameterBindings& bindings)
{
    return std::make_unique<PhaserPanel> (EnginePanel::Context { theme, tree, bindings, *this });
}

std::unique_ptr<TransformerVisualiserPanel> PhaserTransformer::createVisualiser (DesignSystem& theme)
{
    return std::make_unique<PhaserVisualiser> (theme, *this);
}

} // namespace halcyne
