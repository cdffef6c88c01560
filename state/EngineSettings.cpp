// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/EngineSettings.h"

#include "plugin/services/StateValues.h"

namespace halcyne
{

// Turns a stored engine's members into plain settings. readEngineSettings() fetches each by its
// name and uses readParameterValues() for both the engine's and the sample's parameters. That
// keeps just the members that can be read as numbers, and gives an empty result for a var that
// holds no object.
ParameterValues readParameterValues (const juce::var& object)
{
    ParameterValues values;

    if (const auto* members = object.getDynamicObject())
        for (const auto& member : members->getProperties())
            if (readFloat (member.value).has_value())
                values[member.name.toString()] = member.value;

    return values;
}

// The caller's mix and level stand in only where reading fails: a stored 0 is a value and stays 0.
EngineSettings readEngineSettings (const juce::var& engine, float mix, float level)
{
    return { .type = engine["type"].toString(),
             .parameters = readParameterValues (engine["params"]),
             .mix = readFloat (engine["mix"]).value_or (mix),
             .level = readFloat (engine["level"]).value_or (level),
             .muted = readBool (engine["muted"], false),
             .customState = engine["customState"],
             .modifierSource = readInt (engine["modifierSource"], -1),
             .modifierSourceLayer = readInt (engine["modifierSourceLayer"], -1),
             .sampleParameters = readParameterValues (engine["sampleParams"]),
             .sampleFileName = engine["sampleFileName"].toString(),
             .sampleAudio = engine["sampleAudio"].toString(),
             .sampleAudioReference = engine["sampleAudioRef"].toString() };
}

} // namespace halcyne
