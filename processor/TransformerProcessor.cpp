// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/TransformerProcessor.h"

#include "plugin/panels/TransformerPanel.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "processor/CreateEditor.h"
#include "processor/ParticleTableKeeper.h"
#include "processor/saving/EngineLoader.h"
#include "processor/saving/HostChunk.h"
#include "processor/saving/PatchRestorer.h"
#include "processor/saving/PatchWriter.h"
#include "processor/SlotNames.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"

namespace halcyne
{

namespace
{
constexpr int maxVoiceWorkers = 8;

constexpr double rateBeforeHostGivesOne = 48000.0;

// Counts from 0 within a kind, unlike the names that hosts list: index numModulatorsOfAKind + 1
// gives "ef_1".
juce::String modulatorSlotOwner (int index)
{
    constexpr const char* prefixes[] { "lfo_", "ef_", "macro_" };
    return prefixes[index / numModulatorsOfAKind] + juce::String (index % numModulatorsOfAKind);
}
} // namespace

//==============================================================================
juce::AudioProcessor::BusesProperties TransformerProcessor::makeBuses (Edition edition)
{
    // The sidechain is input bus 0 in the instrument, which has no main input, and bus 1
    // otherwise. The code that looks up the sidechain relies on this order.
    const auto stereo = juce::AudioChannelSet::stereo();
    const auto output = BusesProperties().withOutput ("Output", stereo, true);

    return edition == Edition::instrument ? output.withInput ("Sidechain", stereo, false)
                                          : output.withInput ("Input", stereo, true).withInput ("Sidechain", stereo, false);
}

// Members are built in the order of their declaration in the class, not of this list, and the base
// PatchQueries comes before them. It gets references to a patch and a notifier that don't exist
// yet.
TransformerProcessor::TransformerProcessor (Edition editionToUse)
    : AudioProcessor (makeBuses (editionToUse)),
      PatchQueries (patch, notifier, editionToUse),
      edition (editionToUse),
      parameterTree (*this, nullptr, "TRANSFORMER_STATE", HostParameters::createLayout()),
      hostParameters (parameterTree),
      notifier (*this),
      modulation (edition),
      waveTables (std::make_unique<WaveTableLibrary>()),
      blocks ({ patch, hostParameters, modulation, layerPool, voicePool, isInstrument() }),
      editor ({ *this, patch, notifier, hostParameters, modulation, blocks }),
      presetManager (edition, PresetFolders::standard(), PresetManager::Listing::whenAsked)
{
    modulation.slotParameterId = [this] (int slot) {
        const juce::ScopedLock structureLock (notifier.getStructureLock());
        return findSourceParameterId (patch, slot);
    };

    {
        const PatchEdit edit (notifier);
        editor.resetToInit(); // the first layer has the lowest slots, the modulators follow
        bindModulators();
    }

    // Starts after the first patch and the modulators' bindings are in place, because the work
    // reads the patch and the blocks.
    deferredRoutine.emplace (deferredWork, [this] { doDeferredWork(); });

    for (auto* parameter : getParameters())
        parameter->addListener (this);
}

TransformerProcessor::~TransformerProcessor()
{
    // The routine calls into this object, so it goes first, while everything it uses still exists.
    deferredRoutine.reset();

    for (auto* parameter : getParameters())
        parameter->removeListener (this);

    // The patch is declared after the pools and therefore destroyed before them. Without these
    // stops, threads could outlive the sources and engines they work on.
    voiceWorkers.stop();
    layerPool.stop();
}

void TransformerProcessor::bindModulators()
{
    // The order within the loop is fixed: the bindings are made from the allocation, and the
    // defaults go into the slots that it names.
    for (int i = 0; i < numModulators; ++i)
    {
        auto& binding = modulation.getBinding (i);
        binding.allocation = allocatePoolSlots (
            patch.getAllocator(), modulatorSlotOwner (i), modulation.getModulator (i).getParameterDescriptors());
        binding.bindings = makeBindings (binding.allocation);
        editor.setToDefaults (binding.allocation);
    }

    notifier.note (HostNotifier::namesChanged);
}

//==============================================================================
const juce::String TransformerProcessor::getName() const
{
    return identityOf (edition).name;
}

bool TransformerProcessor::isBusesLayoutSupported (const BusesLayout& layout) const
{
    const auto stereo = juce::AudioChannelSet::stereo();
    // In the instrument, input bus 0 is the sidechain, so the main input is checked in the effect
    // only. The sidechain may be off, mono or stereo, while the main buses have to be stereo.
    const int sidechainBus = isInstrument() ? 0 : 1;
    const auto sidechain = layout.getChannelSet (true, sidechainBus);

    return layout.getMainOutputChannelSet() == stereo
           && (sidechain.isDisabled() || sidechain == stereo || sidechain == juce::AudioChannelSet::mono())
           && (isInstrument() || layout.getMainInputChannelSet() == stereo);
}

bool TransformerProcessor::isSidechainActive() const
{
    const auto* bus = getBus (true, isInstrument() ? 0 : 1);
    return bus != nullptr && bus->isEnabled() && bus->getNumberOfChannels() > 0;
}

double TransformerProcessor::getPreparationRate() const noexcept
{
    // The sample rate is 0 until the host has given one. An engine made before that is prepared
    // for 48000 Hz and once more, for the real rate, in prepareToPlay().
    return getSampleRate() > 0.0 ? getSampleRate() : rateBeforeHostGivesOne;
}

void TransformerProcessor::prepareToPlay (double sampleRate, int maxBlockSize)
{
    const PatchEdit edit (notifier);
    const double rate = sampleRate > 0.0 ? sampleRate : rateBeforeHostGivesOne;

    // Knobs may have moved while no block played, and the host asks for the latency before it plays one.
    const auto prepare = [&] (auto& owner, const PoolAllocation& allocation) {
        blocks.getRenderer().pushParameters (allocation, owner);
        // Sources, engines and modifiers are prepared for runs of maxRunLength, whatever block
        // size the host announces. That size goes to the workers.
        owner.prepare (rate, maxRunLength);
    };

    for (int i = 0; i < patch.getNumLayers(); ++i)
    {
        auto& layer = patch.getLayer (i);

        if (layer.source.object != nullptr)
            prepare (*layer.source.object, layer.source.allocation);

        for (auto& slot : layer.getChain())
        {
            prepare (*slot.engine, slot.parameterSlots);

            if (slot.modifier.sample != nullptr)
                prepare (*slot.modifier.sample, slot.modifier.allocation);
        }
    }

    modulation.prepare (rate, maxRunLength);
    // At least 1, since 0 stands for a host that plays no blocks and would make startWorkers()
    // return at once. It has to be set before that call.
    preparedBlockSize = juce::jmax (1, maxBlockSize);
    startWorkers();

    blocks.prepare (rate);
    tellEnginesTheirContext();
    tailLength.store (findTailLength());
    notifier.note (HostNotifier::latencyChanged);
}

/** Threads start when the patch first has work for them: most instances never need any. */
void TransformerProcessor::startWorkers()
{
    // An edit made while no blocks play ends here. The next prepareToPlay() calls this again, so
    // the threads it needs are not lost.
    if (preparedBlockSize == 0)
        return;

    // One core is left for the thread that calls processBlock(), and one layer for it to render.
    // Three layers on 8 cores ask for min (2, 7) = 2 workers; a single layer or a single core asks
    // for none.
    const int otherCores = juce::SystemStats::getNumCpus() - 1;
    layerPool.ensureWorkers (juce::jmin (patch.getNumLayers() - 1, otherCores), preparedBlockSize, getPreparationRate());

    // Voices get threads for a synthesiser in either edition, but for a sample in the instrument
    // only. Several such layers ask for the same number, on 8 cores min (8, 7) = 7, and don't add
    // up.
    for (int i = 0; i < patch.getNumLayers(); ++i)
        if (layerHasSource (i, SourceType::synthesiser) || (isInstrument() && layerHasSource (i, SourceType::sample)))
            voiceWorkers.ensureWorkers (juce::jmin (maxVoiceWorkers, otherCores), preparedBlockSize, getPreparationRate());
}

void TransformerProcessor::releaseResources()
{
    // The size becomes 0 under the structure lock that guards it, and before the pools stop, so
    // that a later edit doesn't start the threads again through startWorkers().
    const juce::ScopedLock structureLock (notifier.getStructureLock());
    preparedBlockSize = 0;
    voiceWorkers.stop();
    layerPool.stop();
    blocks.release();
}

void TransformerProcessor::reset()
{
    blocks.streamWasStopped();
}

void TransformerProcessor::audioWorkgroupContextChanged (const juce::AudioWorkgroup& workgroup)
{
    layerPool.setAudioWorkgroup (workgroup);
    voiceWorkers.setAudioWorkgroup (workgroup);
}

//==============================================================================
void TransformerProcessor::processBlock (juce::AudioBuffer<float>& audio, juce::MidiBuffer& midi)
{
    // Bypass has two sources: the flag set by setBypassed(), read once per block here, and a host
    // that calls processBlockBypassed() instead. Both end in process(), so the blocks see one
    // flag.
    process (audio, midi, bypassed.load());
}

void TransformerProcessor::processBlockBypassed (juce::AudioBuffer<float>& audio, juce::MidiBuffer& midi)
{
    process (audio, midi, true);
}

void TransformerProcessor::process (juce::AudioBuffer<float>& audio, const juce::MidiBuffer& midi, bool isBypassed)
{
    // Without a play head, or when it knows no position, the blocks get a null pointer. Otherwise
    // they get a pointer into this local, which is valid only until process() returns and must not
    // be kept.
    const auto position = getPlayHead() != nullptr ? getPlayHead()->getPosition() : juce::Optional<juce::AudioPlayHead::PositionInfo>();
    const int sidechainBus = isInstrument() ? 0 : 1;

    blocks.process ({ .audio = audio,
                      .midi = midi,
                      .firstSidechainChannel = isSidechainActive() ? getChannelIndexInProcessBlockBuffer (true, sidechainBus, 0) : -1,
                      .numSidechainChannels = isSidechainActive() ? getChannelCountOfBus (true, sidechainBus) : 0,
                      .position = position.hasValue() ? &*position : nullptr,
                      .bypassed = isBypassed,
                      .isOffline = isNonRealtime() });
}

//==============================================================================
void TransformerProcessor::doDeferredWork()
{
    waveTables->serve();

    // The exchange clears the flag before the listeners are told, so a notice that another thread
    // leaves meanwhile waits for the next round instead of being lost.
    if (dirtyNoticeWaits.exchange (false))
        tellDirtyStateChanged();

    // The blocks' latency can move without an edit to the structure, so it is compared here with
    // what the host was last told.
    if (blocks.getLatency() != getLatencySamples())
        updateLatency();

    // Sources hear of a tempo only when it differs from the last one told, because telling them
    // takes a patch edit.
    if (const float tempo = getTransport().getSteadyTempo(); ! juce::exactlyEqual (tempo, toldTempo))
        tellSourcesSteadyTempo (tempo);

    tailLength.store (findTailLength());

    // Without an editor nothing shows the retired objects. retire() stamps them with the version
    // plus one: what leaves at version 5 carries 6, the number that the next topologyChanged()
    // sets. With an editor open, editorHasRebuiltFor() frees them instead.
    if (getActiveEditor() == nullptr)
        retired.freeUpTo (getTopologyVersion());
}

double TransformerProcessor::findTailLength() const
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());
    // Tails add up along a chain, as each engine can ring on after the one before it has ended,
    // while layers sound side by side and the longest counts. A source of 1 s with engines of 0.5
    // s and 2 s gives 3.5 s; a second layer of 2 s changes nothing.
    double longest = 0.0;

    for (int i = 0; i < patch.getNumLayers(); ++i)
    {
        const auto& source = patch.getLayer (i).source.object;
        double tail = source != nullptr ? source->getTailLengthSeconds() : 0.0;

        for (const auto& slot : patch.getLayer (i).getChain())
            tail += slot.engine->getTailLengthSeconds();

        longest = juce::jmax (longest, tail);
    }

    return longest;
}

