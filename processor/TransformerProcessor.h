// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationEngine.h"
#include "plugin/Edition.h"
#include "plugin/parameters/HostParameters.h"
#include "plugin/patch/EngineTopology.h"
#include "plugin/patch/HostNotifier.h"
#include "plugin/patch/PatchQueries.h"
#include "plugin/patch/RetiredObjects.h"
#include "plugin/services/RealtimeWorkerPool.h"
#include "plugin/transformer/TransformerRegistry.h"
#include "processor/audio/BlockProcessor.h"
#include "processor/PatchEditor.h"
#include "state/EditorView.h"
#include "state/PresetManager.h"
#include "state/UndoHistory.h"
#include "synth/SourceServices.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace halcyne
{

struct PresetLibraryEntry;

/** The plug-in as the host sees it.

    It owns the patch and everything around it and hands each task on: audio blocks to the BlockProcessor, edits
    to the PatchEditor, saving and restoring to the classes in state/. The operations that the editor's parts call
    stand here so that they need to know one class only.
*/
class TransformerProcessor final : public juce::AudioProcessor,
                                   public PatchQueries,
                                   private juce::VST3ClientExtensions,
                                   private juce::AudioProcessorParameter::Listener,
                                   private HostNotifier::Target
{
public:
    explicit TransformerProcessor (Edition);
    ~TransformerProcessor() override;

    //==============================================================================
    const juce::String getName() const override;
    bool isBusesLayoutSupported (const BusesLayout&) const override;
    void prepareToPlay (double sampleRate, int maxBlockSize) override;
    void releaseResources() override;
    void reset() override;
    void processBlock (juce::AudioBuffer<float>&, juce::MidiBuffer&) override;
    void processBlockBypassed (juce::AudioBuffer<float>&, juce::MidiBuffer&) override;
    using juce::AudioProcessor::processBlock;
    using juce::AudioProcessor::processBlockBypassed;
    void audioWorkgroupContextChanged (const juce::AudioWorkgroup&) override;
    juce::VST3ClientExtensions* getVST3ClientExtensions() override { return this; }

    bool acceptsMidi() const override { return isInstrument(); }
    bool producesMidi() const override { return false; }
    double getTailLengthSeconds() const override { return tailLength.load(); }

    bool hasEditor() const override { return true; }
    juce::AudioProcessorEditor* createEditor() override;

    int getNumPrograms() override { return 1; }
    int getCurrentProgram() override { return 0; }
    void setCurrentProgram (int) override {}
    const juce::String getProgramName (int) override { return "Default"; }
    void changeProgramName (int, const juce::String&) override {}

    void getStateInformation (juce::MemoryBlock&) override;
    void setStateInformation (const void* data, int size) override;

    /** Why the host's last state was refused, once; empty when it wasn't. A host has no way to hear of it, the editor has. */
    juce::String takeStateRefusal();

    //==============================================================================
    Edition getEdition() const noexcept { return edition; }
    bool isInstrument() const noexcept { return edition == Edition::instrument; }

    juce::AudioProcessorValueTreeState& getParameterTree() noexcept { return parameterTree; }
    HostParameters& getHostParameters() noexcept { return hostParameters; }
    ModulationEngine& getModulation() noexcept { return modulation; }
    const ModulationEngine& getModulation() const noexcept { return modulation; }
    const SourceServices& getSourceServices() const noexcept { return sourceServices; }
    DeferredWork& getDeferredWork() noexcept { return deferredWork; }
    HostNotifier& getNotifier() noexcept { return notifier; }
    BlockProcessor& getBlocks() noexcept { return blocks; }
    PresetManager& getPresetManager() noexcept { return presetManager; }
    EditorView& getEditorView() noexcept { return editorView; }
    PatchEditor& getPatchEditor() noexcept { return editor; }
    Meters& getMeters() noexcept { return blocks.getMeters(); }
    const Transport& getTransport() const noexcept { return blocks.getTransport(); }

    /** The live patch. Read it under the structure lock, change it with the operations below. */
    const EngineTopology& getPatch() const noexcept { return patch; }

    /** The rate to prepare new engines and sources with, also before the host has given any. */
    double getPreparationRate() const noexcept;

    bool isSidechainActive() const;

    //==============================================================================
    /** Hears when the patch changes from clean to dirty and back. Message thread. */
    class DirtyListener
    {
    public:
        virtual ~DirtyListener() = default;
        virtual void dirtyStateChanged() = 0;
    };

    void addDirtyListener (DirtyListener* listener) { dirtyListeners.add (listener); }
    void removeDirtyListener (DirtyListener* listener) { dirtyListeners.remove (listener); }

    void markDirty();
    void markClean();

    /** The same as markDirty() where the host knows of the change, or it would ask for the project to be saved again. */
    void markDirtyWithoutHost();
    bool isDirty() const noexcept { return dirty.load(); }

    /** While one of these lives, nothing marks the patch as dirty. */
    class DirtySuspension
    {
    public:
        explicit DirtySuspension (TransformerProcessor& p) : processor (p) { ++processor.dirtySuspensions; }
        ~DirtySuspension() { --processor.dirtySuspensions; }

    private:
        TransformerProcessor& processor;

        JUCE_DECLARE_NON_COPYABLE (DirtySuspension)
    };

    //==============================================================================
    /** Brings everything that depends on the patch's structure in line with it. */
    void topologyChanged();
    int getTopologyVersion() const noexcept { return topologyVersion.load(); }

    /** The editor calls this when nothing it shows belongs to an older version any more. */
    void editorHasRebuiltFor (int version);

    /** Keeps an object that has left the patch until the editor no longer shows it. */
    template <typename Object>
    void retire (std::unique_ptr<Object> object)
    {
        retired.add (std::move (object), getTopologyVersion() + 1);
    }

    void refreshHostParameterNames();
    void updateLatency();

    //==============================================================================
    int addEngine (int layer, const juce::String& id) { return editor.addEngine (layer, id); }
    bool replaceEngine (int layer, int slot, const juce::String& id) { return editor.replaceEngine (layer, slot, id); }
    bool moveEngine (int layer, int from, int to) { return editor.moveEngine (layer, from, to); }
    bool removeEngine (int layer, int slot) { return editor.removeEngine (layer, slot); }
    void setEngineMuted (int layer, int slot, bool muted) { editor.setEngineMuted (layer, slot, muted); }
    bool setEngineModifierSource (int layer, int slot, ModifierType type) { return editor.setModifier (layer, slot, type, -1); }
    bool setEngineModifierLayer (int layer, int slot, int sourceLayer)
    {
        return editor.setModifier (layer, slot, ModifierType::layerOutput, sourceLayer);
    }

    int addLayer() { return editor.addLayer(); }
    bool removeLayer (int layer) { return editor.removeLayer (layer); }
    bool setLayerSource (int layer, const LayerSource& source) { return editor.setLayerSource (layer, source); }
    bool setLayerSourceWithDefaults (int layer, const LayerSource&);
    void applySynthDefaults (int layer) { editor.applySynthDefaults (layer); }
    void resetToInit() { editor.resetToInit(); }

    /** Loads a stored engine into an engine of the same type. */
    void applyEngineState (int layer, int slot, const PresetLibraryEntry&);

    //==============================================================================
    /** The whole patch with its audio: what undo keeps, and what a preset is written from. */
    juce::ValueTree buildStateTree();

    /** Puts a saved patch in place of this one, which is clean then. False, and no change, when it can't be read. */
    bool restoreStateTree (const juce::ValueTree&);

    /** Call it just before an edit that undo() shall take back. */
    void pushUndoState();

    /** Makes such an edit. One that returns false has changed nothing, and what can be undone or redone stays. */
    bool editUndoably (const std::function<bool()>& change);

    /** True when the patch was replaced. */
    bool undo();
    bool redo();
    bool canUndo() const noexcept { return undoHistory.canUndo(); }
    bool canRedo() const noexcept { return undoHistory.canRedo(); }

    /** Reads the wavetable folders anew, and has every source look for its tables again. */
    void resolveSynthWaveTables();

    //==============================================================================
    void setLayerSoloed (int layer, bool);
    void setLayerMuted (int layer, bool);
    bool isLayerSoloed (int layer) const noexcept;
    bool isLayerMuted (int layer) const noexcept;

    //==============================================================================
    std::unique_ptr<TransformerPanel> createEnginePanel (int layer, int slot, DesignSystem&);
    std::unique_ptr<TransformerVisualiserPanel> createEngineVisualiser (int layer, int slot, DesignSystem&);

    //==============================================================================
    void setBypassed (bool shouldBeBypassed) noexcept { bypassed.store (shouldBeBypassed); }
    bool isBypassed() const noexcept { return bypassed.load(); }

    /** The next block resets every engine and stops every sample. */
    void requestEnginesReset() noexcept { blocks.requestEnginesReset(); }

private:
    static BusesProperties makeBuses (Edition);

    bool getPluginHasMainInput() const override { return ! isInstrument(); }

    void parameterValueChanged (int, float) override {}
    void parameterGestureChanged (int, bool gestureIsStarting) override;

    void tellParameterNamesChanged() override;
    void tellLatencyChanged() override;
    void tellDirtyStateChanged() override;
    void tellPatchChanged() override;

    void process (juce::AudioBuffer<float>&, const juce::MidiBuffer&, bool isBypassed);

    double findTailLength() const;
    void bindModulators();
    void startWorkers();
    void tellEnginesTheirContext();

    void replaceByUndo (const juce::ValueTree&);

    void doDeferredWork();
    void tellSourcesSteadyTempo (float tempo);

    const Edition edition;
    juce::AudioProcessorValueTreeState parameterTree;
    HostParameters hostParameters;
    HostNotifier notifier;
    ModulationEngine modulation;
    RealtimeWorkerPool layerPool, voiceWorkers;
    VoicePool voicePool { voiceWorkers };
    DeferredWork deferredWork;
    const std::unique_ptr<WaveTableLibrary> waveTables;
    const SourceServices sourceServices { edition, voicePool, modulation, hostParameters, deferredWork, *waveTables };
    RetiredObjects retired;
    EngineTopology patch;
    BlockProcessor blocks;
    PatchEditor editor;
    PresetManager presetManager;
    EditorView editorView;
    UndoHistory undoHistory;

    std::atomic<bool> bypassed { false };
    std::atomic<bool> dirty { false };
    std::atomic<int> dirtySuspensions { 0 };
    std::atomic<bool> dirtyNoticeWaits { false };
    std::atomic<int> topologyVersion { 0 };
    std::atomic<double> tailLength { 0.0 };
    int preparedBlockSize = 0; // 0 while the host plays no blocks; guarded by the structure lock
    float toldTempo = 0.0f;
    juce::SpinLock refusalLock;
    juce::String stateRefusal;
    juce::ThreadSafeListenerList<DirtyListener> dirtyListeners;
    std::optional<DeferredWork::Routine> deferredRoutine;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (TransformerProcessor)
};

} // namespace halcyne
