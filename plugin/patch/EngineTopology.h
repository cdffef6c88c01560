// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/HostParameters.h"
#include "plugin/patch/SoundMemory.h"
#include "plugin/patch/SourceRegistry.h"
#include "plugin/transformer/AudioTransformer.h"

#include <span>

namespace halcyne
{

/** Where an engine's second signal comes from. The numbers are part of the saved patch. */
enum class ModifierType
{
    none = 0,
    pluginInput = 1,
    sidechain = 2,
    sample = 3,
    layerOutput = 4
};

inline constexpr int numModifierTypes = 5;

/** What a layer takes its audio from. */
struct LayerSource
{
    SourceType type = SourceType::pluginInput;
    int layer = -1;      // for the output or an oscillator of another layer
    int oscillator = -1; // 0..2

    bool operator== (const LayerSource&) const = default;
};

/** A layer's source with its object, where the type has one, and the allocation of its parameters. */
struct SourceSlot
{
    LayerSource from {};
    std::unique_ptr<AudioSource> object {};
    PoolAllocation allocation {};

    /** What a saved patch says of a source that can't be made here. It is written back when the patch is saved. */
    juce::NamedValueSet unread {};
};

/** An engine's second signal; a sample has a player and an allocation of its own. */
struct ModifierSlot
{
    ModifierType type = ModifierType::none;
    int layer = -1; // for the output of another layer
    std::unique_ptr<AudioSource> sample {};
    PoolAllocation allocation {};
    juce::NamedValueSet unread {}; // as in a SourceSlot
};

/** One engine of a layer with its pool allocations, its mix and level and its modifier. */
struct EngineSlot
{
    std::unique_ptr<AudioTransformer> engine {};
    PoolAllocation parameterSlots {};
    PoolAllocation mixLevelSlots {};
    int mixSlot = -1;
    int levelSlot = -1;
    bool muted = false;
    ModifierSlot modifier {};

    SlotMemory memory {};

    std::array<const PoolAllocation*, 3> getAllocations() const noexcept
    {
        return { &parameterSlots, &mixLevelSlots, &modifier.allocation };
    }
};

/** One layer: its source and its chain of engines. */
struct ProcessorLayer
{
    SourceSlot source {};
    std::array<EngineSlot, maxEnginesPerLayer> engines {};
    int numEngines = 0;
    LayerMemory memory {};

    /** The slots that hold an engine. */
    std::span<EngineSlot> getChain() noexcept { return { engines.data(), (size_t) numEngines }; }
    std::span<const EngineSlot> getChain() const noexcept { return { engines.data(), (size_t) numEngines }; }
};

/** The patch: up to eight layers and the book-keeping of the parameter pool.

    Making a slot or a source takes pool slots and memory and needs no lock but the structure lock; putting it into
    the patch and taking it out only moves things, and is done under the callback lock while the patch is live.
    Operations refuse bad indices with -1, an empty result or false and then leave everything as it was.
*/
class EngineTopology
{
public:
    EngineTopology();

    int getNumLayers() const noexcept { return (int) layers.size(); }
    bool hasLayer (int layer) const noexcept { return juce::isPositiveAndBelow (layer, getNumLayers()); }

    ProcessorLayer& getLayer (int layer) noexcept { return *layers[(size_t) layer]; }
    const ProcessorLayer& getLayer (int layer) const noexcept { return *layers[(size_t) layer]; }

    /** nullptr for bad indices or an empty slot. */
    EngineSlot* findSlot (int layer, int slot) noexcept;
    const EngineSlot* findSlot (int layer, int slot) const noexcept;

    /** True when an allocation of so many parameters would find a place. */
    bool hasRoomFor (int numParameters) const noexcept;

    PoolAllocator& getAllocator() noexcept { return allocator; }
    const PoolAllocator& getAllocator() const noexcept { return allocator; }

    //==============================================================================
    /** A slot around the engine, with an allocation for its parameters and, behind it, one for its mix and level.
        It holds no engine when the pool has no room. */
    EngineSlot makeSlot (std::unique_ptr<AudioTransformer>, int preferredStart = -1);

    //==============================================================================
    /** The index of the new layer, or -1 when there are eight. */
    int addLayer (std::unique_ptr<ProcessorLayer>&&);

    /** Takes a layer out and puts right what the others say of their source and modifier layers. */
    std::unique_ptr<ProcessorLayer> removeLayer (int layer);

    /** The index of the slot, or -1 when the layer is full. */
    int appendEngine (int layer, EngineSlot&&);

    /** Puts a slot in place of another and returns that one. */
    EngineSlot replaceEngine (int layer, int slot, EngineSlot&&);

    /** Takes a slot out of the chain; the later ones move up. */
    EngineSlot removeEngineAt (int layer, int slot);

    /** Engines keep their pool allocations on the way. */
    bool moveEngine (int layer, int from, int to);

private:
    std::vector<std::unique_ptr<ProcessorLayer>> layers;
    PoolAllocator allocator;
    int nextFrameworkNumber = 0;
};

} // namespace halcyne