void TransformerProcessor::tellSourcesSteadyTempo (float tempo)
{
    const PatchEdit edit (notifier);
    toldTempo = tempo;

    for (int i = 0; i < patch.getNumLayers(); ++i)
        if (auto& source = patch.getLayer (i).source.object)
            source->steadyTempoChanged (tempo);
}

void TransformerProcessor::editorHasRebuiltFor (int version)
{
    retired.freeUpTo (version);
}

//==============================================================================
void TransformerProcessor::markDirty()
{
    if (dirtySuspensions.load() > 0)
        return;

    // The exchange returns the former state, so the step from clean to dirty is noted once, even
    // when two threads get here together. The host's note goes out on every call.
    notifier.note (HostNotifier::patchChanged | (dirty.exchange (true) ? 0u : HostNotifier::dirtyStateChanged));
}

void TransformerProcessor::markClean()
{
    if (dirty.exchange (false))
        notifier.note (HostNotifier::dirtyStateChanged);
}

void TransformerProcessor::markDirtyWithoutHost()
{
    // Leaves out patchChanged, the note for the host, and is otherwise markDirty().
    if (dirtySuspensions.load() == 0 && ! dirty.exchange (true))
        notifier.note (HostNotifier::dirtyStateChanged);
}

void TransformerProcessor::parameterGestureChanged (int, bool gestureIsStarting)
{
    // Only the start of a gesture counts. parameterValueChanged() does nothing, so values that
    // arrive without a gesture, such as automation played back by the host, leave the patch clean.
    if (gestureIsStarting)
        markDirtyWithoutHost();
}

