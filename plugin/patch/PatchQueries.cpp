// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/patch/PatchQueries.h"

#include "plugin/transformer/TransformerRegistry.h"

namespace halcyne
{

namespace
{
/** An engine needs at least this many slots: its mix, its level and a few parameters. */
constexpr int slotsForSmallestEngine = 6;
} // namespace

// Only references are kept, so the topology and the notifier must outlive this object.
PatchQueries::PatchQueries (const EngineTopology& patchToRead, const HostNotifier& notifierWithLock, Edition editionToUse)
    : patch (patchToRead), notifier (notifierWithLock), edition (editionToUse)
{
}

bool PatchQueries::canAddLayer() const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());

    if (patch.getNumLayers() >= maxLayers)
        return false;

    // In the instrument edition a new layer must have room for a sample player too. The larger
    // need counts: with 40 source parameters a stretch of 40 is looked for, with none the 6 of the
    // smallest engine.
    const int sourceSlots = edition == Edition::instrument ? SourceRegistry::instance().countParameters (SourceType::sample, edition) : 0;
    return patch.hasRoomFor (juce::jmax (slotsForSmallestEngine, sourceSlots));
}

bool PatchQueries::canAddEngineSlot (int layer) const
{
    // getNumEngines() enters the same lock again below, which works because a
    // juce::CriticalSection is re-entrant. Holding it here keeps both checks on the same state of
    // the patch.
    const juce::ScopedLock structureLock (notifier.getStructureLock());

    return patch.hasLayer (layer) && getNumEngines (layer) < maxEnginesPerLayer
           && patch.hasRoomFor (slotsForSmallestEngine);
}

bool PatchQueries::canAddEngine (int layer, const juce::String& id) const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());

    if (! patch.hasLayer (layer) || getNumEngines (layer) >= maxEnginesPerLayer)
        return false;

    constexpr int mixAndLevel = 2;
    // An id that the registry doesn't know has no count, and the answer is then false. An engine
    // with 10 parameters asks for 12 slots.
    const auto numParameters = TransformerRegistry::instance().countParameters (id, edition);
    return numParameters.has_value() && patch.hasRoomFor (*numParameters + mixAndLevel);
}

bool PatchQueries::canAddModifierSample() const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());
    return patch.hasRoomFor (SourceRegistry::instance().countParameters (SourceType::sample, edition));
}

bool PatchQueries::canSetLayerSource (int layer, SourceType type) const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());

    if (! patch.hasLayer (layer))
        return false;

    const int numParameters = SourceRegistry::instance().countParameters (type, edition);
    // The search runs on an allocator of its own, in which the old source's slots are released
    // first. So a new source may count on the stretch that the old one still occupies, and the
    // live pool keeps its state.
    PoolAllocator withoutOldSource { .used = patch.getAllocator().used };
    releasePoolSlots (withoutOldSource, patch.getLayer (layer).source.allocation);
    // A source without parameters needs no stretch, so it fits even when the pool is full.
    return numParameters == 0 || findPoolStretch (withoutOldSource, numParameters) >= 0;
}

int PatchQueries::getNumLayers() const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());
    return patch.getNumLayers();
}

int PatchQueries::getNumEngines (int layer) const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());
    return patch.hasLayer (layer) ? patch.getLayer (layer).numEngines : 0;
}

LayerSource PatchQueries::getLayerSource (int layer) const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());
    // A bad index reads like a default source: the plugin input, with layer and oscillator at -1.
    return patch.hasLayer (layer) ? patch.getLayer (layer).source.from : LayerSource {};
}

bool PatchQueries::layerHasSource (int layer, SourceType type) const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());

    if (! patch.hasLayer (layer))
        return false;

    const auto& source = patch.getLayer (layer).source;
    // The type alone is not enough: a source whose object or allocation is absent gives false,
    // even when the kind matches.
    return source.from.type == type && source.object != nullptr && source.allocation.isValid();
}

juce::String PatchQueries::getLayerSourceLevelParamId (int layer) const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());
    // A bad layer and a source without a "level" parameter both end as a negative slot, and so as
    // an empty text.
    const int slot = patch.hasLayer (layer) ? patch.getLayer (layer).source.allocation.slotOf ("level") : -1;
    return slot >= 0 ? makePoolParameterId (slot) : juce::String();
}

