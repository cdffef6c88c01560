// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/SourcePatches.h"

#include "state/EmbeddedAudio.h"
#include "state/LegacyState.h"
#include "state/PresetDocument.h"
#include "state/PresetManager.h"
#include "state/StateFormat.h"

namespace halcyne
{

namespace
{
/** The layer's object; void unless it has this kind of source, with its parameters. */
juce::var findLayer (const PresetDocument& document, int index, SourceType type)
{
    const auto layers = document.getTopology()["layers"];
    // The index may come from an older listing, and the file may have lost layers since.
    const auto layer = layers.isArray() && index < layers.size() ? layers[index] : juce::var();
    // Asks for the same parameter object as describeTopology, so a layer that was listed is found
    // again while the file is unchanged.
    return readSourceType (layer) == type && layer[SourceRegistry::findKind (type)->stateKey].isObject() ? layer : juce::var();
}
} // namespace

std::vector<ListedPatch> collectParticlePatches (const PresetManager& manager)
{
    std::vector<ListedPatch> patches;

    for (const auto& entry : manager.getEntries())
        for (const int layer : entry.particleLayers)
            patches.push_back (
                { entry.particleLayers.size() > 1 ? entry.name + "  (Layer " + juce::String (layer + 1) + ")" : entry.name,
                  entry.file,
                  layer });

    // Natural order puts "Pad 2" before "Pad 10". Being stable, the sort leaves equal names in the
    // order of the preset list.
    std::ranges::stable_sort (patches, [] (const auto& a, const auto& b) { return a.name.compareNatural (b.name) < 0; });
    return patches;
}

std::vector<ListedPatch> collectSynthPatches (const PresetManager& manager)
{
    std::vector<ListedPatch> patches;

    for (const auto& entry : manager.getEntries())
        for (const int layer : entry.synthLayers)
            patches.push_back ({ entry.name, entry.file, layer });

    return patches;
}

std::optional<ParticlePatch> readParticlePatch (const ListedPatch& listed)
{
    // The document is gone after this line; the layer lives on because a var shares ownership of
    // its object.
    const auto layer = findLayer (PresetDocument::read (listed.file), listed.layer, SourceType::particles);

    if (layer.isVoid())
        return {};

    return ParticlePatch { listed.name, readParameterValues (layer["sourceParticleParams"]), layer["sourceParticleTablePath"].toString() };
}

std::optional<SynthPatch> readSynthPatch (const ListedPatch& listed)
{
    // Kept in a variable, unlike above, because the version is needed from it below.
    const auto document = PresetDocument::read (listed.file);
    const auto layer = findLayer (document, listed.layer, SourceType::synthesiser);

    if (layer.isVoid())
        return {};

    SynthPatch patch { listed.name, readParameterValues (layer["sourceSynthParams"]) };

    // Depends on the version that saved the preset, and changes the values just read in place.
    if (needsLegacyMixLevelConversion (document.getState()->getStringAttribute (stateFormat::savedWithVersion)))
        convertLegacyMixLevels (patch.params);

    // Has to run before readWaveTables, which reads the same layer.
    readEmbeddedAudio (layer, listed.file);
    patch.waveTables = readWaveTables (layer);
    return patch;
}

} // namespace halcyne
