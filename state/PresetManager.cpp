// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetManager.h"

#include "plugin/ProductFolder.h"
#include "state/LegacyState.h"
#include "state/PresetCatalogue.h"
#include "state/PresetDocument.h"
#include "state/PresetFiles.h"

namespace halcyne
{

namespace
{
constexpr const char* fileExtension = ".hcpreset";

/** Notes which sources and engines the layers use. */
void describeTopology (const juce::var& topology, PresetEntry& entry)
{
    const auto* layers = topology["layers"].getArray();

    if (layers == nullptr)
        return;

    const auto addToMask = [&] (juce::StringRef id)
    {
        if (const int index = findPresetIngredient (id); index >= 0)
            entry.engineMask |= juce::uint64 (1) << index;
    };

    for (const auto& layer : *layers)
    {
        const auto source = readSourceType (layer);
        entry.hasSidechainLayer |= source == SourceType::sidechain;
        entry.hasSampleLayer |= source == SourceType::sample;
        entry.hasNoiseLayer |= source == SourceType::noise;
        entry.hasSynthLayer |= source == SourceType::synthesiser;
        entry.hasParticleLayer |= source == SourceType::particles;

        if (source == SourceType::particles)
            addToMask ("particles");

        if (const auto* engines = layer["engines"].getArray())
            for (const auto& engine : *engines)
                addToMask (engine["type"].toString());
    }
}

/** Nothing when the file is no preset of this edition. */
std::optional<PresetEntry> readPresetMetadata (Edition edition, const juce::File& file, bool isFactory)
{
    const auto document = PresetDocument::read (file);

    if (! document.isValid())
        return {};

    PresetEntry entry;
    entry.file = file;
    entry.isFactory = isFactory;
    entry.lastModified = file.getLastModificationTime();

    if (! document.hasDescription())
    {
        if (edition == Edition::instrument)
            return {};

        entry.name = file.getFileNameWithoutExtension();
        entry.category = defaultPresetCategory;
        return entry;
    }

    const auto& root = document.getRoot();
    entry.isInstrument = root.getStringAttribute ("mode") == identityOf (Edition::instrument).modeWord;

    if (entry.isInstrument != (edition == Edition::instrument))
        return {};

    entry.name = document.getName (file);
    entry.author = document.getAuthor();
    entry.tags = document.getTags();
    entry.category = root.getStringAttribute ("category", defaultPresetCategory);
    entry.notes = root.getStringAttribute ("notes");
    entry.favourite = root.getBoolAttribute ("favourite");
    entry.savedWithVersion = root.getStringAttribute ("savedWithVersion");
    describeTopology (document.getTopology(), entry);
    return entry;
}

/** What the files said when they were last read. It serves all instances: a host may make dozens of them at once. */
class KnownFiles
{
public:
    static KnownFiles& instance()
    {
        static KnownFiles files;
        return files;
    }

    /** Reads the file unless that was done before and it seems unchanged. */
    std::optional<PresetEntry> get (Edition edition, const juce::File& file, bool isFactory)
    {
        {
            const juce::ScopedLock scopedLock (lock);
            const auto found = files.find ({ edition, file.getFullPathName() });

            if (found != files.end() && found->second.modified == file.getLastModificationTime()
                && found->second.size == file.getSize())
                return found->second.entry;
        }

        return read (edition, file, isFactory);
    }

    std::optional<PresetEntry> read (Edition edition, const juce::File& file, bool isFactory)
    {
        const KnownFile known { file.getLastModificationTime(), file.getSize(), readPresetMetadata (edition, file, isFactory) };
        const juce::ScopedLock scopedLock (lock);
        files[{ edition, file.getFullPathName() }] = known;
        return known.entry;
    }

private:
    struct KnownFile
    {
        juce::Time modified;
        juce::int64 size;
        std::optional<PresetEntry> entry; // nothing when it is no preset of the edition
    };

