// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/saving/EngineLoader.h"

#include "processor/TransformerProcessor.h"
#include "state/EmbeddedAudio.h"
#include "state/ModifierSample.h"
#include "state/PoolValues.h"

namespace halcyne
{

namespace
{
// Fills an engine that is already in the live patch with stored values; it doesn't make the
// engine. loadEngine() prepares the audio, opens a PatchEdit and finds the place, then sets the
// modifier and custom state, the parameters and finally the routes and the mute. The modifier
// comes early because setting its source decides whether there is a sample for the later steps to
// fill.
void loadModifier (TransformerProcessor& processor, int layer, int slot, PresetLibraryEntry& stored)
{
    const auto& modifier = processor.getPatch().findSlot (layer, slot)->modifier;
    const auto type = (ModifierType) stored.modifierSource;

    // Set even if the type stays the same, since the layer it listens to may differ. Other types
    // are set only when they change.
    if (type == ModifierType::layerOutput)
        processor.setEngineModifierLayer (layer, slot, stored.modifierSourceLayer);
    else if (type != modifier.type)
        processor.setEngineModifierSource (layer, slot, type);

    // Looked at only now, after the source has been set. Without stored audio the sample keeps
    // what it has.
    if (modifier.sample != nullptr && stored.sampleAudio.isNotEmpty())
        readModifierSample (stored, *modifier.sample);
}

/** Sets what the owner has and the pool beside it. */
void setParameters (TransformerProcessor& processor, ParameterOwner& owner, const PoolAllocation& allocation, const ParameterValues& saved)
{
    const auto values = readPoolValues (allocation, saved);
    pushPoolValues (owner, allocation, values);

    // The host parameters get the same list as the owner, so that the two agree.
    for (const auto& [slot, value] : values)
        processor.getNotifier().setParameter (processor.getHostParameters().pool (slot), value);
}

void replaceRoutes (ModulationEngine& modulation, const PoolAllocation& allocation, const std::vector<LibraryRouteRecord>& records)
{
    // Also when nothing is stored, or the old routes would go on moving the new values.
    modulation.removeRoutesInSlotRange (allocation.start, allocation.count);

    for (auto [parameter, route] : records)
    {
        route.targetSlot = allocation.slotOf (parameter);

        // A route to a parameter without a slot here is left out.
        if (route.targetSlot >= 0)
            modulation.addRoute (route);
    }
}
} // namespace

void loadEngine (TransformerProcessor& processor, int layer, int slot, PresetLibraryEntry stored)
{
    readEmbeddedAudio (stored); // takes a while, so before anything is locked

    const PatchEdit edit (processor.getNotifier());
    const auto* place = processor.getPatch().findSlot (layer, slot);

    if (place == nullptr)
        return;

    if (place->engine->acceptsModifierSource())
        loadModifier (processor, layer, slot, stored);

    // A void state means that none was stored, so the engine keeps its own.
    if (! stored.customState.isVoid())
        place->engine->setCustomState (stored.customState);

    {
        // Keeps the audio callback out until all values are in and the blocks know of the change,
        // so no block is rendered with half of them.
        const juce::ScopedLock audioLock (processor.getCallbackLock());
        auto& notifier = processor.getNotifier();
        const auto& parameters = processor.getHostParameters();

        setParameters (processor, *place->engine, place->parameterSlots, stored.parameters);
        notifier.setParameter (parameters.pool (place->mixSlot), juce::jlimit (0.0f, 1.0f, stored.mix));
        notifier.setParameter (parameters.pool (place->levelSlot), juce::jlimit (0.0f, 1.0f, stored.level));

        if (place->modifier.sample != nullptr)
            setParameters (processor, *place->modifier.sample, place->modifier.allocation, stored.sampleParameters);

        processor.getBlocks().patchChanged(); // the engine's latency may be another now
    }

    replaceRoutes (processor.getModulation(), place->parameterSlots, stored.routes);
    processor.setEngineMuted (layer, slot, stored.muted); // marks the patch as dirty
    processor.getNotifier().note (HostNotifier::latencyChanged);
}

} // namespace halcyne
