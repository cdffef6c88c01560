// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/equaliser/ParametricEQTransformer.h"

#include "engines/filters/equaliser/ParametricEQPanel.h"
#include "engines/filters/equaliser/ParametricEQVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Declares three parameters for each of three bands, gathers them into the equaliser's settings
// and filters each block in place with them. The static registration joins the engine with its
// panel and visualiser. getSettings() serves both the sound and the drawn curve, so the two follow
// the same values.
const RegisteredEngine<ParametricEQTransformer, ParametricEQPanel, ParametricEQVisualiser> registration;

// A Q between 0.1 and 10. Only the usual value differs from band to band.
ParameterDescriptor q (const char* id, const char* name, const char* description, float usual)
{
    return { .id = id,
             .name = name,
             .description = description,
             .minValue = 0.1f,
             .maxValue = 10.0f,
             .defaultValue = usual,
             .skew = 0.5f };
}

// A gain of up to 24 dB either way. It names no default and so takes the descriptor's own.
ParameterDescriptor gain (const char* id, const char* name, const char* description)
{
    return { .id = id,
             .name = name,
             .description = description,
             .minValue = -24.0f,
             .maxValue = 24.0f,
             .unit = "dB",
             .bipolar = true };
}

/** Band after band. */
std::vector<ParameterDescriptor> makeDescriptors()
{
    // Within a band the order has to be frequency, Q, gain, because getSettings() reads the values
    // by position and not by id.
    return {
        makeFrequency ("lo_freq", "Lo Freq", "Low shelf corner frequency", { 20.0f, 2000.0f, 200.0f, 0.3f }),
        q ("lo_q", "Lo Q", "Low shelf resonance", 0.707f),
        gain ("lo_gain", "Lo Gain", "Low shelf boost/cut in dB"),
        makeFrequency ("mid_freq", "Mid Freq", "Mid peaking centre frequency", { 100.0f, 10000.0f, 1000.0f, 0.3f }),
        q ("mid_q", "Mid Q", "Mid peaking resonance / bandwidth", 1.0f),
        gain ("mid_gain", "Mid Gain", "Mid peaking boost/cut in dB"),
        makeFrequency ("hi_freq", "Hi Freq", "High shelf corner frequency", { 1000.0f, 20000.0f, 5000.0f, 0.3f }),
        q ("hi_q", "Hi Q", "High shelf resonance", 0.707f),
        gain ("hi_gain", "Hi Gain", "High shelf boost/cut in dB"),
    };
}
} // namespace

ParametricEQTransformer::ParametricEQTransformer() : ScopedFilterTransformer (typeId, makeDescriptors()) {}

ThreeBandEqualiser::Settings ParametricEQTransformer::getSettings() const noexcept
{
    ThreeBandEqualiser::Settings settings;
    // Runs through all nine parameters without a break: the low band takes 0 to 2, the mid band 3
    // to 5 and the high band 6 to 8. A parameter put in between would shift all that follow.
    int index = 0;

    for (auto& band : settings)
    {
        band.frequency = parameters[index++];
        band.q = parameters[index++];
        band.gain = parameters[index++];
    }

    return settings;
}

void ParametricEQTransformer::filter (EngineOutput& output) noexcept
{
    // The settings are gathered anew for each block, with the gains still in decibels.
    core.process (getSettings(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
