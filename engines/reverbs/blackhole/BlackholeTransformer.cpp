// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/blackhole/BlackholeTransformer.h"

#include "engines/reverbs/blackhole/BlackholePanel.h"
#include "engines/reverbs/blackhole/BlackholeVisualiser.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Constructed at start-up, which joins the transformer, the panel and the visualiser under one
// engine without a call from elsewhere.
const RegisteredEngine<BlackholeTransformer, BlackholePanel, BlackholeVisualiser> registration;

// Shared by the descriptor and getSettings(), so that a change of the range here also changes how
// the size is scaled to 0..1.
constexpr KnobRange sizes { .lowest = -10.0f, .highest = 120.0f, .defaultValue = 50.0f, .bipolar = true };

std::vector<ParameterDescriptor> makeDescriptors()
{
    constexpr KnobRange gravities { -100.0f, 100.0f, 50.0f };
    // Made ahead of the list because its modulatable flag is set after makeSwitch() has returned.
    auto freeze = makeSwitch ("freeze", "Freeze", "Infinite hold - mutes input, stops modulation");
    freeze.modulatable = true;

    // The order must match BlackholeTransformer::Parameter, which serves as the index in
    // getSettings(). An entry added or moved here has to be added or moved there as well.
    return {
        makeKnob ("gravity", "Gravity", "Allpass coefficient - the pull of the field", gravities, ""),
        makeKnob ("size", "Size", "Delay line lengths - the scale of the space", sizes, ""),
        makeKnob ("predelay", "Pre-Dly", "Pre-delay before the reverb", { 0.0f, 2000.0f }, "ms"),
        makeKnob ("feedback", "Feedback", "Global feedback around the whole structure", { 0.0f, 110.0f, 50.0f }, "%"),
        makeFrequency ("low", "Lo Cut", "High-pass corner in the feedback path - 20 Hz is off", { 20.0f, 1000.0f, 20.0f, 0.3f }),
        makeFrequency ("high", "Hi Cut", "Low-pass corner in the feedback path - 20 kHz is off", { 500.0f, 20000.0f, 20000.0f, 0.3f }),
        makePercentage ("reso", "Reso", "Resonance at both cut corners"),
        makePercentage ("moddepth", "Mod", "Modulation depth inside the allpasses", 30.0f),
        makePercentage ("modrate", "Mod Rt", "Modulation speed", 30.0f),
        freeze,
        makeSwitch ("reverse", "Reverse", "Reverse mode"),
    };
}
} // namespace

BlackholeTransformer::BlackholeTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

BlackholeCore::Settings BlackholeTransformer::getSettings() const noexcept
{
    // Turns knob values into the units of the core. Gravity and feedback become shares, so 110 %
    // feedback is 1.1. The size is scaled over its whole range instead: -10 gives 0, 120 gives 1,
    // and the default of 50 gives 60 / 130, about 0.46. The pre-delay stays in milliseconds and
    // the cuts stay in hertz.
    return { .gravity = parameters.getShare (Parameter::gravity),
             .size = (parameters[Parameter::size] - sizes.lowest) / (sizes.highest - sizes.lowest),
             .preDelay = parameters[Parameter::preDelay],
             .feedback = parameters.getShare (Parameter::feedback),
             .modDepth = parameters.getShare (Parameter::modDepth),
             .modRate = parameters.getShare (Parameter::modRate),
             .cuts = { parameters[Parameter::lowCut], parameters[Parameter::highCut], parameters.getShare (Parameter::resonance) },
             .freeze = parameters.isOn (Parameter::freeze),
             .reverse = parameters.isOn (Parameter::reverse) };
}

void BlackholeTransformer::process (const ProcessContext&, EngineOutput& output)
{
    // The settings are gathered once and hold for the whole block. The core replaces the signal in
    // the output with its reverb, so the context is not needed.
    core.process (getSettings(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
