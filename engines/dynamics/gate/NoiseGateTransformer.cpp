// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/gate/NoiseGateTransformer.h"

#include "engines/dynamics/gate/NoiseGatePanel.h"
#include "engines/dynamics/gate/NoiseGateVisualiserPanel.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// A noise gate as an engine: it declares the gate's parameters and, for each block, converts their
// values into the core's settings and picks the signal that the detector follows. What the
// surroundings offer reaches it in two ways. The notification about layers fills atomics that
// answer which sources can be chosen, whereas processing goes by the pointers in the block's own
// context. A choice that has become unavailable therefore stays set, and the gate falls back to
// its input.
const RegisteredEngine<NoiseGateTransformer, NoiseGatePanel, NoiseGateVisualiserPanel> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // Values are looked up by the Parameter enum, so a row that is added or moved here needs the
    // same change there. The choices line up with the source values too: Input is 0, Layer 1 to
    // Layer 8 are 1 to 8, and Sidechain is 9.
    return {
        { .id = "threshold",
          .name = "Threshold",
          .description = "Gate threshold  -  signal below this level is attenuated",
          .minValue = -80.0f,
          .maxValue = 0.0f,
          .defaultValue = -40.0f,
          .unit = "dB",
          .bipolar = true },
        { .id = "attack",
          .name = "Attack",
          .description = "Gate opening speed  -  how fast the gate opens when signal exceeds threshold",
          .minValue = 0.1f,
          .maxValue = 50.0f,
          .defaultValue = 1.0f,
          .skew = 0.5f,
          .unit = "ms" },
        { .id = "hold",
          .name = "Hold",
          .description = "Hold time  -  keeps gate open after signal drops below threshold",
          .maxValue = 500.0f,
          .defaultValue = 50.0f,
          .unit = "ms" },
        { .id = "release",
          .name = "Release",
          .description = "Gate closing speed  -  how fast the gate closes after hold expires",
          .minValue = 5.0f,
          .maxValue = 2000.0f,
          .defaultValue = 100.0f,
          .skew = 0.4f,
          .unit = "ms" },
        makePercentage ("range", "Range", "Attenuation depth  -  0% no effect, 100% full silence when closed", 100.0f),
        makeChoice ("detectorSource",
                    "Source",
                    "Audio source that drives the gate detector  -  primary input, another layer's output, or the DAW sidechain",
                    { "Input", "Layer 1", "Layer 2", "Layer 3", "Layer 4", "Layer 5", "Layer 6", "Layer 7", "Layer 8", "Sidechain" }),
    };
}
} // namespace

NoiseGateTransformer::NoiseGateTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

void NoiseGateTransformer::layerContextChanged (int layerIndex, int numLayers, bool sidechainActive)
{
    // Only canListenTo reads these three; findDetector relies on the process context instead.
    ownLayer = layerIndex;
    layerCount = numLayers;
    hasSidechain = sidechainActive;
}

bool NoiseGateTransformer::canListenTo (int source) const noexcept
{
    if (source == sidechainSource)
        return hasSidechain;

    // Sources count layers from 1, ownLayer from 0. With three layers and ownLayer 1, sources 0, 1
    // and 3 pass, 2 is the gate itself and 4 is beyond the count.
    return source == inputSource || (source <= layerCount && source - 1 != ownLayer);
}

/** A source that brings no sound leaves the gate to its own input. So does its own layer, whose output would keep it shut. */
NoiseGateCore::Detector NoiseGateTransformer::findDetector (const ProcessContext& context) const noexcept
{
    const int source = parameters.getInt (Parameter::detectorSource);
    NoiseGateCore::Detector found {};

    // The input has to be ruled out before the subtraction, since source 0 would give the index
    // -1.
    if (source == sidechainSource)
        found = { context.sidechainLeft, context.sidechainRight };
    else if (source != inputSource && source - 1 != context.layerIndex)
        found = { context.layerLeft[(size_t) source - 1], context.layerRight[(size_t) source - 1] };

    // Nothing has been filled in for the input or for the gate's own layer, and a source without
    // sound has a null left channel, so one test covers them all.
    if (found.left == nullptr)
        found = { context.inputLeft, context.inputRight };

    // A source with only a left channel drives both sides of the detector.
    return { found.left, found.right != nullptr ? found.right : found.left };
}

void NoiseGateTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    // The core takes times in seconds, so 50 ms becomes 0.05, while the threshold stays in
    // decibels. The range is turned round: 100 % closes to a gain of 0, 25 % to 0.75.
    const NoiseGateCore::Settings settings { .threshold = parameters[Parameter::threshold],
                                             .attack = parameters[Parameter::attack] / 1000.0,
                                             .hold = parameters[Parameter::hold] / 1000.0,
                                             .release = parameters[Parameter::release] / 1000.0,
                                             .closedGain = 1.0f - parameters.getShare (Parameter::range) };
    core.process (settings, findDetector (context), output.left, output.right, output.numSamples);
}

} // namespace halcyne
