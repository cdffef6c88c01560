// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetLibrary.h"

#include "state/PresetDocument.h"
#include "state/PresetManager.h"
#include "state/RouteState.h"
#include "state/StateFormat.h"

namespace halcyne
{

namespace
{
constexpr float mixWhenMissing = 1.0f;
constexpr float levelWhenMissing = 0.5f;

/** Where in the preset an entry's engine stands. */
struct IndexedEngine
{
    int layer;
    int slot;
    PresetLibraryEntry entry;
};

/** The first engine of each type. */
std::vector<IndexedEngine> readEngines (const juce::var& topology)
{
    std::vector<IndexedEngine> engines;
    const auto* layers = topology["layers"].getArray();

    for (int layer = 0; layers != nullptr && layer < layers->size(); ++layer)
    {
        const auto* slots = layers->getReference (layer)["engines"].getArray();

        for (int slot = 0; slots != nullptr && slot < slots->size(); ++slot)
        {
            PresetLibraryEntry entry { readEngineSettings (slots->getReference (slot), mixWhenMissing, levelWhenMissing) };

            const bool isIndexed = std::any_of (
                engines.begin(), engines.end(), [&] (const auto& other) { return other.entry.type == entry.type; });

            if (entry.type.isNotEmpty() && ! isIndexed)
                engines.push_back ({ layer, slot, std::move (entry) });
        }
    }

    return engines;
}

void addRoutes (const juce::XmlElement& state, std::vector<IndexedEngine>& engines)
{
    const auto* routing = state.getChildByName (stateFormat::routing);

    if (routing == nullptr)
        return;

    for (const auto* element : routing->getChildWithTagNameIterator (stateFormat::route))
    {
        const auto saved = readRoute (juce::ValueTree::fromXml (*element));

        if (! saved.has_value() || saved->target.kind != "engine" || saved->target.parameter.isEmpty())
            continue;

        for (auto& engine : engines)
            if (engine.layer == saved->target.layer && engine.slot == saved->target.slot)
                engine.entry.routes.push_back ({ saved->target.parameter, saved->route });
    }
}
} // namespace

//==============================================================================
void PresetLibrary::listPresetFiles (const juce::File& userFolder, const juce::File& factoryFolder)
{
    entries.clear();

    juce::StringArray userFileNames;

    for (const auto& file : findPresetFiles (userFolder))
    {
        readPresetForLibrary (file);
        userFileNames.add (file.getFileName());
    }

    for (const auto& file : findPresetFiles (factoryFolder))
        if (! userFileNames.contains (file.getFileName(), true))
            readPresetForLibrary (file);

    sortLibraryEntries();
}

void PresetLibrary::reindexPresetFile (const juce::File& file, const juce::String& presetName)
{
    removeLibraryEntriesOfFile (presetName);
    readPresetForLibrary (file);
    sortLibraryEntries();
}

void PresetLibrary::removeLibraryEntriesOfFile (const juce::String& presetName)
{
    for (auto& [type, list] : entries)
        std::erase_if (list, [&] (const auto& entry) { return entry.presetName == presetName; });
}

const std::vector<PresetLibraryEntry>& PresetLibrary::libraryEntriesFor (const juce::String& engineType) const
{
    static const std::vector<PresetLibraryEntry> none;
    const auto found = entries.find (engineType);
    return found != entries.end() ? found->second : none;
}

const PresetLibraryEntry* PresetLibrary::libraryEntryAt (const juce::String& engineType, int position) const
{
    const auto& list = libraryEntriesFor (engineType);
    return juce::isPositiveAndBelow (position, (int) list.size()) ? &list[(size_t) position] : nullptr;
}

void PresetLibrary::readPresetForLibrary (const juce::File& file)
{
    const auto document = PresetDocument::read (file);

    if (! document.hasDescription() || document.getState() == nullptr)
        return;

    auto engines = readEngines (document.getTopology());
    addRoutes (*document.getState(), engines);

    for (auto& engine : engines)
    {
        engine.entry.presetName = document.getName (file);
        engine.entry.file = file;
        entries[engine.entry.type].push_back (std::move (engine.entry));
    }
}

void PresetLibrary::sortLibraryEntries()
{
    for (auto& [type, list] : entries)
        std::stable_sort (list.begin(),
                          list.end(),
                          [] (const auto& a, const auto& b) { return a.presetName.compareIgnoreCase (b.presetName) < 0; });
}

} // namespace halcyne
