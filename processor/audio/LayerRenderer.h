// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "processor/audio/LatencyReport.h"
#include "processor/audio/Meters.h"
#include "processor/audio/SlotValues.h"

namespace halcyne
{

/** Renders the layers of a run: source, engines, level, pan, and the delay that brings the layers together.

    Layers of one stage may render side by side on different threads. A layer reads the output of an earlier stage as it
    is now, and everything else, itself included, as it was exactly maxRunLength samples ago.
*/
class LayerRenderer
{
public:
    struct Links
    {
        EngineTopology& patch;
        const HostParameters& parameters;
        const ModulationEngine& modulation;
        Meters& meters;
    };

    /** Both channels are null where there is no signal. */
    struct Signal
    {
        const float* left = nullptr;
        const float* right = nullptr;
    };

    /** What all layers of a run share. */
    struct Run
    {
        juce::int64 streamPosition = 0; // no run goes across a multiple of maxRunLength
        int numSamples = 0;
        double sampleRate = 48000.0;
        double tempo = 120.0;
        bool isPlaying = false;
        Signal input, sidechain;
    };

    explicit LayerRenderer (const Links&);

    /** Forgets all sound. */
    void prepare() noexcept;

    /** Works out which layers need which, and how late they are. Returns the number of stages. */
    int startRun (const Run&) noexcept;

    int getStage (int layer) const noexcept { return layers[(size_t) layer].stage; }
    const LatencyReport& getLatency() const noexcept { return latency; }

    /** One layer's job. */
    void render (int layer) noexcept;

    /** The sound of a rendered layer before its level, pan, solo and mute. */
    Signal getOutput (int layer) const noexcept { return readOutput (layer, true); }

    /** Puts the sum of the rendered layers into the channels. */
    void mix (float* left, float* right) noexcept;

    void pushParameters (const PoolAllocation& slots, ParameterOwner& owner) noexcept { values.push (slots, owner); }

    void setSoloed (int layer, bool on) noexcept { layers[(size_t) layer].soloed.store (on); }
    void setMuted (int layer, bool on) noexcept { layers[(size_t) layer].muted.store (on); }
    bool isSoloed (int layer) const noexcept { return layers[(size_t) layer].soloed.load(); }
    bool isMuted (int layer) const noexcept { return layers[(size_t) layer].muted.load(); }

    /** These are called under the callback lock. */
    void patchChanged() noexcept { values.invalidate(); }
    void layerWasRemoved (int index, const ProcessorLayer&) noexcept;
    void patchWasReplaced() noexcept;

private:
    using Stereo = LayerMemory::Run;

    /** What the job of the layer at one index works in. */
    struct Job
    {
        Stereo signal {}, input {}, dry {}, modifier {};
        int stage = 0;
        int latency = 0;       // of the signal so far
        bool isAtSeam = false; // the signal doesn't go on from the last run's
        std::atomic<bool> soloed { false }, muted { false };
    };

    int findStage (int layer) const noexcept;
    Signal readOutput (int layer, bool isOfThisRun) const noexcept;
    Signal readFrom (int reader, int layer) const noexcept;

    void renderSource (int layer) noexcept;
    void renderEngine (int layer, int slot) noexcept;
    void finishLayer (int layer) noexcept;

    /** False when the engine has no modifier. */
    bool renderModifier (int layer, EngineSlot&) noexcept;
    Signal alignSidechain (int layer, EngineSlot&) noexcept;
    ProcessContext makeContext (int layer, bool hasModifier, Signal sidechain) const noexcept;
    void feedEngine (Job&, SlotMemory&) noexcept;
    void runEngine (Job&, AudioTransformer&, const ProcessContext&) noexcept;
    void mixWithDry (Job&, EngineSlot&) noexcept;

    void smooth (Job&, SeamSmoother&) const noexcept;
    void copyTo (Stereo&, Signal) const noexcept;

    const Links links;
    SlotValues values;
    LatencyReport latency;
    Run run;
    bool anySoloed = false;
    std::array<Job, maxLayers> layers;
    std::array<SeamSmoother, maxLayers> removedEnds; // of layers that have gone while they sounded

    JUCE_DECLARE_NON_COPYABLE (LayerRenderer)
};

} // namespace halcyne
