// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

// Parameters with a range and a unit of their own.

struct Span
{
    float lowest, highest, defaultValue = 0.0f, skew = 1.0f;
    bool bipolar = false;
};

inline ParameterDescriptor makeQuantity (juce::String id, juce::String name, juce::String description, const Span& span, juce::String unit)
{
    auto descriptor = makeFrequency (std::move (id), std::move (name), std::move (description), { span.lowest, span.highest, span.defaultValue, span.skew });
    descriptor.unit = std::move (unit);
    descriptor.bipolar = span.bipolar;
    return descriptor;
}

/** A choice among numbers, which may go without texts. */
inline ParameterDescriptor makeSteps (juce::String id, juce::String name, juce::String description, const Span& span, std::vector<juce::String> texts = {})
{
    auto descriptor = makeChoice (std::move (id), std::move (name), std::move (description), std::move (texts), (int) span.defaultValue);
    descriptor.minValue = span.lowest;
    descriptor.maxValue = span.highest;
    return descriptor;
}

} // namespace halcyne
