// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetSummary.h"

#include "plugin/parameters/HostParameters.h"
#include "state/LegacyState.h"
#include "state/PresetCatalogue.h"
#include "state/PresetDocument.h"
#include "state/RouteState.h"
#include "state/StateFormat.h"

namespace halcyne
{

namespace
{
// Gathers what lists and menus show of a preset from a single reading of it. The constructor works
// in stages: values taken from the file itself, then the description and the use of layers, then
// the engines with their routes. Each stage adds to what the one before has left, and an early
// return leaves the rest empty. Engines carry their layer and slot until addRoutes has matched the
// saved routes to them; after that only their entries are kept.
constexpr float mixWhenMissing = 1.0f;
constexpr float levelWhenMissing = 0.5f;

/** Where in the preset an entry's engine stands. */
struct IndexedEngine
{
    // Both count from 0 and are the positions in the saved arrays, as a route's address gives
    // them.
    int layer;
    int slot;
    PresetLibraryEntry entry;
};

/** The first engine of each type. */
std::vector<IndexedEngine> readEngines (const juce::var& topology)
{
    std::vector<IndexedEngine> engines;
    // Points into topology, so it holds only as long as the caller keeps that. It is null when
    // there is no list of layers, which the loop checks before it asks for the size.
    const auto* layers = topology["layers"].getArray();

    for (int layer = 0; layers != nullptr && layer < juce::jmin (layers->size(), maxLayers); ++layer)
    {
        const auto* slots = layers->getReference (layer)["engines"].getArray();

        for (int slot = 0; slots != nullptr && slot < juce::jmin (slots->size(), maxEnginesPerLayer); ++slot)
        {
            PresetLibraryEntry entry { readEngineSettings (slots->getReference (slot), mixWhenMissing, levelWhenMissing) };

            // If layer 0 slot 1 and layer 2 slot 0 have the same type, only the former is kept,
            // and routes to the latter find no engine in addRoutes.
            const bool isIndexed = std::any_of (
                engines.begin(), engines.end(), [&] (const auto& other) { return other.entry.type == entry.type; });

            // A slot without a type is passed over but still counted, so the later ones keep the
            // positions that routes name.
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

        // An engine's mix and level have kinds of their own and are left out here, as is an
        // address without a parameter.
        if (! saved.has_value() || saved->target.kind != "engine" || saved->target.parameter.isEmpty())
            continue;

        // No two engines share both layer and slot, so a route goes to one entry at most. A route
        // to an engine that wasn't indexed is dropped.
        for (auto& engine : engines)
            if (engine.layer == saved->target.layer && engine.slot == saved->target.slot)
                engine.entry.routes.push_back ({ saved->target.parameter, saved->route });
    }
}

/** Notes which sources and engines the layers use. */
void describeTopology (const juce::var& topology, PresetEntry& entry)
{
    const auto* layers = topology["layers"].getArray();

    const auto addToMask = [&] (juce::StringRef id) {
        // The test must come before the shift, as shifting by a negative count is undefined. The
        // 64-bit one is needed for indexes from 31 up.
        if (const int index = findPresetIngredient (id); index >= 0)
            entry.engineMask |= juce::uint64 (1) << index;
    };

    for (int i = 0; layers != nullptr && i < juce::jmin (layers->size(), maxLayers); ++i)
    {
        const auto& layer = layers->getReference (i);
        const auto source = readSourceType (layer);
        // The flags gather over all layers, so a later layer of another kind doesn't clear them.
        entry.hasSidechainLayer |= source == SourceType::sidechain;
        entry.hasSampleLayer |= source == SourceType::sample;
        entry.hasNoiseLayer |= source == SourceType::noise;
        entry.hasSynthLayer |= source == SourceType::synthesiser;
        entry.hasParticleLayer |= source == SourceType::particles;

        // A synthesiser without saved parameters still sets the flag above, but isn't listed as a
        // patch, since findLayer in SourcePatches.cpp would refuse it.
        if (source == SourceType::synthesiser && layer["sourceSynthParams"].isObject())
            entry.synthLayers.push_back (i);

        if (source == SourceType::particles && layer["sourceParticleParams"].isObject())
            entry.particleLayers.push_back (i);

        if (source == SourceType::particles)
            addToMask ("particles");

        if (const auto* engines = layer["engines"].getArray())
            for (const auto& engine : *engines)
                addToMask (engine["type"].toString());
    }
}

void readDescription (const PresetDocument& document, PresetEntry& entry)
{
    const auto& root = document.getRoot();
    entry.isInstrument = root.getStringAttribute ("mode") == identityOf (Edition::instrument).modeWord;
    // Needs entry.file, which the constructor has set before.
    entry.name = document.getName (entry.file);
    entry.author = document.getAuthor();
    entry.tags = document.getTags();
    entry.category = root.getStringAttribute ("category", defaultPresetCategory);
    entry.notes = root.getStringAttribute ("notes");
    entry.favourite = root.getBoolAttribute ("favourite");
    entry.savedWithVersion = root.getStringAttribute ("savedWithVersion");
}
} // namespace

PresetSummary::PresetSummary (const juce::File& fileToRead) : file (fileToRead)
{
    const auto document = PresetDocument::read (file);

    if (! document.isValid())
        return;

    // These values stand when the document has no description; otherwise readDescription replaces
    // the name and the category.
    entry = PresetEntry { .name = file.getFileNameWithoutExtension(),
                          .category = defaultPresetCategory,
                          .file = file,
                          .lastModified = file.getLastModificationTime() };

    if (! document.hasDescription())
        return;

    const auto topology = document.getTopology();
    readDescription (document, *entry);
    describeTopology (topology, *entry);

    auto found = readEngines (topology);

    // Without engines there is nothing to add routes to, so the state isn't asked for.
    if (! found.empty())
        addRoutes (*document.getState(), found);

    for (auto& engine : found)
    {
        // Has to come after readDescription, so that the engines get the preset's final name.
        engine.entry.presetName = entry->name;
        engine.entry.file = file;
        engines.push_back (std::move (engine.entry));
    }
}

} // namespace halcyne
