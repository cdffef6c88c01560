// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <map>
#include <vector>

namespace halcyne
{

/** Parameter values in their own units, by id. A float could not bring every value of a slot back as it was. */
using ParameterValues = std::map<juce::String, double>;

/** Everything the plug-in knows of one parameter of an engine, a source or a modulator.

    The order of an owner's descriptors is the order of its slots in the parameter pool. Start from the
    blank state and name only what differs:
    @code { .id = "cutoff", .name = "Cutoff", .minValue = 20.0f, .maxValue = 20000.0f, .skew = 0.3f, .unit = "Hz" } @endcode
*/
struct ParameterDescriptor
{
    juce::String id {};
    juce::String name {};
    juce::String description {};
    float minValue = 0.0f;
    float maxValue = 1.0f;
    float defaultValue = 0.0f;
    float skew = 1.0f;
    juce::String unit {};
    bool bipolar = false;
    bool isChoice = false;
    std::vector<juce::String> choices {};
    bool modulatable = true;
    bool isTrigger = false; // acts when it rises past a level, also for a moment between two steps of the modulation
    juce::uint32 accentColour = 0;
    float interval = 0.0f;

    /** Maps a value in the parameter's own unit to 0..1. */
    float toNormalised (double value) const noexcept;

    /** Maps 0..1 back; parameters that stand for whole numbers come back whole. */
    float fromNormalised (float normalised) const noexcept;

    /** The same for saving: toNormalised() makes the very same slot value of it again. */
    double fromNormalisedExactly (float normalised) const noexcept;

    float defaultNormalised() const noexcept { return toNormalised (defaultValue); }

    /** True where only whole numbers have a meaning. */
    bool isStepped() const noexcept { return isChoice || juce::exactlyEqual (interval, 1.0f); }

    /** The name, or the id where there is none. */
    const juce::String& displayName() const noexcept { return name.isEmpty() ? id : name; }
};

} // namespace halcyne
