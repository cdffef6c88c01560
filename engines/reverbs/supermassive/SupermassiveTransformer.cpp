// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/supermassive/SupermassiveTransformer.h"

#include "engines/reverbs/supermassive/SupermassivePanel.h"
#include "engines/reverbs/supermassive/SupermassiveVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/parameters/TempoSync.h"

namespace halcyne
{

namespace
{
// Registers the engine with its panel and visualiser, describes its parameters and hands them to
// the core as settings. For each block `process` reads the knobs through `getSettings` and may put
// a delay from the host's tempo in place of the knob's. That change stays local, so other callers
// of `getSettings` still see the knob.
const RegisteredEngine<SupermassiveTransformer, SupermassivePanel, SupermassiveVisualiser> registration;

// Bounds both the knob and the synced delay, so that neither asks the core for more than its
// longest line.
constexpr KnobRange delays { SupermassiveCore::shortestMilliseconds, SupermassiveCore::longestMilliseconds, 200.0f, 0.4f };

std::vector<ParameterDescriptor> makeDescriptors()
{
    // `Parameter` names these by position, so a new entry must go to the same place in both lists.
    return {
        makeChoice ("mode", "Mode", "Reverb topology", { "GEM", "HYD", "SAG", "AQU", "PLE" }),
        makeKnob ("delay", "Delay", "Base delay time", delays, "ms"),
        makePercentage ("warp", "Warp", "Delay time spread", 50.0f),
        makePercentage ("feedback", "Feedback", "Regeneration amount", 50.0f),
        makePercentage ("density", "Density", "Inter-delay mixing", 50.0f),
        makeFrequency ("low", "Low", "Low frequency damping", { 20.0f, 2000.0f, 200.0f, 0.3f }),
        makeFrequency ("high", "High", "High frequency damping", { 1000.0f, 20000.0f, 6000.0f, 0.3f }),
        makePercentage ("moddepth", "Mod", "Modulation depth", 30.0f),
        makePercentage ("modrate", "Mod Rt", "Modulation rate", 30.0f),
        makeKnob ("width", "Width", "Stereo width", { -100.0f, 100.0f, 50.0f }, "%"),
        makeSwitch ("sync", "Sync", "Tempo sync delay time"),
        makeTempoDivision(),
    };
}
} // namespace

SupermassiveTransformer::SupermassiveTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

SupermassiveCore::Settings SupermassiveTransformer::getSettings() const noexcept
{
    // The choice's index becomes the mode by a plain cast, so the names in the descriptor must
    // keep the order of `Mode`.
    return { .mode = (SupermassiveCore::Mode) (int) parameters[Parameter::mode],
             .delay = parameters[Parameter::delay],
             .warp = parameters.getShare (Parameter::warp),
             .feedback = parameters.getShare (Parameter::feedback),
             .density = parameters.getShare (Parameter::density),
             .low = parameters[Parameter::low],
             .high = parameters[Parameter::high],
             .modDepth = parameters.getShare (Parameter::modDepth),
             .modRate = parameters.getShare (Parameter::modRate),
             .width = parameters.getShare (Parameter::width) };
}

void SupermassiveTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    auto settings = getSettings();

    // Without a tempo from the host the knob's delay stays. Otherwise the division's length in
    // milliseconds is halved until it fits, which keeps it in step with the beat: 3000 ms becomes
    // 1500 ms. The lower bound comes last.
    if (parameters.isOn (Parameter::sync) && context.tempo > 0.0)
        settings.delay = std::max (
            (float) halvedToFit (1000.0 * syncedSeconds (parameters[Parameter::division], context.tempo), delays.highest),
            delays.lowest);

    core.process (settings, output.left, output.right, output.numSamples);
}

} // namespace halcyne
