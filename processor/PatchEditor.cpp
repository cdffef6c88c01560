// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/PatchEditor.h"

#include "engines/dynamics/gate/NoiseGateTransformer.h"
#include "processor/TransformerProcessor.h"

namespace halcyne
{

namespace
{
// Carries out the edits to a patch that may be playing. An edit opens a PatchEdit, makes engines
// or sources and finds them pool slots before it takes the audio lock, then swaps them in under a
// short LiveChange. What came out loses its modulation routes and its slots, and its objects go to
// the processor's retire(). Edits of the structure end in finish(), while install() exchanges the
// whole topology in one step.
constexpr float newEngineMix = 0.5f;
// Normalised, like the other values given to setParameter(): 0.5 is the middle of the parameter's
// travel, not a gain.
constexpr float newEngineLevel = 0.5f;

bool isPossibleSource (const EngineTopology& patch, const LayerSource& source) noexcept
{
    constexpr int numOscillators = 3;

    if (! juce::isPositiveAndBelow ((int) source.type, numSourceTypes))
        return false;

    const bool needsLayer = source.type == SourceType::layerOutput || source.type == SourceType::synthOscillator;
    const bool needsOscillator = source.type == SourceType::synthOscillator;
    // The layer counts only for the two types that read one, and the oscillator, 0 to 2, only for
    // synthOscillator. For other types these fields may hold anything.
    return (! needsLayer || patch.hasLayer (source.layer))
           && (! needsOscillator || juce::isPositiveAndBelow (source.oscillator, numOscillators));
}

/** The moment in which the live patch changes. No block plays meanwhile, and the next one knows of it. The seam in the
    sound of the layer that changes is hidden; all others go on as they were. */
class LiveChange
{
public:
    // The lock is taken in the initialiser list, so it is already held when the seam is marked
    // below. The default of -1 names no layer, and then no seam is marked.
    explicit LiveChange (const PatchEditor::Links& links, int changingLayer = -1)
        : blocks (links.blocks), audioLock (links.processor.getCallbackLock())
    {
        if (links.patch.hasLayer (changingLayer))
            links.patch.getLayer (changingLayer).memory.isAtSeam = true;
    }

