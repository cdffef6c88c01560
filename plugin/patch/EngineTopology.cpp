// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/patch/EngineTopology.h"

namespace halcyne
{

namespace
{
/** The two parameters that every engine gets beside its own. */
const std::vector<ParameterDescriptor>& frameworkDescriptors()
{
    // makeSlot() takes the first of these two slots as the mix and the one behind it as the level,
    // so their order must stay.
    static const std::vector<ParameterDescriptor> descriptors { { .id = "_mix", .name = "Mix", .defaultValue = 0.5f },
                                                                { .id = "_level", .name = "Level", .defaultValue = 0.5f } };
    return descriptors;
}

/** What a reference to a layer becomes when one is removed. */
int referenceAfterRemoval (int reference, int removedLayer) noexcept
{
    // An index above the removed one drops by one, since the layers behind the gap move up. With
    // layer 2 removed, 3 becomes 2 and 1 stays. A reference of -1 stays too, as it is below any
    // valid index.
    if (reference == removedLayer)
        return -1;

    return reference > removedLayer ? reference - 1 : reference;
}
} // namespace

EngineTopology::EngineTopology()
{
    layers.reserve (maxLayers); // adding a layer then never allocates
}

EngineSlot* EngineTopology::findSlot (int layer, int slot) noexcept
{
    return const_cast<EngineSlot*> (std::as_const (*this).findSlot (layer, slot));
}

const EngineSlot* EngineTopology::findSlot (int layer, int slot) const noexcept
{
    // The bound is the length of the chain and not the size of the array: with three engines,
    // slots 0 to 2 are found and slot 3 gives nullptr.
    return hasLayer (layer) && juce::isPositiveAndBelow (slot, getLayer (layer).numEngines)
               ? &getLayer (layer).engines[(size_t) slot]
               : nullptr;
}

bool EngineTopology::hasRoomFor (int numParameters) const noexcept
{
    return findPoolStretch (allocator, numParameters) >= 0;
}

//==============================================================================
EngineSlot EngineTopology::makeSlot (std::unique_ptr<AudioTransformer> engine, int preferredStart)
{
    EngineSlot slot;
    // The running number gives the mix and level of each engine an owner id of its own, even when
    // two engines have the same id.
    std::tie (slot.parameterSlots, slot.mixLevelSlots) = allocatePoolSlotPair (allocator,
                                                                               engine->getId(),
                                                                               engine->getParameterDescriptors(),
                                                                               "_framework_" + juce::String (nextFrameworkNumber),
                                                                               frameworkDescriptors(),
                                                                               preferredStart);

    // Without room the engine is destroyed together with the argument, and the number stays free
    // for the next try.
    if (! slot.mixLevelSlots.isValid())
        return {};

    ++nextFrameworkNumber;
    // The engine is asked here because the move on the next line leaves the pointer null.
    slot.memory = SlotMemory (engine->acceptsModifierSource() || engine->hearsSidechain());
    slot.engine = std::move (engine);
    slot.mixSlot = slot.mixLevelSlots.start;
    slot.levelSlot = slot.mixLevelSlots.start + 1;
    return slot;
}

//==============================================================================
int EngineTopology::addLayer (std::unique_ptr<ProcessorLayer>&& layer)
{
    // The caller still owns its layer after a refusal, as nothing has been moved from it yet.
    if (getNumLayers() >= maxLayers)
        return -1;

    layers.push_back (std::move (layer));
    return getNumLayers() - 1;
}

std::unique_ptr<ProcessorLayer> EngineTopology::removeLayer (int index)
{
    if (! hasLayer (index))
        return {};

    auto removed = std::move (layers[(size_t) index]);
    layers.erase (layers.begin() + index);

    for (auto& layer : layers)
    {
        // The old reference must be compared before it is rewritten, or the mark would miss the
        // layers that listened to the removed one. The |= keeps a mark that was set earlier.
        auto& source = layer->source.from;
        layer->memory.isAtSeam |= source.layer == index;
        source.layer = referenceAfterRemoval (source.layer, index);

        for (auto& slot : layer->engines)
        {
            auto& modifier = slot.modifier;
            layer->memory.isAtSeam |= modifier.layer == index;
            modifier.layer = referenceAfterRemoval (modifier.layer, index);

            // A modifier that has lost its layer is switched to none. A layer source keeps its
            // type and only has its layer set to -1.
            if (modifier.type == ModifierType::layerOutput && modifier.layer < 0)
                modifier.type = ModifierType::none;
        }
    }

    return removed;
}

int EngineTopology::appendEngine (int index, EngineSlot&& slot)
{
    // An empty slot, as makeSlot() returns it when the pool is full, is refused: places below
    // numEngines are taken to hold an engine.
    if (! hasLayer (index) || slot.engine == nullptr || getLayer (index).numEngines >= maxEnginesPerLayer)
        return -1;

    auto& layer = getLayer (index);
    layer.engines[(size_t) layer.numEngines] = std::move (slot);
    return layer.numEngines++;
}

EngineSlot EngineTopology::replaceEngine (int layer, int slot, EngineSlot&& replacement)
{
    auto* place = findSlot (layer, slot);
    // The slot that comes back still carries its pool allocations; nothing is released here. With
    // bad indices the replacement stays with the caller.
    return place != nullptr ? std::exchange (*place, std::move (replacement)) : EngineSlot {};
}

EngineSlot EngineTopology::removeEngineAt (int index, int slot)
{
    if (findSlot (index, slot) == nullptr)
        return {};

    auto& layer = getLayer (index);
    const auto place = layer.engines.begin() + slot;
    // The removed slot goes to the end of the chain and is cut off there. Taking slot 1 out of A B
    // C D gives A C D B, then the count drops to 3 and place 3 is emptied.
    std::rotate (place, place + 1, layer.engines.begin() + layer.numEngines);
    return std::exchange (layer.engines[(size_t) --layer.numEngines], {});
}

bool EngineTopology::moveEngine (int index, int from, int to)
{
    if (from == to || findSlot (index, from) == nullptr || findSlot (index, to) == nullptr)
        return false;

    const auto slots = getLayer (index).engines.begin();

    // The engines between the two places each shift by one. In A B C D, moving 0 to 2 gives B C A
    // D, and moving 2 to 0 gives C A B D.
    if (from < to)
        std::rotate (slots + from, slots + from + 1, slots + to + 1);
    else
        std::rotate (slots + to, slots + from, slots + from + 1);

    return true;
}

} // namespace halcyne
