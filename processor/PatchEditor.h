// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/EngineTopology.h"

#include <functional>
#include <optional>

namespace halcyne
{

class BlockProcessor;
class HostNotifier;
class ModulationEngine;
class TransformerProcessor;

/** Changes the patch's structure while it plays.

    Each operation prepares what is new first, then changes the patch under the callback lock, so that no block
    ever sees half a change. What left the patch is retired, not freed. Bad indices change nothing.
*/
class PatchEditor
{
public:
    struct Links
    {
        TransformerProcessor& processor;
        EngineTopology& patch; // the live one, which nobody else may change
        HostNotifier& notifier;
        HostParameters& parameters;
        ModulationEngine& modulation;
        BlockProcessor& blocks;
    };

    explicit PatchEditor (const Links&);

    /** The index of the new slot, or -1. */
    int addEngine (int layer, const juce::String& id);
    bool replaceEngine (int layer, int slot, const juce::String& id);
    bool moveEngine (int layer, int from, int to);
    bool removeEngine (int layer, int slot);
    void setEngineMuted (int layer, int slot, bool);
    bool setModifier (int layer, int slot, ModifierType, int sourceLayer);

    /** The index of the new layer, or -1. */
    int addLayer();
    bool removeLayer (int layer);

    /** False, and no change, when the source's parameters don't fit into the pool. */
    bool setLayerSource (int layer, const LayerSource&);

    /** The levels that a synthesiser starts with when a layer gets one. */
    void applySynthDefaults (int layer);

    /** The patch that a new instance starts with. */
    void resetToInit();

    //==============================================================================
    Edition getEdition() const noexcept;

    /** An empty patch whose pool already holds the modulators' allocations. */
    EngineTopology makeEmptyPatch() const;

    /** A new, prepared engine; nullptr when no type has this id. */
    std::unique_ptr<AudioTransformer> makeEngine (const juce::String& id) const;

    /** A source, prepared and with an allocation in the patch's pool; nothing when there is no room for its parameters. */
    std::optional<SourceSlot> makeSource (EngineTopology&, int layer, const LayerSource&, int preferredStart = -1) const;

    /** The same for an engine's modifier. */
    std::optional<ModifierSlot>
    makeModifier (EngineTopology&, int layer, int slot, ModifierType, int sourceLayer, int preferredStart = -1) const;

    /** Puts a whole patch in place of the live one and retires that. The values are set under the callback lock,
        so that the first block already plays them. */
    void install (EngineTopology&& newPatch, const std::function<void()>& setValues);

    void setToDefaults (const PoolAllocation&);

private:
    EngineTopology makeInitPatch() const;
    void setNewEngineToDefaults (const EngineSlot&);
    void setAllToDefaults();
    void moveLayerParametersDown (int removedLayer);
    void moveListenersDown (int removedLayer);

    /** Knobs that were bound to these slots are no longer. */
    void startNewGeneration (const PoolAllocation&);

    /** Frees the allocation of something that has just left the patch, with the routes into it. */
    void freeSlots (const PoolAllocation&);
    void retire (EngineSlot&&);
    void retire (SourceSlot&&);
    void finish();

    const Links links;
};

} // namespace halcyne
