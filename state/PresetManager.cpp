// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetManager.h"

#include "plugin/ProductFolder.h"
#include "plugin/WholeFile.h"
#include "state/PresetCatalogue.h"
#include "state/PresetFiles.h"
#include "state/PresetIndex.h"

#include <set>

namespace halcyne
{

namespace
{
// Merges the summaries of two folders into one list sorted by name and tracks which entry is the
// current preset. The list is filled in readFolders alone: it asks the shared index, selects and
// copies entries, swaps them in under the lock and looks up the current file again, as positions
// may have moved. Files over the reading limit leave isComplete false, and update refreshes once
// the index has finished. Filtering and sorting yield positions in the list and don't reorder it.
constexpr const char* fileExtension = ".hcpreset";
constexpr int filesWorthWaitingFor = 24; // each takes a millisecond or two

bool hasSource (const PresetEntry& entry, int source) noexcept
{
    switch (source)
    {
        case PresetFilter::sample: return entry.hasSampleLayer;
        case PresetFilter::synthesiser: return entry.hasSynthLayer;
        case PresetFilter::particles: return entry.hasParticleLayer;
        case PresetFilter::sidechain: return entry.hasSidechainLayer;
        case PresetFilter::noise: return entry.hasNoiseLayer;
        default: return true;
    }
}

bool isInCategory (const PresetEntry& entry, int category)
{
    // Checked first, as 7 lies beyond the category names. Of the rest, 1 means
    // presetCategories[0], while 0 becomes -1 and, like other numbers out of range, lets
    // everything pass.
    if (category == PresetFilter::favourites)
        return entry.favourite;

    return ! juce::isPositiveAndBelow (category - 1, (int) presetCategories.size())
           || entry.category.equalsIgnoreCase (presetCategories[(size_t) category - 1]);
}

/** True when a comes before b. */
bool isInOrder (PresetOrder order, const PresetEntry& a, const PresetEntry& b)
{
    switch (order)
    {
        case PresetOrder::nameDescending: return a.name.compareIgnoreCase (b.name) > 0;
        case PresetOrder::newestFirst: return a.lastModified > b.lastModified;
        case PresetOrder::oldestFirst: return a.lastModified < b.lastModified;
        case PresetOrder::nameAscending: break;
    }

    return a.name.compareIgnoreCase (b.name) < 0;
}
} // namespace

//==============================================================================
std::atomic<PresetOrder> PresetManager::presetSortMode { PresetOrder::nameAscending };

PresetFolders PresetFolders::standard()
{
    return { getProductFolder (juce::File::userApplicationDataDirectory), getProductFolder (juce::File::commonApplicationDataDirectory) };
}

PresetManager::PresetManager (Edition editionToUse, const PresetFolders& foldersToUse, Listing listing)
    : edition (editionToUse), folders (foldersToUse)
{
    folders.user.createDirectory();

    // This limit makes the index read everything before the constructor returns. Otherwise
    // isComplete stays false, and update does the first reading.
    if (listing == Listing::atOnce)
        readFolders (std::numeric_limits<int>::max());
}

PresetManager::~PresetManager() = default;

void PresetManager::refreshPresetList()
{
    // The limit holds for each folder: with 30 new user files and 5 factory ones, 24 and 5 are
    // read now and 6 later.
    readFolders (filesWorthWaitingFor);
}

void PresetManager::update()
{
    // A refresh during the reading would queue the same files again.
    if (! isComplete && ! index->isReading())
        refreshPresetList();
}

void PresetManager::presetWasWritten (const juce::File& file)
{
    // Read first, so that the index has a summary to show even if the refresh postpones the file.
    index->read (file);
    refreshPresetList();
}

void PresetManager::readFolders (int maxReadAtOnce)
{
    auto user = index->list (folders.user, maxReadAtOnce), factory = index->list (folders.factory, maxReadAtOnce);
    userFiles = std::move (user.summaries);
    factoryFiles = std::move (factory.summaries);

    std::vector<PresetEntry> found;

    for (const auto& preset : select (edition))
        found.emplace_back (*preset->entry).isFactory = preset->file.getParentDirectory() != folders.user;

    ++listVersion;
    // The slow work is done by now; threads that ask for the current preset wait only for the swap
    // and the lookup.
    const juce::ScopedLock scopedLock (lock);
    entries.swap (found);
    isComplete = user.isComplete && factory.isComplete;
    findCurrent();
}

/** The presets of one edition or of both, by name. A user's hides a factory preset in a file of the same name. */
PresetSummaries PresetManager::select (std::optional<Edition> only) const
{
    const auto isWanted = [&] (const auto& preset) {
        return preset->entry.has_value() && (! only.has_value() || preset->entry->isInstrument == (only == Edition::instrument));
    };

    PresetSummaries selected;
    std::set<juce::String> userFileNames;
    std::ranges::copy_if (userFiles, std::back_inserter (selected), isWanted);

    // Only files that passed isWanted can hide others, so a user's preset for the other edition
    // doesn't hide a factory preset of this one.
    for (const auto& preset : selected)
        userFileNames.insert (preset->file.getFileName().toLowerCase());

    for (const auto& preset : factoryFiles)
        if (isWanted (preset) && ! userFileNames.contains (preset->file.getFileName().toLowerCase()))
            selected.push_back (preset);

    std::ranges::stable_sort (
        selected, [] (const auto& a, const auto& b) { return isInOrder (PresetOrder::nameAscending, *a->entry, *b->entry); });
    return selected;
}

void PresetManager::findCurrent()
{
    // The caller must hold the lock.
    current.index = findFile (current.file);

    // The flag is cleared only when the file is found, so a description that is still to be read
    // is filled in after a later listing. The name stays as it was set.
    if (current.index >= 0 && std::exchange (currentLacksDescription, false))
    {
        const auto& entry = entries[(size_t) current.index];
        current = { current.name, entry.notes, entry.author, entry.tags, current.file, current.index };
    }
}

void PresetManager::markFavourite (int entryIndex, bool favourite)
{
    entries[(size_t) entryIndex].favourite = favourite;
}

/** A path may come from a file system that knows no case of letters; but here "Pad" may lie beside "pad". */
int PresetManager::findFile (const juce::File& file) const
{
    auto found = std::ranges::find (entries, file, &PresetEntry::file);

    if (found == entries.end())
        found = std::ranges::find_if (
            entries, [&] (const auto& entry) { return entry.file.getFullPathName().equalsIgnoreCase (file.getFullPathName()); });

    return found != entries.end() ? (int) std::distance (entries.begin(), found) : -1;
}

std::vector<int> PresetManager::getSortedPresetIndices (int category) const
{
    std::vector<int> indices;

    const auto passes = [&] (const PresetEntry& entry) {
        const bool hasTags = std::all_of (
            filter.tags.begin(), filter.tags.end(), [&] (const auto& tag) { return entry.tags.contains (tag, true); });

        // All bits asked for must be there: a filter of 0110 accepts 0111 and refuses 0101, and 0
        // accepts everything.
        return isInCategory (entry, category) && (entry.engineMask & filter.engineMask) == filter.engineMask && hasTags
               && (edition == Edition::effect || hasSource (entry, filter.source));
    };

    for (size_t i = 0; i < entries.size(); ++i)
        if (passes (entries[i]))
            indices.push_back ((int) i);

    // Loaded once, since the mode is shared and a change during the sort would make comparisons
    // contradict each other. Ties keep the list's order by name.
    const auto order = presetSortMode.load();
    std::stable_sort (indices.begin(),
                      indices.end(),
                      [&] (int a, int b) { return isInOrder (order, entries[(size_t) a], entries[(size_t) b]); });
    return indices;
}

//==============================================================================
CurrentPreset PresetManager::getCurrent() const
{
    const juce::ScopedLock scopedLock (lock);
    return current;
}

void PresetManager::setCurrent (const CurrentPreset& preset)
{
    const juce::ScopedLock scopedLock (lock);
    current = preset;
    // Cleared before findCurrent, which would otherwise overwrite the given notes, author and
    // tags.
    currentLacksDescription = false;
    findCurrent();
}

void PresetManager::selectPresetByName (const juce::String& name)
{
    const juce::ScopedLock scopedLock (lock);
    // While the list is incomplete, the file is derived from the name if it exists, so that
    // findCurrent can fill in the rest later.
    current = { .name = name, .file = ! isComplete && userPresetExists (name) ? getFileForName (name) : current.file };
    currentLacksDescription = ! isComplete;

    for (size_t i = 0; i < entries.size(); ++i)
    {
        if (const auto& entry = entries[i]; entry.name == name)
        {
            current = { entry.name, entry.notes, entry.author, entry.tags, entry.file, (int) i };
            return;
        }
    }
}

void PresetManager::setCurrentPresetFile (const juce::String& path)
{
    const juce::ScopedLock scopedLock (lock);
    // juce::File expects an absolute path; any other text becomes no file, and the index is then
    // -1.
    current.file = juce::File::isAbsolutePath (path) ? juce::File (path) : juce::File();
    findCurrent();
}

juce::File PresetManager::getFileForName (const juce::String& name) const
{
    // "A/B" and "A:B" both become "A_B.hcpreset". The two character strings must stay equally
    // long, as they are matched by position.
    const auto fileName = name.substring (0, PresetDescription::maxNameLength).replaceCharacters (":/\\\"'?*|<>", "__________");
    return juce::File (juce::File::addTrailingSeparator (folders.user.getFullPathName()) + fileName + fileExtension);
}

juce::Array<juce::File> findPresetFiles (const juce::File& folder)
{
    auto files = folder.isDirectory() ? folder.findChildFiles (juce::File::findFiles, false, juce::String ("*") + fileExtension)
                                      : juce::Array<juce::File> {};
    files.removeIf ([] (const juce::File& file) { return ! isRegularFile (file); });
    return files;
}

} // namespace halcyne