template <typename Result, typename Query>
Result PatchQueries::askSlot (int layer, int slot, Result fallback, Query&& query) const
{
    // The lookup and the query share one lock, so the slot can't be replaced between them. The
    // result is built before the lock is let go.
    const juce::ScopedLock structureLock (notifier.getStructureLock());
    const auto* place = patch.findSlot (layer, slot);
    return place != nullptr ? Result (query (*place)) : fallback;
}

AudioTransformer* PatchQueries::getEngine (int layer, int slot) const
{
    // The result type is spelled out because it can't be deduced from nullptr; the same goes for
    // the {} fallbacks below. The slot keeps the ownership, and the lock covers only the lookup,
    // not later use of the pointer.
    return askSlot<AudioTransformer*> (layer, slot, nullptr, [] (const EngineSlot& s) { return s.engine.get(); });
}

juce::String PatchQueries::getEngineId (int layer, int slot) const
{
    // The engine pointer is used unchecked, here and in the queries below. That relies on
    // findSlot() giving only places inside the chain, and on those holding an engine.
    return askSlot<juce::String> (layer, slot, {}, [] (const EngineSlot& s) { return s.engine->getId(); });
}

juce::String PatchQueries::getEngineName (int layer, int slot) const
{
    return askSlot<juce::String> (layer, slot, {}, [] (const EngineSlot& s) { return s.engine->getName(); });
}

juce::Colour PatchQueries::getEngineColour (int layer, int slot) const
{
    const juce::Colour noEngine (0xff808080);
    return askSlot (layer, slot, noEngine, [] (const EngineSlot& s) { return s.engine->getColour(); });
}

bool PatchQueries::engineAcceptsModifier (int layer, int slot) const
{
    return askSlot (layer, slot, false, [] (const EngineSlot& s) { return s.engine->acceptsModifierSource(); });
}

bool PatchQueries::engineWantsFullVisualiser (int layer, int slot) const
{
    return askSlot (layer, slot, false, [] (const EngineSlot& s) { return s.engine->wantsFullVisualiserArea(); });
}

bool PatchQueries::isEngineMuted (int layer, int slot) const
{
    return askSlot (layer, slot, false, [] (const EngineSlot& s) { return s.muted; });
}

ModifierType PatchQueries::getEngineModifierSourceType (int layer, int slot) const
{
    return askSlot (layer, slot, ModifierType::none, [] (const EngineSlot& s) { return s.modifier.type; });
}

int PatchQueries::getEngineModifierSourceLayer (int layer, int slot) const
{
    // -1 stands for a bad index as well as for a modifier that refers to no layer.
    return askSlot (layer, slot, -1, [] (const EngineSlot& s) { return s.modifier.layer; });
}

bool PatchQueries::engineHasModifierSample (int layer, int slot) const
{
    // The player and its parameters must both be there.
    return askSlot (
        layer, slot, false, [] (const EngineSlot& s) { return s.modifier.sample != nullptr && s.modifier.allocation.isValid(); });
}

juce::String PatchQueries::getEngineMixParamId (int layer, int slot) const
{
    return askSlot<juce::String> (layer, slot, {}, [] (const EngineSlot& s) { return makePoolParameterId (s.mixSlot); });
}

juce::String PatchQueries::getEngineLevelParamId (int layer, int slot) const
{
    return askSlot<juce::String> (layer, slot, {}, [] (const EngineSlot& s) { return makePoolParameterId (s.levelSlot); });
}

PoolAllocation PatchQueries::getEngineParamRun (int layer, int slot) const
{
    return askSlot<PoolAllocation> (layer, slot, {}, [] (const EngineSlot& s) { return s.parameterSlots; });
}

const std::vector<TransformerInfo>& PatchQueries::getAvailableTransformers() const
{
    // This needs no structure lock, as it reads the registry and nothing of the patch.
    return TransformerRegistry::instance().getInfos();
}

bool PatchQueries::hasLoadedSampleAudio() const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());

    for (int i = 0; i < patch.getNumLayers(); ++i)
    {
        const auto& layer = patch.getLayer (i);

        if (layer.source.object != nullptr && layer.source.object->hasLoadedAudio())
            return true;

        // This runs over the whole array and not just the chain; a place without a modifier sample
        // is passed over by the null check. Muted engines count as well, since their audio belongs
        // to the patch too.
        for (const auto& slot : layer.engines)
            if (slot.modifier.sample != nullptr && slot.modifier.sample->hasLoadedAudio())
                return true;
    }

    return false;
}

} // namespace halcyne
