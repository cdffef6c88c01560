// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterDescriptor.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace halcyne
{

/** Ties one control of a panel to the host parameter behind it. */
struct ParameterBinding
{
    juce::String key {};
    juce::String hostId {};
    bool pooled = false; // true: a pool parameter that holds the value as 0..1
    ParameterDescriptor descriptor {};
};

using ParameterBindings = std::vector<ParameterBinding>;

/** The first binding with this key, or nullptr. */
const ParameterBinding* findParameterBinding (const ParameterBindings&, const juce::String& key);

/** The bound parameter's current value in its own unit; 0 where there is none. */
float readBoundValue (const juce::AudioProcessorValueTreeState&, const ParameterBindings&, const juce::String& key);

/** The same, rounded to the nearest whole number, halves away from zero. */
int readBoundValueAsInt (const juce::AudioProcessorValueTreeState&, const ParameterBindings&, const juce::String& key);

/** Sets a parameter as a user's gesture does: begin, set and tell the host, end. */
void setParameterWithGesture (const juce::AudioProcessorValueTreeState&, const juce::String& hostId, float normalised);

} // namespace halcyne
