// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/fdn/FDNReverbTransformer.h"

#include "engines/reverbs/fdn/FDNReverbPanel.h"
#include "engines/reverbs/fdn/FDNReverbVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Ties the reverb's transformer, panel and visualiser together in one static registration and
// connects the parameters with the core. makeDescriptors says what parameters there are,
// getSettings turns their current values into the core's plain Settings, and process passes those
// on with each block. The core does the rest and holds all the sound's state.
const RegisteredEngine<FDNReverbTransformer, FDNReverbPanel, FDNReverbVisualiser> registration;

// The order has to match the Parameter enum entry by entry, since getSettings finds its values
// through it. The panel uses the identifiers instead, so a renamed one has to be changed there
// too.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makePercentage ("smear", "Smear", "Diffusion smear amount", 50.0f),
        makePercentage ("weave",
                        "Weave",
                        "How entangled the eight feedback paths are. At 100 it is a full reverb; wind it down and the paths "
                        "separate into independent echoes, with SIZE becoming a repeat rate",
                        100.0f),
        makeKnob ("skew",
                  "Skew",
                  "Makes the room ring for longer on one side than the other. Turn it either way and one channel's tail "
                  "stretches out while the other shortens; at zero both sides decay together",
                  { -100.0f, 100.0f },
                  "%"),
        makePercentage ("panorama", "Panorama", "Draws the reverb from the sides to the middle", 50.0f),
        makePercentage ("size", "Size", "Room size  -  affects delay times only", 50.0f),
        makePercentage ("decay", "Decay", "Reverb tail length  -  short percussive to near-infinite", 50.0f),
        makePercentage ("shimmer",
                        "Shimmer",
                        "Two voices, an octave and an octave and a fifth above, fed from the reverb itself so the shimmer "
                        "climbs. Zero is off"),
        makeKnob ("low", "Low", "Low shelf EQ", { .lowest = -18.0f, .highest = 9.0f, .bipolar = true }, "dB"),
        makeKnob ("high", "High", "High shelf EQ", { .lowest = -18.0f, .highest = 12.0f, .bipolar = true }, "dB"),
        makeSwitch ("reverse", "Reverse", "Reverse reverb mode"),
        makePercentage ("wander", "Wander", "Slow random drift on the shimmer's pitch, in cents, so the octave is not surgically exact"),
    };
}
} // namespace

FDNReverbTransformer::FDNReverbTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

FDNReverbCore::Settings FDNReverbTransformer::getSettings() const noexcept
{
    // Percentages become shares, so 50 % arrives as 0.5 and a skew of -100 % as -1, while low and
    // high stay in decibels. The fields have to be named in the order in which Settings declares
    // them, as C++ demands of designated initialisers.
    return { .smear = parameters.getShare (Parameter::smear),
             .weave = parameters.getShare (Parameter::weave),
             .panorama = parameters.getShare (Parameter::panorama),
             .size = parameters.getShare (Parameter::size),
             .decay = parameters.getShare (Parameter::decay),
             .shimmer = parameters.getShare (Parameter::shimmer),
             .wander = parameters.getShare (Parameter::wander),
             .skew = parameters.getShare (Parameter::skew),
             .low = parameters[Parameter::low],
             .high = parameters[Parameter::high],
             .reverse = parameters.isOn (Parameter::reverse) };
}

void FDNReverbTransformer::process (const ProcessContext&, EngineOutput& output)
{
    // Reading the settings anew for each block is cheap, because the core compares them with those
    // it is tuned to and works out its tuning only after a change.
    core.process (getSettings(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
