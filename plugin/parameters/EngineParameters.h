// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterDescriptor.h"
#include "plugin/parameters/TempoDivisions.h"

namespace halcyne
{

// The kinds of parameters that most engines have, so that an engine's table says only what differs.

inline ParameterDescriptor
makePercentage (juce::String id, juce::String name, juce::String description, float defaultValue = 0.0f)
{
    // Designated initialisers must follow the order of the descriptor's members. Those left out,
    // such as minValue, keep the descriptor's own defaults.
    return { .id = std::move (id),
             .name = std::move (name),
             .description = std::move (description),
             .maxValue = 100.0f,
             .defaultValue = defaultValue,
             .unit = "%" };
}

// The numbers of a knob in its own unit, in the order lowest, highest, default, skew. Only the
// first two have to be given.
struct KnobRange
{
    float lowest, highest, defaultValue = 0.0f, skew = 1.0f;
    // -12 to 12 is bipolar, -12 to 24 is not unless the table says so. It must stay below the two
    // limits, since members are initialised in order.
    bool bipolar = juce::exactlyEqual (lowest, -highest); // by default, when it is centred on zero
};

/** A knob of any unit. */
inline ParameterDescriptor
makeKnob (juce::String id, juce::String name, juce::String description, const KnobRange& range, juce::String unit = {})
{
    return { .id = std::move (id),
             .name = std::move (name),
             .description = std::move (description),
             .minValue = range.lowest,
             .maxValue = range.highest,
             .defaultValue = range.defaultValue,
             .skew = range.skew,
             .unit = std::move (unit),
             .bipolar = range.bipolar };
}

inline ParameterDescriptor makeFrequency (juce::String id, juce::String name, juce::String description, const KnobRange& range)
{
    return makeKnob (std::move (id), std::move (name), std::move (description), range, "Hz");
}

inline ParameterDescriptor makeChoice (juce::String id,
                                       juce::String name,
                                       juce::String description,
                                       std::vector<juce::String> choices,
                                       int defaultChoice = 0)
{
    // The value is an index into the texts: three choices run from 0 to 2. Taken before the list
    // is moved away below.
    const auto last = (float) choices.size() - 1.0f;
    return { .id = std::move (id),
             .name = std::move (name),
             .description = std::move (description),
             .maxValue = last,
             .defaultValue = (float) defaultChoice,
             .isChoice = true,
             .choices = std::move (choices),
             .modulatable = false };
}

/** A choice among numbers, which may go without texts. */
inline ParameterDescriptor makeSteps (
    juce::String id, juce::String name, juce::String description, const KnobRange& range, std::vector<juce::String> texts = {})
{
    // The default is a value in the range, not an index, and loses any fraction. Without texts
    // makeChoice() arrives at a highest value of -1, so both limits have to be set afterwards.
    // Where there are texts, the first belongs to range.lowest.
    auto descriptor = makeChoice (std::move (id), std::move (name), std::move (description), std::move (texts), (int) range.defaultValue);
    descriptor.minValue = range.lowest;
    descriptor.maxValue = range.highest;
    return descriptor;
}

inline ParameterDescriptor makeSwitch (juce::String id, juce::String name, juce::String description)
{
    // Off is 0 and also the default; On is 1.
    return makeChoice (std::move (id), std::move (name), std::move (description), { "Off", "On" });
}

/** Whether an engine follows the host's tempo; makeTempoDivision() says in which steps. */
inline ParameterDescriptor makeTempoSync()
{
    return makeSwitch ("sync", "Sync", "Tempo sync on/off");
}

inline ParameterDescriptor makeTempoDivision()
{
    // Has no texts, so the limits come from the number of divisions: the value is an index from 0
    // to one less than that.
    return { .id = "beatdiv",
             .name = "Division",
             .description = "Beat division for tempo sync",
             .maxValue = (float) (numTempoDivisions - 1),
             .defaultValue = (float) defaultTempoDivision,
             .isChoice = true,
             .modulatable = false };
}

inline ParameterDescriptor withModulation (ParameterDescriptor descriptor, bool isModulatable = true)
{
    // Works on a copy and returns it, so it can be wrapped around any of the makers above.
    // Choices, steps and switches come with modulation off, and this turns it on.
    descriptor.modulatable = isModulatable;
    return descriptor;
}

inline ParameterDescriptor inWholeSteps (ParameterDescriptor descriptor)
{
    // PoolAttachment hands the interval to its slider, which then stops at whole steps counted
    // from the lowest value.
    descriptor.interval = 1.0f;
    return descriptor;
}

} // namespace halcyne
