// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

// Builds the descriptors of parameters from a few values. Two functions make a descriptor from
// scratch, and the others take a finished one by value, change one property and return it, so that
// their calls can be nested around a maker in either order.
struct KnobRange
{
    float lowest, highest, defaultValue, skew = 1.0f;
};

/** A knob of any unit. One whose range is centred on zero is bipolar. */
inline ParameterDescriptor makeKnob (juce::String id, juce::String name, juce::String description, const KnobRange& range, juce::String unit = {})
{
    // The ends have to match exactly: -24 to 24 is bipolar, -24 to 12 is not, wherever the default
    // lies.
    return { .id = std::move (id),
             .name = std::move (name),
             .description = std::move (description),
             .minValue = range.lowest,
             .maxValue = range.highest,
             .defaultValue = range.defaultValue,
             .skew = range.skew,
             .unit = std::move (unit),
             .bipolar = juce::exactlyEqual (range.lowest, -range.highest) };
}

inline ParameterDescriptor withModulation (ParameterDescriptor descriptor, bool isModulatable = true)
{
    descriptor.modulatable = isModulatable;
    return descriptor;
}

inline ParameterDescriptor inWholeSteps (ParameterDescriptor descriptor)
{
    descriptor.interval = 1.0f;
    return descriptor;
}

/** A choice whose values have no texts. */
inline ParameterDescriptor makeNumberedChoice (juce::String id, juce::String name, juce::String description, int last, int defaultChoice = 0)
{
    auto descriptor = makeChoice (std::move (id), std::move (name), std::move (description), {}, defaultChoice);
    // There are no texts to count, so the end of the range is set here: last is the highest value,
    // not the number of choices.
    descriptor.maxValue = (float) last;
    return descriptor;
}

} // namespace halcyne
