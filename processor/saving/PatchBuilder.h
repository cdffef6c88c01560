// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/EngineTopology.h"
#include "state/EngineSettings.h"
#include "state/PoolPlaces.h"
#include "state/PoolValues.h"

namespace halcyne
{

class PatchEditor;

/** Builds a new patch from saved layers, beside the live one.

    What this version doesn't know is passed over, and what it can't use is put right, so that whatever comes out
    can be played and saved again.
*/
class PatchBuilder
{
public:
    PatchBuilder (const PatchEditor&, const juce::var& topology, const juce::ValueTree& formerPlaces, bool hasLegacyMixLevels);
    ~PatchBuilder();

    /** Call it once. */
    EngineTopology build();

    /** The values of all slots that the patch uses; where a slot has two, the later one holds. */
    const PoolValues& getValues() const noexcept { return values; }

private:
    struct SavedEngine;
    struct SavedLayer;

    void readLayer (const juce::var&);
    void arrangeAllocations();

    SourceSlot makeSource (const SavedLayer&, int layer);
    ParameterValues readSourceParameters (const SavedLayer&) const;
    void readSource (const SavedLayer&, SourceSlot&);

    EngineSlot makeEngine (SavedEngine&, int layer, int slot);
    std::optional<ModifierSlot> makeModifier (SavedEngine&, int layer, int slot);

    void addValues (const PoolAllocation&, const ParameterValues&);

    const PatchEditor& editor;
    const bool hasLegacyMixLevels;
    EngineTopology patch;
    PoolPlaces places;
    std::vector<SavedLayer> layers;
    PoolValues values;
};

} // namespace halcyne
