// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"

#include <juce_core/juce_core.h>

#include <array>

namespace halcyne
{

/** The words that presets are filed under. */
inline constexpr std::array presetCategories { "Ambient", "Melodic", "Rhythmic", "Textural", "FX", "Utility" };
inline constexpr const char* defaultPresetCategory = "Utility";
inline constexpr const char* defaultPresetAuthor = manufacturerName;

struct PresetTagGroup
{
    juce::String name;
    juce::StringArray tags;
};

/** The tags that presets of an edition can carry, in the order in which they are offered. */
const std::vector<PresetTagGroup>& presetTagGroups (Edition);

/** Every tag of every group, in order. */
juce::StringArray allPresetTags (Edition);

/** The known tags that a comma-separated text names, in upper case, each once. */
juce::StringArray parsePresetTags (Edition, const juce::String& text);

//==============================================================================
/** What a preset can contain, as its browser shows it: the engines and the particle source. */
struct PresetIngredient
{
    const char* name;
    const char* id;
};

inline constexpr int numPresetIngredients = 40;

/** Presets count by these rows, so their order stays. */
extern const std::array<PresetIngredient, numPresetIngredients> presetIngredients;

/** The position of the entry with this id, or -1. */
int findPresetIngredient (juce::StringRef id) noexcept;

/** One stretch of the ingredients under a heading of its own. */
struct IngredientGroup
{
    const char* name;
    int first;
    int count;
};

inline constexpr std::array<IngredientGroup, 4> engineGroups { { { "SINGLE SOURCE - DSP", 0, 31 },
                                                                 { "SINGLE SOURCE - ML", 31, 1 },
                                                                 { "DUAL SOURCE - DSP", 32, 7 },
                                                                 { "GENERATORS", 39, 1 } } };

} // namespace halcyne
