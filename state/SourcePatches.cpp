// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/SourcePatches.h"

#include "state/LegacyState.h"
#include "state/PresetDocument.h"
#include "state/PresetManager.h"
#include "state/StateFormat.h"

namespace halcyne
{

namespace
{
/** Calls the function with the index and the object of every layer of a preset. */
template <typename Function>
void forEachLayer (const PresetDocument& document, Function&& function)
{
    const auto topology = document.hasDescription() ? document.getTopology() : juce::var();
    const auto* layers = topology["layers"].getArray();

    for (int i = 0; layers != nullptr && i < layers->size(); ++i)
        function (i, layers->getReference (i));
}

std::vector<ParticlePatch> readParticlePatches (const PresetEntry& entry)
{
    std::vector<ParticlePatch> patches;
    std::vector<int> layers;

    forEachLayer (PresetDocument::read (entry.file),
                  [&] (int index, const juce::var& layer)
                  {
                      const auto& params = layer["sourceParticleParams"];

                      if (readSourceType (layer) != SourceType::particles || ! params.isObject())
                          return;

                      const auto tablePath = layer["sourceParticleTablePath"].toString();
                      patches.push_back ({ entry.name, readParameterValues (params), tablePath });
                      layers.push_back (index);
                  });

    if (patches.size() > 1)
        for (size_t i = 0; i < patches.size(); ++i)
            patches[i].name << "  (Layer " << layers[i] + 1 << ")";

    return patches;
}

void readSynthPatches (const PresetEntry& entry, std::vector<SynthPatch>& patches)
{
    const auto document = PresetDocument::read (entry.file);

    forEachLayer (document,
                  [&] (int, const juce::var& layer)
                  {
                      const auto& params = layer["sourceSynthParams"];

                      if (readSourceType (layer) != SourceType::synthesiser || ! params.isObject())
                          return;

                      SynthPatch patch { entry.name, readParameterValues (params) };

                      if (needsLegacyMixLevelConversion (document.getState()->getStringAttribute (stateFormat::savedWithVersion)))
                          convertLegacyMixLevels (patch.params);

                      const auto& waveTables = layer["sourceSynthWaveTables"];

                      for (size_t i = 0; i < patch.waveTables.size(); ++i)
                          patch.waveTables[i] = waveTables[juce::Identifier ("osc" + juce::String (i + 1))].toString();

                      patches.push_back (std::move (patch));
                  });
}
} // namespace

std::vector<ParticlePatch> collectParticlePatches (const PresetManager& manager)
{
    std::vector<ParticlePatch> patches;

    for (const auto& entry : manager.getEntries())
        if (entry.hasParticleLayer)
            for (auto& patch : readParticlePatches (entry))
                patches.push_back (std::move (patch));

    std::stable_sort (patches.begin(),
                      patches.end(),
                      [] (const auto& a, const auto& b) { return a.name.compareNatural (b.name) < 0; });
    return patches;
}

std::vector<SynthPatch> collectSynthPatches (const PresetManager& manager)
{
    std::vector<SynthPatch> patches;

    for (const auto& entry : manager.getEntries())
        if (entry.hasSynthLayer)
            readSynthPatches (entry, patches);

    return patches;
}

//==============================================================================
template <typename Patch>
const std::vector<Patch>& SourcePatches::refresh (Cache<Patch>& cache, std::vector<Patch> (*collect) (const PresetManager&))
{
    if (const int version = manager.getListVersion(); cache.listVersion != version)
        cache = { collect (manager), version };

    return cache.patches;
}

const std::vector<ParticlePatch>& SourcePatches::getParticlePatches()
{
    return refresh (particles, collectParticlePatches);
}

const std::vector<SynthPatch>& SourcePatches::getSynthPatches()
{
    return refresh (synths, collectSynthPatches);
}

} // namespace halcyne
