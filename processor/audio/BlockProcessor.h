// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "processor/audio/BypassSection.h"
#include "processor/audio/MasterSection.h"
#include "processor/audio/Meters.h"
#include "processor/audio/NoteDispatcher.h"
#include "processor/audio/ResonanceNotePlayer.h"
#include "processor/audio/StageRunner.h"
#include "processor/audio/Transport.h"

namespace halcyne
{

class VoicePool;
class ZidurazeSection;

/** One audio block, from the host's buffer to the output.

    It is cut into runs that follow the stream of samples and the notes in it, not the host's blocks: a run ends at every
    multiple of maxRunLength and wherever a note begins or ends. Modulation moves on at those multiples and at note-ons,
    so a patch sounds the same at every block size.

    Runs under the callback lock, which is what keeps the patch still. Nothing here allocates, locks or waits.
*/
class BlockProcessor
{
public:
    struct Links
    {
        EngineTopology& patch;
        const HostParameters& parameters;
        ModulationEngine& modulation;
        RealtimeWorkerPool& layerPool;
        VoicePool& voicePool;
        bool isInstrument;
    };

    /** What the host hands over. */
    struct Block
    {
        juce::AudioBuffer<float>& audio;
        const juce::MidiBuffer& midi;
        int firstSidechainChannel = -1; // of the buffer; -1: no sidechain
        int numSidechainChannels = 0;
        const juce::AudioPlayHead::PositionInfo* position = nullptr;
        bool bypassed = false;
        bool isOffline = false; // a bounce, which may wait
    };

    explicit BlockProcessor (const Links&);
    ~BlockProcessor();

    void prepare (double sampleRate);
    void process (const Block&);

    /** No blocks will come until the next prepare(). */
    void release() noexcept;

    /** The delay of the last block, which may have moved on from what the host was told. */
    int getLatency() const noexcept { return latency.load (std::memory_order_relaxed); }

    void requestEnginesReset() noexcept { enginesResetRequested.store (true); }

    /** The host stops the stream, for a moment or for long. */
    void streamWasStopped() noexcept;

    /** While a new patch is being installed the output is silent. */
    void setRestoring (bool shouldFadeOut) noexcept { master.setRestoring (shouldFadeOut); }
    bool isFadingOut() const noexcept { return master.isFadingOut(); }

    /** Call at every change of the patch's structure, while the callback lock is still held. */
    void patchChanged() noexcept;

    /** Starts all levels at their values and the output from silence. Callback lock held. */
    void patchWasReplaced() noexcept;

    /** The layers behind it have moved up by one. Callback lock held. */
    void layerWasRemoved (int index, const ProcessorLayer& layer) noexcept { renderer.layerWasRemoved (index, layer); }

    LayerRenderer& getRenderer() noexcept { return renderer; }
    const LayerRenderer& getRenderer() const noexcept { return renderer; }
    Meters& getMeters() noexcept { return meters; }
    const Transport& getTransport() const noexcept { return transport; }

private:
    int findRunLength (const Block&, int firstSample) const noexcept;
    void processRun (const Block&, int firstSample, int numSamples);
    void copySidechain (const Block&, int firstSample, int numSamples) noexcept;
    void dispatchNotes (const Block&, int firstSample, int numSamples);
    ModulatorBlockContext describeTime (int numSamples) const noexcept;
    void stepModulation();

    void render (float* left, float* right, int numSamples);
    SourceBlock describeRun (int numSamples) const noexcept;
    void startSources (int numSamples);
    unsigned findWantedOscillators (int layer) const noexcept;
    void letFollowersListen (const float* left, const float* right, int numSamples);

    void transportChanged (Transport::Change);
    void resetEnginesAtTransportChange (const Block&);
    int findOrigin (int layer) const noexcept;
    bool carriesLiveSound (const Block&, int layer) const noexcept;
    bool joinsLiveSound (int layer) const noexcept;
    void fadeInLiveSound() noexcept;
    void resetWhereDue (bool bypassEnds);
    void resetEngines (bool soundGoesOn);

    const Links links;
    double sampleRate = 48000.0;
    juce::int64 streamPosition = 0; // samples since prepare()
    bool isOffline = false;

    Transport transport;
    Meters meters;
    NoteDispatcher notes;
    ResonanceNotePlayer resonanceNotes;
    LayerRenderer renderer;
    StageRunner stages;
    MasterSection master;
    std::unique_ptr<ZidurazeSection> ziduraze; // in the instrument
    BypassSection bypass;
    SeamSmoother seam;                     // between two whole patches
    SeamSmoother liveInput, liveSidechain; // these only know whether something sounds

    bool joinsSong = false;           // the next run does, if the song plays
    bool isAtTransportChange = false; // so is the next sample

    int samplesSinceModulationStep = 0;
    bool modulationIsDue = true;
    std::array<float, numGlobalModulationSources> modulationValues {}; // at the last step

    std::array<std::array<float, maxRunLength>, 2> sidechainCopy {};
    LayerRenderer::Signal sidechain;

    std::atomic<bool> enginesResetRequested { false };
    std::atomic<juce::uint32> stopTime { 0 }; // in milliseconds; 0 when the stream has gone on since
    std::atomic<int> latency { 0 };

    JUCE_DECLARE_NON_COPYABLE (BlockProcessor)
};

} // namespace halcyne
