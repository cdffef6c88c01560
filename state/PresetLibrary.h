// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationRoute.h"
#include "state/EngineSettings.h"

#include <vector>

namespace halcyne
{

/** A route to one of the engine's parameters. */
struct LibraryRouteRecord
{
    juce::String parameter {};
    ModulationRoute route {}; // without a target slot
};

/** One engine of one preset, to be loaded into any engine of the same type. */
struct PresetLibraryEntry : EngineSettings
{
    juce::String presetName {};
    juce::File file {}; // holds the engine's audio
    std::vector<LibraryRouteRecord> routes {};
};

class PresetManager;

/** The engine settings of all presets, of both editions, by engine type. Message thread. */
class PresetLibrary
{
public:
    using Entries = std::vector<std::shared_ptr<const PresetLibraryEntry>>;

    /** Takes the engines of the files that the manager has read. A user's file hides a factory file of the same name. */
    void listPresetFiles (const PresetManager&);

    /** Sorted by preset name; empty for a type that no preset uses. */
    const Entries& libraryEntriesFor (const juce::String& engineType) const;

    /** nullptr when there is none at this position. */
    const PresetLibraryEntry* libraryEntryAt (const juce::String& engineType, int position) const;

private:
    std::map<juce::String, Entries> entries;
};

} // namespace halcyne
