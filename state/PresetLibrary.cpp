// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetLibrary.h"

#include "state/PresetSummary.h"

namespace halcyne
{

// Groups the engines of the manager's presets by type. The presets arrive sorted by name, so each
// group keeps that order. Listing again clears the groups, so don't hold on to references or plain
// pointers from an earlier one.
void PresetLibrary::listPresetFiles (const PresetManager& manager)
{
    entries.clear();

    // Each entry points at one engine but shares ownership of its whole preset, which therefore
    // outlives its place in the manager.
    for (const auto& preset : manager.getPresetsOfBothEditions())
        for (const auto& engine : preset->engines)
            entries[engine.type].emplace_back (preset, &engine);
}

const PresetLibrary::Entries& PresetLibrary::libraryEntriesFor (const juce::String& engineType) const
{
    static const Entries none;
    const auto found = entries.find (engineType);
    return found != entries.end() ? found->second : none;
}

const PresetLibraryEntry* PresetLibrary::libraryEntryAt (const juce::String& engineType, int position) const
{
    const auto& list = libraryEntriesFor (engineType);
    return juce::isPositiveAndBelow (position, (int) list.size()) ? list[(size_t) position].get() : nullptr;
}

} // namespace halcyne
