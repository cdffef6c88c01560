// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PoolPlaces.h"

#include "plugin/services/StateValues.h"

namespace halcyne
{

// Assigns stretches of pool slots to the allocations of a patch. Callers add every allocation
// under its key, call arrange once, and then ask getStart for each place. Arranging first tries
// the former places and then free stretches; if anything is left over, all former places are given
// up and the free stretches are packed one by one. The slots in the given allocator are never
// handed out. The static write produces the element that a later instance reads its former places
// from.
PoolPlaces::PoolPlaces (const PoolAllocator& allocator, const juce::ValueTree& formerPlacesToUse)
    : taken (allocator), formerPlaces (formerPlacesToUse)
{
}

juce::ValueTree PoolPlaces::write (const EngineTopology& patch)
{
    juce::ValueTree element (elementType);

    // Something without a place has a negative start and is left out, which add later reads as no
    // former place.
    const auto add = [&] (const juce::String& key, int start) {
        if (start >= 0)
            element.setProperty (key, start, nullptr);
    };

    for (int layer = 0; layer < patch.getNumLayers(); ++layer)
    {
        add (sourceKey (layer), patch.getLayer (layer).source.allocation.start);

        for (int slot = 0; slot < patch.getLayer (layer).numEngines; ++slot)
        {
            const auto& engine = *patch.findSlot (layer, slot);
            // The engine's parameters lie directly before its mix and level slots: with 10
            // parameters and the mix at 30, the run starts at 20.
            add (engineKey (layer, slot), engine.mixLevelSlots.start - engine.parameterSlots.count);
            add (sampleKey (layer, slot), engine.modifier.allocation.start);
        }
    }

    return element;
}

//==============================================================================
void PoolPlaces::add (const juce::String& key, int numSlots)
{
    const int formerStart = readInt (formerPlaces[key], -1);

    // An allocation without slots isn't kept, so getStart answers -1 for its key.
    if (numSlots > 0)
        allocations.push_back ({ key, numSlots, juce::isPositiveAndBelow (formerStart, numPoolSlots) ? formerStart : -1 });
}

void PoolPlaces::arrange()
{
    if (! placeAll())
        packAll();
}

bool PoolPlaces::placeAll()
{
    // A copy, so that a failed attempt leaves the taken slots as they were for packAll.
    auto used = taken.used;

    const auto place = [&] (Run& allocation, bool atFormerStart) {
        allocation.start = findPoolStretch ({ .used = used }, allocation.numSlots, allocation.formerStart);

        if (atFormerStart && allocation.start != allocation.formerStart)
            allocation.start = -1;

        if (allocation.start >= 0)
            std::fill_n (used.begin() + allocation.start, allocation.numSlots, true);
    };

    // Former places are served before the rest, or an allocation without one could settle on a
    // place that a later one is to return to.
    for (auto& allocation : allocations)
        place (allocation, true);

    for (auto& allocation : allocations)
        if (allocation.start < 0)
            place (allocation, false);

    return std::all_of (allocations.begin(), allocations.end(), [] (const Run& allocation) { return allocation.start >= 0; });
}

/** The modulators' slots split the pool in two. Once the first part is as full as it can be, the other one holds the rest,
    if any arrangement does. */
void PoolPlaces::packAll()
{
    for (auto& allocation : allocations)
        allocation.start = -1;

    // Goes through the free stretches from the lowest up. Each takes what it can from the
    // allocations that are still unplaced.
    for (auto end = taken.used.begin(); end != taken.used.end();)
    {
        const auto start = std::find (end, taken.used.end(), false);
        end = std::find (start, taken.used.end(), true);
        fillStretch ((int) (start - taken.used.begin()), (int) (end - start));
    }
}

/** Places those allocations that together leave the least of a free stretch. */
void PoolPlaces::fillStretch (int start, int length)
{
    std::vector<Run*> lastOfSum ((size_t) length + 1); // the one that completes so many slots
    int filled = 0;

    for (auto& allocation : allocations)
    {
        // Sums run downwards, so that an allocation can't build on a sum it has just completed
        // itself and be counted twice.
        for (int sum = length; allocation.start < 0 && sum >= allocation.numSlots; --sum)
        {
            const int rest = sum - allocation.numSlots;

            // The first allocation to complete a sum keeps it. The way back depends on this, as it
            // then meets ever earlier allocations and none twice.
            if (lastOfSum[(size_t) sum] == nullptr && (rest == 0 || lastOfSum[(size_t) rest] != nullptr))
            {
                lastOfSum[(size_t) sum] = &allocation;
                filled = juce::jmax (filled, sum);
            }
        }
    }

    // Walks back from the fullest sum. For a length of 10 and sizes 6, 5 and 4, the 4 completes 10
    // and goes to start + 6, then the 6 goes to start; the 5 waits for another stretch.
    while (filled > 0)
    {
        auto& allocation = *lastOfSum[(size_t) filled];
        filled -= allocation.numSlots;
        allocation.start = start + filled;
    }
}

int PoolPlaces::getStart (const juce::String& key) const
{
    const auto found = std::find_if (allocations.begin(), allocations.end(), [&] (const Run& allocation) { return allocation.key == key; });
    return found != allocations.end() ? found->start : -1;
}

} // namespace halcyne
