// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/EngineTopology.h"

#include <juce_data_structures/juce_data_structures.h>

namespace halcyne
{

/** Finds a place in the parameter pool for every allocation of a patch that is rebuilt.

    Saved patches say where the allocations were, so that a host's automation lanes keep driving the same knobs.
    All other allocations go to the lowest stretch that fits. Where one would find no room that way, all are packed anew.
*/
class PoolPlaces
{
public:
    /** The allocator holds what is taken already; the element may be invalid. */
    PoolPlaces (const PoolAllocator&, const juce::ValueTree& formerPlaces);

    static constexpr const char* elementType = "PoolRuns";

    /** The element that says where the runs of this patch are. */
    static juce::ValueTree write (const EngineTopology&);

    /** What the allocations go by. */
    static juce::String sourceKey (int layer) { return "L" + juce::String (layer); }
    static juce::String engineKey (int layer, int slot) { return sourceKey (layer) + "E" + juce::String (slot); }
    static juce::String sampleKey (int layer, int slot) { return engineKey (layer, slot) + "S"; }

    void add (const juce::String& key, int numSlots);

    /** Call it when all allocations are known. */
    void arrange();

    /** Where the allocation starts; -1 when there is no room for it. */
    int getStart (const juce::String& key) const;

private:
    struct Run
    {
        juce::String key;
        int numSlots;
        int formerStart;
        int start = -1;
    };

    bool placeAll();
    void packAll();
    void fillStretch (int start, int length);

    const PoolAllocator taken;
    const juce::ValueTree formerPlaces;
    std::vector<Run> allocations;
};

} // namespace halcyne
