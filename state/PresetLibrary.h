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

/** The engine settings of all presets, by engine type. It only reads preset files. Message thread. */
class PresetLibrary
{
public:
    /** Reads all presets of both folders. A user's file hides a factory file of the same name. */
    void listPresetFiles (const juce::File& userFolder, const juce::File& factoryFolder);

    /** Reads one preset again that was saved under this name. */
    void reindexPresetFile (const juce::File&, const juce::String& presetName);

    void removeLibraryEntriesOfFile (const juce::String& presetName);

    /** Sorted by preset name; empty for a type that no preset uses. */
    const std::vector<PresetLibraryEntry>& libraryEntriesFor (const juce::String& engineType) const;

    /** nullptr when there is none at this position. */
    const PresetLibraryEntry* libraryEntryAt (const juce::String& engineType, int position) const;

private:
    void readPresetForLibrary (const juce::File&);
    void sortLibraryEntries();

    std::map<juce::String, std::vector<PresetLibraryEntry>> entries;
};

} // namespace halcyne
