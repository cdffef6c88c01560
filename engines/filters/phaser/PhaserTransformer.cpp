// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/phaser/PhaserTransformer.h"

#include "engines/filters/phaser/PhaserPanel.h"
#include "engines/filters/phaser/PhaserVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/parameters/TempoSync.h"

namespace halcyne
{

namespace
{
// Ties the phaser's engine, panel and visualiser together, describes its parameters and carries
// their values to the core. For each block, process() sets the number of sections, then the
// remaining settings, then lets the core work on the output buffers in place. A start of the
// transport can restart the LFO.
const RegisteredEngine<PhaserTransformer, PhaserPanel, PhaserVisualiser> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // The Parameter enum follows this order, so an entry added, removed or moved here needs the
    // same change there.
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

PhaserTransformer::PhaserTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

juce::String PhaserTransformer::getDescription() const
{
    return "Research-grade stereo phaser with dual-bank LFO and LDR thermal lag";
}

PhaserCore::Settings PhaserTransformer::getSettings (double hostTempo) const noexcept
{
    // The core expects shares where the parameters hold percentages, so feedback of -100 to 100
    // has to arrive as -1 to 1.
    return { .rate = syncedRate<Parameter> (parameters, hostTempo),
             .depth = parameters.getShare (Parameter::depth),
             .feedback = parameters.getShare (Parameter::feedback),
             .spread = parameters.getShare (Parameter::spread),
             .stereo = parameters.getShare (Parameter::stereo) };
}

void PhaserTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    // The choice is an index: 0, 1 and 2 give 2, 4 and 6 sections, which is 4, 8 and 12 stages at
    // two per section. This comes before setSettings(), which spaces the notches by the number of
    // sections.
    core.setStructure ({ .numSections = 2 * (1 + parameters.getInt (Parameter::stages)) });
    core->setSettings (getSettings (context.tempo));
    core.process (output.left, output.right, output.numSamples);
}

void PhaserTransformer::transportStarted()
{
    // An LFO that isn't synced runs on through a start of the transport.
    if (parameters.isOn (Parameter::sync))
        core->restartLfo();
}

} // namespace halcyne