    juce::CriticalSection lock;
    std::map<std::pair<Edition, juce::String>, KnownFile> files;
};

bool hasSource (const PresetEntry& entry, int source) noexcept
{
    switch (source)
    {
        case PresetFilter::sample:      return entry.hasSampleLayer;
        case PresetFilter::synthesiser: return entry.hasSynthLayer;
        case PresetFilter::particles:   return entry.hasParticleLayer;
        case PresetFilter::sidechain:   return entry.hasSidechainLayer;
        case PresetFilter::noise:       return entry.hasNoiseLayer;
        default:                        return true;
    }
}

bool isInCategory (const PresetEntry& entry, int category)
{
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
        case PresetOrder::newestFirst:    return a.lastModified > b.lastModified;
        case PresetOrder::oldestFirst:    return a.lastModified < b.lastModified;
        case PresetOrder::nameAscending:  break;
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

PresetManager::PresetManager (Edition editionToUse, const PresetFolders& foldersToUse)
    : edition (editionToUse), folders (foldersToUse)
{
    folders.user.createDirectory();
    readFolders (false);
}

void PresetManager::readFolders (bool readKnownFilesAgain)
{
    const auto read = [&] (const juce::File& file, bool isFactory)
    {
        return readKnownFilesAgain ? KnownFiles::instance().read (edition, file, isFactory)
                                   : KnownFiles::instance().get (edition, file, isFactory);
    };

    std::vector<PresetEntry> found;
    juce::StringArray userFileNames;

    for (const auto& file : findPresetFiles (folders.user))
    {
        if (auto entry = read (file, false))
        {
            found.push_back (std::move (*entry));
            userFileNames.add (file.getFileName());
        }
    }

    for (const auto& file : findPresetFiles (folders.factory))
        if (! userFileNames.contains (file.getFileName(), true))
            if (auto entry = read (file, true))
                found.push_back (std::move (*entry));

    std::stable_sort (found.begin(),
                      found.end(),
                      [] (const auto& a, const auto& b) { return isInOrder (PresetOrder::nameAscending, a, b); });

    ++listVersion;
    const juce::ScopedLock scopedLock (lock);
    entries.swap (found);
    current.index = findFile (current.file);
}

void PresetManager::markFavourite (int entryIndex, bool favourite)
{
    entries[(size_t) entryIndex].favourite = favourite;
}

int PresetManager::findFile (const juce::File& file) const
{
    const auto found = std::find_if (
        entries.begin(), entries.end(), [&] (const auto& entry) { return isSamePresetFile (entry.file, file); });
    return found != entries.end() ? (int) std::distance (entries.begin(), found) : -1;
}

std::vector<int> PresetManager::getSortedPresetIndices (int category) const
{
    std::vector<int> indices;

    const auto passes = [&] (const PresetEntry& entry)
    {
        const bool hasTags = std::all_of (
            filter.tags.begin(), filter.tags.end(), [&] (const auto& tag) { return entry.tags.contains (tag, true); });

        return isInCategory (entry, category) && (entry.engineMask & filter.engineMask) == filter.engineMask && hasTags
               && (edition == Edition::effect || hasSource (entry, filter.source));
    };

    for (size_t i = 0; i < entries.size(); ++i)
        if (passes (entries[i]))
            indices.push_back ((int) i);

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
    current.index = findFile (preset.file);
}

void PresetManager::selectPresetByName (const juce::String& name)
{
    const juce::ScopedLock scopedLock (lock);
    current = { .name = name, .file = current.file };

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
    current.file = juce::File::isAbsolutePath (path) ? juce::File (path) : juce::File();
    current.index = findFile (current.file);
}

juce::File PresetManager::getFileForName (const juce::String& name) const
{
    const auto fileName = name.substring (0, PresetDescription::maxNameLength).replaceCharacters (":/\\\"'?*|<>", "__________");
    return juce::File (juce::File::addTrailingSeparator (folders.user.getFullPathName()) + fileName + fileExtension);
}

juce::Array<juce::File> findPresetFiles (const juce::File& folder)
{
    return folder.isDirectory() ? folder.findChildFiles (juce::File::findFiles, false, juce::String ("*") + fileExtension)
                                : juce::Array<juce::File> {};
}

bool isSamePresetFile (const juce::File& a, const juce::File& b)
{
    return a.getFullPathName().equalsIgnoreCase (b.getFullPathName());
}

} // namespace halcyne