void TransformerProcessor::tellDirtyStateChanged()
{
    // The listeners are promised the message thread. On another thread the notice is put down in a
    // flag, and doDeferredWork() calls this method again.
    if (! juce::MessageManager::existsAndIsCurrentThread())
    {
        dirtyNoticeWaits.store (true); // the deferred work tells them
        return;
    }

    dirtyListeners.call ([] (DirtyListener& listener) { listener.dirtyStateChanged(); });
}

void TransformerProcessor::tellPatchChanged()
{
    updateHostDisplay (ChangeDetails {}.withNonParameterStateChanged (true));
}

void TransformerProcessor::tellParameterNamesChanged()
{
    refreshHostParameterNames();
}

void TransformerProcessor::tellLatencyChanged()
{
    updateLatency();
}

//==============================================================================
void TransformerProcessor::topologyChanged()
{
    const PatchEdit edit (notifier);
    // The version goes up once the patch has its new structure. Objects retired during the edit
    // carry this number.
    ++topologyVersion;

    tellEnginesTheirContext();
    startWorkers();
    // Names and latency are only noted here. The notifier's calls to tellParameterNamesChanged()
    // and tellLatencyChanged() do the work.
    notifier.note (HostNotifier::namesChanged | HostNotifier::latencyChanged);
}

