// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"

#include <juce_data_structures/juce_data_structures.h>

namespace halcyne
{

class PresetManager;

/** What a preset says of itself. */
struct PresetDescription
{
    static constexpr int maxNameLength = 31, maxNotesLength = 1000, maxAuthorLength = 64; // longer texts are cut

    juce::String name {};
    juce::String category {};
    juce::String notes {};
    juce::String author {};
    juce::StringArray tags {};
};

/** Writes a patch into the user's folder and makes it the current preset. False, and no change, when the file could
    not be written; the error says why when that lies with the patch and not with the folder. */
bool savePresetFile (PresetManager&, const PresetDescription&, const juce::ValueTree& state, juce::String* error = nullptr);

/** Reads a preset of the manager's list and makes it the current one. It fails, and changes nothing, when the file holds
    no patch that can be read. */
juce::Result loadPresetFile (PresetManager&, int entryIndex, juce::ValueTree& state);

} // namespace halcyne