    // A destructor's body runs before its members go, so the news is given with the lock still
    // held, and no block can start between the change and the news.
    ~LiveChange() { blocks.patchChanged(); }

private:
    BlockProcessor& blocks;
    // JUCE's wrappers hold this lock around the audio callback, so keep the scope of a LiveChange
    // down to the change itself.
    const juce::ScopedLock audioLock;
};
} // namespace

PatchEditor::PatchEditor (const Links& linksToUse) : links (linksToUse) {}

//==============================================================================
int PatchEditor::addEngine (int layer, const juce::String& id)
{
    const PatchEdit edit (links.notifier); // also keeps the host from preparing for another rate meanwhile
    // Making and preparing an engine can allocate and take time, so it comes before the audio
    // lock.
    auto engine = makeEngine (id);

    if (engine == nullptr)
        return -1;

    auto& patch = links.patch;
    links.processor.markDirty();

    if (! patch.hasLayer (layer) || patch.getLayer (layer).numEngines >= maxEnginesPerLayer)
        return -1;

    auto slot = patch.makeSlot (std::move (engine));

    // A slot that comes back without its engine means that none could be made. The patch's chains
    // are still as they were.
    if (slot.engine == nullptr)
        return -1;

    // Set before the engine joins the chain, so that its first block doesn't play with values that
    // an earlier owner left in these pool parameters.
    setNewEngineToDefaults (slot);
    int index = -1;

    {
        const LiveChange change (links, layer);
        index = patch.appendEngine (layer, std::move (slot));
    }

    finish();
    return index;
}

bool PatchEditor::replaceEngine (int layer, int slot, const juce::String& id)
{
    const PatchEdit edit (links.notifier);
    auto engine = makeEngine (id);

    if (engine == nullptr)
        return false;

    auto& patch = links.patch;

    // Checked before makeSlot(), so that a wrong place takes no pool slots.
    if (patch.findSlot (layer, slot) == nullptr)
        return false;

    // The old engine still holds its allocations, so the new one never takes over its automation.
    auto replacement = patch.makeSlot (std::move (engine));

    if (replacement.engine == nullptr)
        return false;

    setNewEngineToDefaults (replacement);
    // Declared outside the block below, so that the old engine outlives the lock and is dealt with
    // once audio can run again.
    EngineSlot old;

    {
        const LiveChange change (links, layer);
        old = patch.replaceEngine (layer, slot, std::move (replacement));
    }

    retire (std::move (old));
    finish();
    return true;
}

bool PatchEditor::moveEngine (int layer, int from, int to)
{
    const PatchEdit edit (links.notifier);

    {
        const LiveChange change (links, layer);

        if (! links.patch.moveEngine (layer, from, to))
            return false;

        // Another order changes what the engines are fed, so the whole layer drops its history,
        // not just the engine that moved. Places without an engine are marked as new too.
        for (auto& slot : links.patch.getLayer (layer).engines)
        {
            if (slot.engine != nullptr)
                slot.engine->reset();

            slot.memory.isNew = true;
        }
    }

    finish();
    return true;
}

bool PatchEditor::removeEngine (int layer, int slot)
{
    const PatchEdit edit (links.notifier);
    auto& patch = links.patch;

    if (patch.findSlot (layer, slot) == nullptr)
        return false;

    if (! links.processor.isInstrument() && patch.getLayer (layer).numEngines <= 1)
        return false; // a layer of the effect always has an engine

    EngineSlot removed;

    {
        const LiveChange change (links, layer);
        removed = patch.removeEngineAt (layer, slot);
    }

    retire (std::move (removed));
    finish();
    return true;
}

void PatchEditor::setEngineMuted (int layer, int slot, bool shouldBeMuted)
{
    const PatchEdit edit (links.notifier);

    if (auto* place = links.patch.findSlot (layer, slot))
    {
        {
            // Muting leaves the chain as it is, so the plain lock will do: no seam is marked and
            // no change of topology is announced.
            const juce::ScopedLock audioLock (links.processor.getCallbackLock());
            place->muted = shouldBeMuted;
        }

        links.processor.markDirty();
    }
}

bool PatchEditor::setModifier (int layer, int slot, ModifierType type, int sourceLayer)
{
    const PatchEdit edit (links.notifier);
    auto& patch = links.patch;
    auto* place = patch.findSlot (layer, slot);

    // The source layer is checked only for layerOutput; the other types ignore it.
    if (place == nullptr || ! juce::isPositiveAndBelow ((int) type, numModifierTypes)
        || (type == ModifierType::layerOutput && ! patch.hasLayer (sourceLayer)))
        return false;

    // Choosing a sample again keeps the present one, along with its parameters and routes.
    if (type == ModifierType::sample && place->modifier.type == ModifierType::sample)
        return true;

    auto modifier = makeModifier (patch, layer, slot, type, sourceLayer);

    if (! modifier.has_value())
        return false;

    // A type other than sample has an empty allocation, for which this does nothing. A sample gets
    // slots apart from those of the old modifier, which is still in place.
    setToDefaults (modifier->allocation);

    {
        const LiveChange change (links, layer);
        // From here on the local variable holds the old modifier, and that is what the lines below
        // free and retire.
        std::swap (place->modifier, *modifier);
    }

    freeSlots (modifier->allocation);
    links.processor.retire (std::move (modifier->sample));
    finish();
    return true;
}

//==============================================================================
int PatchEditor::addLayer()
{
    const PatchEdit edit (links.notifier);
    auto& patch = links.patch;

    if (patch.getNumLayers() >= maxLayers)
        return -1;

    auto layer = std::make_unique<ProcessorLayer>();

    if (links.processor.isInstrument())
    {
        // The layer isn't in the patch yet, so its source is made for the number it will get: with
        // two layers present, that is 2.
        auto source = makeSource (patch, patch.getNumLayers(), { SourceType::sample });

        if (! source.has_value())
            return -1;

        setToDefaults (source->allocation);
        layer->source = std::move (*source);
    }

    int index = -1;

    {
        const LiveChange change (links);
        index = patch.addLayer (std::move (layer));
    }

    finish();
    return index;
}

bool PatchEditor::removeLayer (int index)
{
    const PatchEdit edit (links.notifier);
    auto& patch = links.patch;

    // A patch keeps at least one layer.
    if (patch.getNumLayers() < 2 || ! patch.hasLayer (index))
        return false;

    std::unique_ptr<ProcessorLayer> removed;

    {
        const LiveChange change (links);
        // These four steps share one lock. A block between them would find layers that have moved
        // down beside levels and listeners that have not, and would play a layer with its
        // neighbour's settings.
        removed = patch.removeLayer (index);
        links.blocks.layerWasRemoved (index, *removed);
        moveLayerParametersDown (index);
        moveListenersDown (index);
    }

    for (auto& slot : removed->engines)
        retire (std::move (slot));

    retire (std::move (removed->source));
    finish();
    return true;
}

// Removing layer 1 copies the values of layer 2 to 1, of 3 to 2 and so on through all layer
// numbers, used or not. The last one gets its defaults.
void PatchEditor::moveLayerParametersDown (int removedLayer)
{
    const auto& parameters = links.parameters;

    const auto take = [&] (juce::AudioParameterFloat* target, juce::AudioParameterFloat* next) {
        // AudioParameterFloat makes the getters of the normalised value private; through the base
        // class they are public.
        juce::AudioProcessorParameter& parameter = *target;
        links.notifier.setParameter (parameter,
                                     next != nullptr ? static_cast<juce::AudioProcessorParameter*> (next)->getValue()
                                                     : parameter.getDefaultValue());
    };

    // Goes upwards, so that each layer's values are read before they are overwritten.
    for (int i = removedLayer; i < maxLayers; ++i)
    {
        const auto next = i + 1 < maxLayers ? parameters.layer (i + 1) : HostParameters::LayerParameters {};
        take (parameters.layer (i).inputLevel, next.inputLevel);
        take (parameters.layer (i).outputLevel, next.outputLevel);
        take (parameters.layer (i).pan, next.pan);
    }
}

/** Followers and gates name what they listen to in the same way: the input, a layer or the sidechain. Those that listened to
    the removed layer go back to the input. */
void PatchEditor::moveListenersDown (int removedLayer)
{
    // The choices number the input first and the layers right after it, so layer 0 stands at
    // inputSource + 1.
    const int removed = EnvelopeFollower::inputSource + 1 + removedLayer;

    const auto move = [&] (const PoolAllocation& allocation, auto sourceParameter) {
        const auto& choices = allocation.descriptors[(size_t) sourceParameter];
        auto& parameter = links.parameters.pool (allocation.start + (int) sourceParameter);
        const int source = juce::roundToInt (choices.fromNormalised (parameter.get()));

        // When layer 1 goes, a listener to layer 1 returns to the input, one to layer 2 is set to
        // layer 1, and one to layer 0 stays. The sidechain's number is fixed and must not be
        // shifted with the layers.
        if (source >= removed && source != EnvelopeFollower::sidechainSource)
            links.notifier.setParameter (parameter, choices.toNormalised (source == removed ? EnvelopeFollower::inputSource : source - 1));
    };

    // Modulators are numbered kind by kind, so the followers fill one unbroken run.
    constexpr int firstFollower = (int) ModulationKind::envelopeFollower * numModulatorsOfAKind;

    for (int i = firstFollower; i < firstFollower + numModulatorsOfAKind; ++i)
        move (links.modulation.getBinding (i).allocation, EnvelopeFollower::Parameter::source);

    for (int i = 0; i < links.patch.getNumLayers(); ++i)
        for (const auto& slot : links.patch.getLayer (i).getChain())
            if (slot.engine->getId() == NoiseGateTransformer::typeId)
                move (slot.parameterSlots, NoiseGateTransformer::Parameter::detectorSource);
}

bool PatchEditor::setLayerSource (int index, const LayerSource& wanted)
{
    const PatchEdit edit (links.notifier);
    auto& patch = links.patch;

    if (! patch.hasLayer (index) || ! isPossibleSource (patch, wanted))
        return false;

    auto& layer = patch.getLayer (index);

    // A type that the registry doesn't know goes on to be made anew, since the same type may now
    // name another layer or oscillator.
    if (layer.source.from.type == wanted.type && SourceRegistry::findKind (wanted.type) != nullptr)
        return true; // the same source goes on

    // The old allocation counts as free for the new source; it is taken again when that one still doesn't fit.
    const auto oldSlots = layer.source.allocation;
    releasePoolSlots (patch.getAllocator(), oldSlots);
    auto source = makeSource (patch, index, wanted);

    if (! source.has_value())
    {
        // makeSource() gives nothing only when it got no slots, so the old start is still free and
        // can be asked for again.
        allocatePoolSlots (patch.getAllocator(), oldSlots.owner, oldSlots.descriptors, oldSlots.start);
        return false;
    }

    {
        const LiveChange change (links, index);
        // Done under the lock, unlike for a new engine: the new source may have been given the
        // very slots that the old one plays from until the swap.
        setToDefaults (source->allocation);
        std::swap (layer.source, *source);
    }

    // freeSlots() won't do here. The old slots were released above and may already belong to the
    // new source, so only their routes and their generation are dealt with.
    links.modulation.removeRoutesInSlotRange (oldSlots.start, oldSlots.count);
    startNewGeneration (oldSlots);
    links.processor.retire (std::move (source->object));
    finish();
    return true;
}

void PatchEditor::applySynthDefaults (int index)
{
    const PatchEdit edit (links.notifier);

    if (! links.patch.hasLayer (index))
        return;

    const auto& source = links.patch.getLayer (index).source;

    // Start values are in the parameter's own units and are matched by id; an id that the source
    // lacks is skipped. The descriptor's index is the distance from the start: slot 130 of an
    // allocation at 128 uses descriptor 2.
    for (const auto& [id, value] : SourceRegistry::instance().getStartValues (source.from.type))
        if (const int slot = source.allocation.slotOf (id); slot >= 0)
            links.notifier.setParameter (links.parameters.pool (slot),
                                         source.allocation.descriptors[(size_t) (slot - source.allocation.start)].toNormalised (value));
}

//==============================================================================
void PatchEditor::resetToInit()
{
    const PatchEdit edit (links.notifier);
    // The steps below mark the patch as dirty, finish() among them.
    const TransformerProcessor::DirtySuspension suspension (links.processor);

    // install() removes no routes, and old ones would point at slots that then have other owners.
    links.modulation.clearRoutes();

    // The defaults are passed as a function because setAllToDefaults() walks the live patch's
    // allocations, which are the new ones only after the swap.
    install (makeInitPatch(), [this] { setAllToDefaults(); });
    applySynthDefaults (0);
    links.processor.getPresetManager().selectPresetByName (initPresetName);
    links.processor.getPresetManager().setCurrentPresetFile ({});
    links.processor.markClean();
    links.notifier.note (HostNotifier::patchChanged);
}

Edition PatchEditor::getEdition() const noexcept
{
    return links.processor.getEdition();
}

EngineTopology PatchEditor::makeEmptyPatch() const
{
    EngineTopology patch;
    auto& allocator = patch.getAllocator();

    // The modulators stay when a patch is exchanged, so their slots are reserved at the same
    // places before a layer or an engine can take them.
    for (int i = 0; i < numModulators; ++i)
        if (const auto& allocation = links.modulation.getBinding (i).allocation; allocation.isValid())
            allocatePoolSlots (allocator, allocation.owner, allocation.descriptors, allocation.start);

    return patch;
}

EngineTopology PatchEditor::makeInitPatch() const
{
    auto patch = makeEmptyPatch();
    auto layer = std::make_unique<ProcessorLayer>();

    if (links.processor.isInstrument())
        if (auto source = makeSource (patch, 0, { SourceType::synthesiser }))
            layer->source = std::move (*source);

    // The source goes in while the layer is still in hand; the engine follows afterwards, because
    // appendEngine() finds its layer by index.
    patch.addLayer (std::move (layer));

    if (! links.processor.isInstrument())
        if (auto engine = makeEngine ("lpf"))
            patch.appendEngine (0, patch.makeSlot (std::move (engine)));

    return patch;
}

std::unique_ptr<AudioTransformer> PatchEditor::makeEngine (const juce::String& id) const
{
    auto engine = TransformerRegistry::instance().createTransformer (id, getEdition());

    // Prepared for the longest run, not for the host's block: a block of 1000 samples arrives in
    // pieces of at most 256.
    if (engine != nullptr)
        engine->prepare (links.processor.getPreparationRate(), maxRunLength);

    return engine;
}

// An empty result means that the parameters found no room in the pool. A type without a kind in
// the registry is no failure: its slot merely names where the sound comes from, with no object and
// no parameters.
std::optional<SourceSlot>
PatchEditor::makeSource (EngineTopology& patch, int layer, const LayerSource& from, int preferredStart) const
{
    SourceSlot source { .from = from };
    const auto* kind = SourceRegistry::findKind (from.type);

    if (kind == nullptr)
        return source;

    const auto& registry = SourceRegistry::instance();
    const auto descriptors = registry.getDescriptors (from.type, links.processor.getEdition());
    source.allocation = allocatePoolSlots (patch.getAllocator(), kind->slotOwner + juce::String (layer), descriptors, preferredStart);

    // A missing allocation counts as failure only if there was something to allocate. The object
    // is made after this check, so a failure costs none.
    if (! descriptors.empty() && ! source.allocation.isValid())
        return {};

    source.object = registry.create (from.type, links.processor.getSourceServices());

    if (source.object != nullptr)
    {
        source.object->prepare (links.processor.getPreparationRate(), maxRunLength);

        // Before its saved state is read, so that samples are stretched once, and right from the first block.
        if (const float tempo = links.processor.getTransport().getSteadyTempo(); tempo > 0.0f)
            source.object->steadyTempoChanged (tempo);
    }

    return source;
}

std::optional<ModifierSlot> PatchEditor::makeModifier (
    EngineTopology& patch, int layer, int slot, ModifierType type, int sourceLayer, int preferredStart) const
{
    ModifierSlot modifier { .type = type, .layer = type == ModifierType::layerOutput ? sourceLayer : -1 };

    if (type != ModifierType::sample)
        return modifier;

    auto sample = makeSource (patch, layer, { SourceType::sample }, preferredStart);

    if (! sample.has_value())
        return {};

    if (sample->object != nullptr)
        sample->object->serveAsModifier();

    modifier.sample = std::move (sample->object);
    modifier.allocation = std::move (sample->allocation);
    // makeSource() named the owner as a layer's source. The modifier in slot 2 of layer 0 becomes
    // sample_mod_L0_S2.
    modifier.allocation.owner = "sample_mod_L" + juce::String (layer) + "_S" + juce::String (slot);
    return modifier;
}

void PatchEditor::install (EngineTopology&& newPatch, const std::function<void()>& setValues)
{
    const PatchEdit edit (links.notifier);
    auto& patch = links.patch;

    // Has to come before the swap, while the old allocations can still be read. Modulators are
    // left out, since they keep their slots in the new patch.
    for (const auto& allocation : patch.getAllocator().allocations)
        if (! links.modulation.isModulatorParameterSlot (allocation.start))
            startNewGeneration (allocation);

    {
        const LiveChange change (links);
        std::swap (patch, newPatch);
        // Runs after the swap but under the same lock, so that no block plays the new patch with
        // the old values.
        setValues();
        links.blocks.patchWasReplaced();
    }

    // newPatch now holds the old patch. Its slots needn't be released one by one, as its allocator
    // goes with it.
    links.processor.retire (std::make_unique<EngineTopology> (std::move (newPatch)));
    finish();
}

//==============================================================================
void PatchEditor::setToDefaults (const PoolAllocation& allocation)
{
    // Descriptor i describes pool slot start + i.
    for (size_t i = 0; i < allocation.descriptors.size(); ++i)
        links.notifier.setParameter (links.parameters.pool (allocation.start + (int) i),
                                     allocation.descriptors[i].defaultNormalised());
}

void PatchEditor::setNewEngineToDefaults (const EngineSlot& slot)
{
    setToDefaults (slot.parameterSlots);
    // Mix and level have slots of their own beside the engine's parameters, so the call above
    // doesn't reach them.
    links.notifier.setParameter (links.parameters.pool (slot.mixSlot), newEngineMix);
    links.notifier.setParameter (links.parameters.pool (slot.levelSlot), newEngineLevel);
}

void PatchEditor::setAllToDefaults()
{
    for (const auto& allocation : links.patch.getAllocator().allocations)
        setToDefaults (allocation);

    // A pool parameter's default depends on the descriptor of its present owner, so those are set
    // above; the rest know their own.
    for (auto* parameter : links.processor.getParameters())
        if (dynamic_cast<PoolParameter*> (parameter) == nullptr)
            links.notifier.setParameter (*parameter, parameter->getDefaultValue());
}

void PatchEditor::startNewGeneration (const PoolAllocation& allocation)
{
    // Done wherever slots lose their owner. A start of 10 with a count of 3 touches 10, 11 and 12.
    for (int slot = allocation.start; slot < allocation.start + allocation.count; ++slot)
        links.parameters.pool (slot).startNewGeneration();
}

void PatchEditor::freeSlots (const PoolAllocation& allocation)
{
    // Modifiers and sources without parameters come through here too, with nothing to free.
    if (! allocation.isValid())
        return;

    // Routes and generation come before the release, so that nothing still refers to the slots
    // when they can be given out again.
    links.modulation.removeRoutesInSlotRange (allocation.start, allocation.count);
    startNewGeneration (allocation);
    releasePoolSlots (links.patch.getAllocator(), allocation);
}

// Call this once the slot is out of the patch and the audio lock is released. The engine and its
// modifier's sample are handed to the processor, not deleted here.
void PatchEditor::retire (EngineSlot&& slot)
{
    for (const auto* allocation : slot.getAllocations())
        freeSlots (*allocation);

    links.processor.retire (std::move (slot.engine));
    links.processor.retire (std::move (slot.modifier.sample));
}

void PatchEditor::retire (SourceSlot&& source)
{
    freeSlots (source.allocation);
    links.processor.retire (std::move (source.object));
}

// Comes after the LiveChange has ended but within the PatchEdit. Edits that fail return before it.
void PatchEditor::finish()
{
    links.processor.topologyChanged();
    links.processor.markDirty();
}

} // namespace halcyne
