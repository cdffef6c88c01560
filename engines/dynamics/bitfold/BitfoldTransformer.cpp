// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/bitfold/BitfoldTransformer.h"

#include "engines/dynamics/bitfold/BitfoldPanel.h"
#include "engines/dynamics/bitfold/BitfoldVisualiserPanel.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Ties the engine to its panel and its visualiser, declares its five parameters, and turns their
// values into the settings of the core. These are read afresh for each block, and the core then
// works on the output buffers in place.
const RegisteredEngine<BitfoldTransformer, BitfoldPanel, BitfoldVisualiserPanel> registration;

std::vector<ParameterDescriptor> makeDescriptors()
{
    // The order has to match the Parameter enum, which indexes this list. The three choices have
    // to stand in the order of BitfoldShaper::Mode.
    return {
        makeChoice ("mode", "Mode", "FOLD: wavefold | CRUSH: bit reduction | REDUCE: sample-rate reduction", { "FOLD", "CRUSH", "REDUCE" }),
        makePercentage ("amount", "Drive", "Mode-dependent primary amount  -  drive, bit-depth or rate"),
        makePercentage ("shape", "Stages", "Mode-dependent secondary  -  stages, dither or smooth"),
        makePercentage ("extra", "Symmetry", "Mode-dependent tertiary  -  symmetry, noise-shape or jitter"),
        makePercentage ("tone", "Tone", "Output low-pass filter, 200 Hz to 20 kHz", 100.0f),
    };
}
} // namespace

BitfoldTransformer::BitfoldTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

BitfoldShaper::Settings BitfoldTransformer::getSettings() const noexcept
{
    // The index of the choice is cast straight to the mode, without a table between them.
    return { .mode = (BitfoldShaper::Mode) parameters.getInt (Parameter::mode),
             .amount = parameters.getShare (Parameter::amount),
             .shape = parameters.getShare (Parameter::shape),
             .extra = parameters.getShare (Parameter::extra),
             .tone = parameters.getShare (Parameter::tone) };
}

void BitfoldTransformer::process (const ProcessContext&, EngineOutput& output)
{
    core.process (getSettings(), isWatched(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
