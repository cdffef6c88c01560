// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/SlotNames.h"

namespace halcyne
{

namespace
{
// The index runs through one kind after another: the quotient picks the kind and the remainder the
// number in it, counted from 1. Index 0 gives "LFO 1", numModulatorsOfAKind gives "EF 1".
juce::String modulatorName (int index)
{
    constexpr const char* names[] { "LFO ", "EF ", "Macro " };
    return names[index / numModulatorsOfAKind] + juce::String (index % numModulatorsOfAKind + 1);
}
} // namespace

void nameHostParameters (const HostParameters& parameters, const ModulationEngine& modulation, const EngineTopology& patch)
{
    for (int slot = 0; slot < numPoolSlots; ++slot)
        if (! patch.getAllocator().used[(size_t) slot])
            parameters.pool (slot).setUnused();

    // Descriptor i belongs to the slot at start + i. An allocation without descriptors names
    // nothing, so the calls below need no check for an absent modifier.
    const auto nameSlots = [&] (const PoolAllocation& allocation, const juce::String& prefix) {
        for (size_t i = 0; i < allocation.descriptors.size(); ++i)
            parameters.pool (allocation.start + (int) i)
                .describe (prefix + " " + allocation.descriptors[i].displayName(), allocation.descriptors[i].defaultNormalised());
    };

    for (int i = 0; i < numModulators; ++i)
        nameSlots (modulation.getBinding (i).allocation, modulatorName (i));

    for (int i = 0; i < patch.getNumLayers(); ++i)
    {
        const auto& layer = patch.getLayer (i);
        const auto layerPrefix = "L" + juce::String (i + 1) + " ";

        // A source type that the registry has no kind for gives null, and its slots are passed
        // over.
        if (const auto* kind = SourceRegistry::findKind (layer.source.from.type))
            nameSlots (layer.source.allocation, layerPrefix + kind->hostName);

        for (const auto& engine : layer.getChain())
        {
            const auto enginePrefix = layerPrefix + engine.engine->getName();
            nameSlots (engine.parameterSlots, enginePrefix);
            nameSlots (engine.mixLevelSlots, enginePrefix);
            nameSlots (engine.modifier.allocation, enginePrefix + " Mod");
        }
    }
}

juce::String findSourceParameterId (const EngineTopology& patch, int slot)
{
    for (int i = 0; i < patch.getNumLayers(); ++i)
    {
        const auto& source = patch.getLayer (i).source;

        if (source.allocation.contains (slot))
        {
            // Descriptors count from the allocation's start: with a start of 40, slot 42 has
            // descriptor 2.
            const auto& id = source.allocation.descriptors[(size_t) (slot - source.allocation.start)].id;
            // The prefix keeps a particle parameter apart from another source's parameter with the
            // same id.
            return source.from.type == SourceType::particles ? "particles_" + id : id;
        }
    }

    return {};
}

} // namespace halcyne
