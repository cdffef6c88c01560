// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/nimbral/NimbralDelayTransformer.h"

#include "engines/delays/nimbral/NimbralDelayPanel.h"
#include "engines/delays/nimbral/NimbralDelayVisualiserPanel.h"
#include "engines/delays/shared/DelayParameters.h"
#include "engines/delays/shared/EchoTempo.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

using namespace delays;

namespace
{
// Works out what the three-headed delay core needs for each block from the parameters and the
// host's tempo. The descriptors define the controls, and the Parameter enum reads their values
// back by position. In process, the tempo is stored first, then getSettings turns note lengths
// into seconds, and the core fills the output in place. The visualiser calls getSettings too,
// which is why the tempo is a shared member and not an argument.
const RegisteredEngine<NimbralDelayTransformer, NimbralDelayPanel, NimbralDelayVisualiserPanel> registration;

// The order here must match the Parameter enum, entry for entry, because the enum is how
// getSettings finds a value. An entry moved or inserted in one list alone would make the later
// parameters read their neighbours' values.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        makeKnob ("centervol", "Center Vol", "Centre tap level - mono-positioned", { 0.0f, 100.0f, 70.0f, 0.5f }, "%"),
        makeKnob ("sidevol", "Side Vol", "Left + Right tap level - drives stereo width", { 0.0f, 100.0f, 60.0f, 0.5f }, "%"),
        makeKnob ("hp", "INNER HP", "High-pass cutoff in feedback path", { 20.0f, 2000.0f, 80.0f, 1.0f, true }, "Hz"),
        makeKnob ("left", "L Time", "Left tap delay in 32nd notes (snaps to integer)", { 1.0f, 128.0f, 6.0f }, "/32"),
        makeKnob (
            "center", "C Time", "Centre tap delay in 32nd notes - also defines feedback period", { 1.0f, 128.0f, 8.0f }, "/32"),
        makeKnob ("right", "R Time", "Right tap delay in 32nd notes (snaps to integer)", { 1.0f, 128.0f, 12.0f }, "/32"),
        makeKnob (
            "wow", "Wow", "Tape wobble - 0% off; above zero, knob controls modulation rate", { 0.0f, 100.0f, 0.0f, 0.5f }, "%"),
        makeKnob ("feedback",
                  "Feedback",
                  "Regeneration. 100% with HP at min and LP at max produces an infinite repeat",
                  { 0.0f, 100.0f, 35.0f, 0.5f },
                  "%"),
        makeKnob ("lp", "INNER LP", "Low-pass cutoff in feedback path", { 200.0f, 18000.0f, 18000.0f, 1.0f, true }, "Hz"),
        makeKnob ("lshift",
                  "L Shift",
                  "Pitch shift on the LEFT echo (semitones)",
                  { .lowest = -12.0f, .highest = 12.0f, .bipolar = false },
                  " st"),
        makeKnob ("cshift",
                  "C Shift",
                  "Pitch shift on the CENTRE echo (semitones)",
                  { .lowest = -12.0f, .highest = 12.0f, .bipolar = false },
                  " st"),
        makeKnob ("rshift",
                  "R Shift",
                  "Pitch shift on the RIGHT echo (semitones)",
                  { .lowest = -12.0f, .highest = 12.0f, .bipolar = false },
                  " st"),
        makeSwitch ("inloop", "In Loop", "Place pitch shifters inside the feedback loop - shifts cascade per repeat"),
    };
}
} // namespace

// The type id is a static constant, so it can be handed to the base class before this object's own
// members exist.
NimbralDelayTransformer::NimbralDelayTransformer() : CoreTransformer (typeId, makeDescriptors()) {}

juce::String NimbralDelayTransformer::getDescription() const
{
    // The base class's text comes first and this ending continues its sentence, hence the leading
    // space.
    return CoreTransformer::getDescription() + " and a pitch shifter on every tap";
}

// Levels, feedback and wow go through getShare, while the cutoffs stay in hertz and the shifts in
// semitones. The two arrays list the heads as left, centre, right, and the visualiser indexes
// semitones with an event's head, so that order must hold.
NimbralDelayCore::Settings NimbralDelayTransformer::getSettings() const noexcept
{
    // A beat lasts 60 / tempo seconds and holds eight 32nd notes. At 120 beats per minute one step
    // is 60 / 120 / 8 = 0.0625 s, so a centre time of 8 gives 0.5 s.
    const double thirtySecond = 60.0 / tempo / 8.0;
    // Rounding keeps each head on a whole step even when the parameter lies between two: 6.4
    // counts as 6.
    const auto secondsOf = [&] (Parameter time) { return thirtySecond * std::round (parameters[time]); };

    return { .seconds = { secondsOf (Parameter::leftTime), secondsOf (Parameter::centreTime), secondsOf (Parameter::rightTime) },
             .semitones = { parameters[Parameter::leftShift], parameters[Parameter::centreShift], parameters[Parameter::rightShift] },
             .centreLevel = parameters.getShare (Parameter::centreLevel),
             .sideLevel = parameters.getShare (Parameter::sideLevel),
             .feedback = parameters.getShare (Parameter::feedback),
             .wow = parameters.getShare (Parameter::wow),
             .highPass = parameters[Parameter::highPass],
             .lowPass = parameters[Parameter::lowPass],
             .shiftsInLoop = parameters.isOn (Parameter::inLoop) };
}

void NimbralDelayTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    // This must come before getSettings, which reads the stored tempo; the other way round, the
    // block would use the previous block's times. A host tempo of 20 or less is replaced by 120,
    // which also keeps the division by tempo away from zero.
    tempo = echoTempo (context.tempo);
    core.process (getSettings(), output.left, output.right, output.numSamples);
}

} // namespace halcyne