void TransformerProcessor::tellEnginesTheirContext()
{
    const bool sidechainActive = isSidechainActive();
    // Keeps a block from running while the context changes, so that it can't find some engines
    // with the old layer count and others with the new one. Callers already hold a patch edit,
    // which therefore comes before the callback lock; keep that order.
    const juce::ScopedLock audioLock (getCallbackLock());

    modulation.layersChanged (patch.getNumLayers(), sidechainActive);

    for (int i = 0; i < patch.getNumLayers(); ++i)
        for (const auto& slot : patch.getLayer (i).getChain())
            slot.engine->layerContextChanged (i, patch.getNumLayers(), sidechainActive);
}

void TransformerProcessor::updateLatency()
{
    int total = 0;

    {
        // This edit ends before the host is told, because a host may call back into the plug-in
        // from within setLatencySamples().
        const PatchEdit edit (notifier);
        total = computeLatencyReport (patch).total;
    }

    // An unchanged total stays quiet, as some hosts interrupt playback to take in a new latency.
    if (total != getLatencySamples())
        setLatencySamples (total); // tells the host
}

void TransformerProcessor::refreshHostParameterNames()
{
    {
        // As in updateLatency(), the scope closes before the host hears of it, since it may ask
        // for the new names at once.
        const PatchEdit edit (notifier);
        nameHostParameters (hostParameters, modulation, patch);
    }

    updateHostDisplay (ChangeDetails {}.withParameterInfoChanged (true));
}

//==============================================================================
bool TransformerProcessor::setLayerSourceWithDefaults (int layer, const LayerSource& source)
{
    const PatchEdit edit (notifier);
    // Has to be found out before the change, when the layer still has its old type. A synthesiser
    // replaced by another synthesiser keeps the levels it has.
    const bool becomesSynth = source.type == SourceType::synthesiser && getLayerSource (layer).type != source.type;

    if (! editor.setLayerSource (layer, source))
        return false;

    if (becomesSynth && isInstrument())
        editor.applySynthDefaults (layer);

    return true;
}

//==============================================================================
void TransformerProcessor::setLayerSoloed (int layer, bool on)
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());

    // The layer is looked up and the flag set under one lock, so the layer can't be removed in
    // between. An index without a layer changes nothing.
    if (patch.hasLayer (layer))
        blocks.getRenderer().setSoloed (layer, on);
}

void TransformerProcessor::setLayerMuted (int layer, bool on)
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());

    if (patch.hasLayer (layer))
        blocks.getRenderer().setMuted (layer, on);
}

bool TransformerProcessor::isLayerSoloed (int layer) const noexcept
{
    // Takes no lock and checks the index against maxLayers, not against the layers that exist. The
    // renderer can thus be asked about a layer that the patch doesn't have.
    return juce::isPositiveAndBelow (layer, maxLayers) && blocks.getRenderer().isSoloed (layer);
}

