// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterDescriptor.h"

namespace halcyne
{

/** The members of a JSON object that are numbers. */
ParameterValues readParameterValues (const juce::var& object);

/** Everything that a saved patch says of one engine, but for its place. */
struct EngineSettings
{
    juce::String type {};
    ParameterValues parameters {};
    float mix = 0.0f;   // 0..1, as in the pool
    float level = 0.0f; // the same
    bool muted = false;
    juce::var customState {}; // void: the engine has none

    int modifierSource = -1; // a ModifierType; -1: not given
    int modifierSourceLayer = -1;
    ParameterValues sampleParameters {};
    juce::String sampleFileName {};
    juce::String sampleAudio {};          // FLAC in base64
    juce::String sampleAudioReference {}; // of a preset's engine: the chunk that holds it
};

/** Reads an engine's object of a saved patch. Mix and level keep what is given here when they are missing. */
EngineSettings readEngineSettings (const juce::var&, float mix, float level);

} // namespace halcyne
