// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"

#include <juce_core/juce_core.h>

#include <atomic>
#include <vector>

namespace halcyne
{

class PresetIndex;
struct PresetSummary;

using PresetSummaries = std::vector<std::shared_ptr<const PresetSummary>>;

/** Where presets lie: the user's own, which the plug-in writes, and the ones that came with it. */
struct PresetFolders
{
    juce::File user {};
    juce::File factory {};

    /** The folders of this user and this machine. */
    static PresetFolders standard();
};

/** The preset files that lie directly in a folder; none when it is missing. */
juce::Array<juce::File> findPresetFiles (const juce::File& folder);

/** What the list knows of one preset file. */
struct PresetEntry
{
    juce::String name {};
    juce::String category {};
    juce::String notes {};
    juce::String author {};
    juce::StringArray tags {};
    juce::File file {};
    juce::Time lastModified {};
    bool favourite = false;
    bool isFactory = false;
    bool isInstrument = false;
    bool hasSampleLayer = false;
    bool hasSynthLayer = false;
    bool hasParticleLayer = false;
    bool hasSidechainLayer = false;
    bool hasNoiseLayer = false;
    juce::uint64 engineMask = 0; // one bit for each entry of the engine catalogue
    juce::String savedWithVersion {};
    std::vector<int> synthLayers {}, particleLayers {}; // those that other patches can take their source from
};

/** The name of the patch that a new instance starts with. */
inline constexpr const char* initPresetName = "Init";

/** The preset that the patch was last loaded from or saved to. */
struct CurrentPreset
{
    juce::String name { initPresetName };
    juce::String notes {};
    juce::String author {};
    juce::StringArray tags {};
    juce::File file {};
    int index = -1; // in the list; -1: not there
};

/** What the browser shows of the list. It belongs to the processor, so that it outlives the browser. */
struct PresetFilter
{
    enum Source
    {
        anySource,
        sample,
        synthesiser,
        particles,
        sidechain,
        noise
    };

    /** 0: every category; 1..6: one of presetCategories; 7: the favourites. */
    static constexpr int everyCategory = 0;
    static constexpr int favourites = 7;

    int category = everyCategory; // for the browser; the manager is told at each call
    juce::uint64 engineMask = 0;  // the preset has all of these engines
    int source = anySource;       // instrument edition only
    juce::StringArray tags {};    // the preset has all of these tags

    bool operator== (const PresetFilter&) const = default;
};

enum class PresetOrder
{
    nameAscending,
    nameDescending,
    newestFirst,
    oldestFirst
};

/** The preset files of both folders, and which of them is the current one.

    Everything but the current preset belongs to the message thread; that one may be read and set from any thread,
    since hosts save and restore on threads of their own.
*/
class PresetManager
{
public:
    /** An instance whose editor stays closed never needs the list. */
    enum class Listing
    {
        atOnce,
        whenAsked
    };

    PresetManager (Edition, const PresetFolders&, Listing = Listing::atOnce);
    ~PresetManager();

    Edition getEdition() const noexcept { return edition; }
    const juce::File& getUserFolder() const noexcept { return folders.user; }
    const juce::File& getFactoryFolder() const noexcept { return folders.factory; }

    //==============================================================================
    /** Sorted by name. */
    const std::vector<PresetEntry>& getEntries() const noexcept { return entries; }

    /** The same with the other edition's, whose engines are ours too. */
    PresetSummaries getPresetsOfBothEditions() const { return select ({}); }

    /** Looks at both folders again. When many files are new, they are read in the background. */
    void refreshPresetList();

    /** Takes them into the list when that is done. Call it now and then. */
    void update();

    /** Refreshes the list, and this file is in it at once. */
    void presetWasWritten (const juce::File&);

    /** Another number after each reading. */
    int getListVersion() const noexcept { return listVersion; }

    /** In the list only; the next reading goes by the file. */
    void markFavourite (int entryIndex, bool favourite);

    /** The positions that pass the category and the rest of the filter, in the order of the sort mode. */
    std::vector<int> getSortedPresetIndices (int category) const;

    PresetFilter& getFilter() noexcept { return filter; }
    const PresetFilter& getFilter() const noexcept { return filter; }

    /** One order for all instances in the host, until it ends. */
    static std::atomic<PresetOrder> presetSortMode;

    //==============================================================================
    CurrentPreset getCurrent() const;
    void setCurrent (const CurrentPreset&);

    /** A name that no entry has becomes current all the same, and the file then stays as it was. */
    void selectPresetByName (const juce::String& name);
    void setCurrentPresetFile (const juce::String& path);

    //==============================================================================
    /** The file that a preset of this name is saved to. Different names may share one. */
    juce::File getFileForName (const juce::String& name) const;

    /** True when saving under this name would overwrite a file. */
    bool userPresetExists (const juce::String& name) const { return getFileForName (name).existsAsFile(); }

private:
    void readFolders (int maxReadAtOnce);
    PresetSummaries select (std::optional<Edition>) const;
    void findCurrent();
    int findFile (const juce::File&) const;

    const Edition edition;
    const PresetFolders folders;
    const juce::SharedResourcePointer<PresetIndex> index;
    PresetSummaries userFiles, factoryFiles;
    PresetFilter filter;
    int listVersion = 0;

    mutable juce::CriticalSection lock; // guards what follows against other threads than the message thread
    std::vector<PresetEntry> entries;
    bool isComplete = false;
    CurrentPreset current;
    bool currentLacksDescription = false; // it was named before its file was read

    JUCE_DECLARE_NON_COPYABLE (PresetManager)
};

} // namespace halcyne