bool TransformerProcessor::isLayerMuted (int layer) const noexcept
{
    return juce::isPositiveAndBelow (layer, maxLayers) && blocks.getRenderer().isMuted (layer);
}

//==============================================================================
juce::AudioProcessorEditor* TransformerProcessor::createEditor()
{
    return halcyne::createEditor (*this);
}

std::unique_ptr<TransformerPanel> TransformerProcessor::createEnginePanel (int layer, int slot, DesignSystem& theme)
{
    // Held until the panel is built, so that the engine and its slots can't leave the patch
    // meanwhile. An index without an engine gives nullptr.
    const juce::ScopedLock structureLock (notifier.getStructureLock());

    const auto* place = patch.findSlot (layer, slot);
    return place != nullptr ? place->engine->createPanel (theme, parameterTree, makeBindings (place->parameterSlots)) : nullptr;
}

std::unique_ptr<TransformerVisualiserPanel> TransformerProcessor::createEngineVisualiser (int layer, int slot, DesignSystem& theme)
{
    const juce::ScopedLock structureLock (notifier.getStructureLock());

    auto* engine = getEngine (layer, slot);
    return engine != nullptr ? engine->createVisualiser (theme) : nullptr;
}

//==============================================================================
void TransformerProcessor::applyEngineState (int layer, int slot, const PresetLibraryEntry& entry)
{
    loadEngine (*this, layer, slot, entry);
}

juce::ValueTree TransformerProcessor::buildStateTree()
{
    return PatchWriter (*this).write();
}

bool TransformerProcessor::restoreStateTree (const juce::ValueTree& state)
{
    // Spans both the restoring and the note after it. A state that can't be read leaves the host
    // without a notice.
    const PatchEdit edit (notifier);
    const bool restored = PatchRestorer (*this).restore (state);

    if (restored)
        notifier.note (HostNotifier::patchChanged);

    return restored;
}

void TransformerProcessor::resolveSynthWaveTables()
{
    const PatchEdit edit (notifier);
    const ParticleTableKeeper particleTables (patch, hostParameters);
    waveTables->rescan();

    for (int i = 0; i < patch.getNumLayers(); ++i)
        if (auto& source = patch.getLayer (i).source.object)
            source->waveTablesChanged();

    particleTables.restore (notifier); // last, as the others may have put files back
}

//==============================================================================
void TransformerProcessor::replaceByUndo (const juce::ValueTree& state)
{
    // Edits nest: restoreStateTree() opens its own within this one, which also covers the mark.
    // That mark must come second, since restoring leaves the patch clean.
    const PatchEdit edit (notifier);
    restoreStateTree (state);
    markDirty(); // other edits since the last save are still in it
}

void TransformerProcessor::pushUndoState()
{
    undoHistory.push (buildStateTree());
}

bool TransformerProcessor::editUndoably (const std::function<bool()>& change)
{
    // Taken before the change, as afterwards the old state is gone, but pushed only if the change
    // succeeds. The whole patch is therefore built even for a change that then fails.
    const auto before = buildStateTree();

    if (! change())
        return false;

    undoHistory.push (before);
    return true;
}

bool TransformerProcessor::undo()
{
    if (! canUndo())
        return false;

    // The present state is handed over as the old one is taken out, so that redo() can come back
    // to it. redo() does the same in the other direction.
    replaceByUndo (undoHistory.undo (buildStateTree()));
    return true;
}

bool TransformerProcessor::redo()
{
    if (! canRedo())
        return false;

    replaceByUndo (undoHistory.redo (buildStateTree()));
    return true;
}

void TransformerProcessor::getStateInformation (juce::MemoryBlock& destination)
{
    writeHostChunk (*this, destination);
}

void TransformerProcessor::setStateInformation (const void* data, int size)
{
    // A state without bytes isn't read and counts as accepted, and success stores an empty text,
    // which clears an earlier refusal. The reading is done before the spin lock is taken, so that
    // the editor never spins while a patch loads.
    const auto refusal = size > 0 ? readHostChunk (*this, data, size).getErrorMessage() : juce::String();
    const juce::SpinLock::ScopedLockType lock (refusalLock);
    stateRefusal = refusal;
}

juce::String TransformerProcessor::takeStateRefusal()
{
    const juce::SpinLock::ScopedLockType lock (refusalLock);
    // Leaves an empty string behind, so a refusal is reported once.
    return std::exchange (stateRefusal, {});
}

} // namespace halcyne
