// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PoolPlaces.h"

#include "plugin/services/StateValues.h"

namespace halcyne
{

PoolPlaces::PoolPlaces (const PoolAllocator& allocator, const juce::ValueTree& formerPlacesToUse)
    : taken (allocator), formerPlaces (formerPlacesToUse)
{
}

juce::ValueTree PoolPlaces::write (const EngineTopology& patch)
{
    juce::ValueTree element (elementType);

    const auto add = [&] (const juce::String& key, int start)
    {
        if (start >= 0)
            element.setProperty (key, start, nullptr);
    };

    for (int layer = 0; layer < patch.getNumLayers(); ++layer)
    {
        add (sourceKey (layer), patch.getLayer (layer).source.run.start);

        for (int slot = 0; slot < patch.getLayer (layer).numEngines; ++slot)
        {
            const auto& engine = *patch.findSlot (layer, slot);
            add (engineKey (layer, slot), engine.mixLevelRun.start - engine.parameterRun.count);
            add (sampleKey (layer, slot), engine.modifier.run.start);
        }
    }

    return element;
}

//==============================================================================
void PoolPlaces::add (const juce::String& key, int numSlots)
{
    const int formerStart = readInt (formerPlaces[key], -1);

    if (numSlots > 0)
        runs.push_back ({ key, numSlots, juce::isPositiveAndBelow (formerStart, numPoolSlots) ? formerStart : -1 });
}

void PoolPlaces::arrange()
{
    if (placeAll())
        return;

    // The modulators' slots lie in the midst of the pool, so a large run may find no room behind small ones.
    std::stable_sort (runs.begin(), runs.end(), [] (const Run& a, const Run& b) { return a.numSlots > b.numSlots; });
    placeAll();
}

bool PoolPlaces::placeAll()
{
    auto used = taken.used;

    const auto place = [&] (Run& run, bool atFormerStart)
    {
        run.start = findPoolStretch ({ .used = used }, run.numSlots, run.formerStart);

        if (atFormerStart && run.start != run.formerStart)
            run.start = -1;

        if (run.start >= 0)
            std::fill_n (used.begin() + run.start, run.numSlots, true);
    };

    for (auto& run : runs)
        place (run, true);

    for (auto& run : runs)
        if (run.start < 0)
            place (run, false);

    return std::all_of (runs.begin(), runs.end(), [] (const Run& run) { return run.start >= 0; });
}

int PoolPlaces::getStart (const juce::String& key) const
{
    const auto found = std::find_if (runs.begin(), runs.end(), [&] (const Run& run) { return run.key == key; });
    return found != runs.end() ? found->start : -1;
}

} // namespace halcyne
