// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "processor/audio/LatencyLines.h"
#include "processor/audio/LatencyReport.h"
#include "processor/audio/Meters.h"
#include "processor/audio/SlotValues.h"

namespace halcyne
{

/** Renders the layers of a block: source, engines, level, pan, and the delay that brings the layers together.

    Layers of one stage may render side by side on different threads. A layer reads the output of an earlier
    stage from this block, and everything else, itself included, from the last one.
*/
class LayerRenderer
{
public:
    /** The most samples that one run can have. Engines and sources are prepared for so many, whatever the host announces. */
    static constexpr int maxRun = 4096;

    struct Links
    {
        EngineTopology& patch;
        const HostParameters& parameters;
        const ModulationEngine& modulation;
        Meters& meters;
    };

    /** What all layers of a run share. */
    struct Run
    {
        int numSamples = 0;
        double sampleRate = 48000.0;
        double tempo = 120.0;
        bool isPlaying = false;
        const float* inputLeft = nullptr;
        const float* inputRight = nullptr;
        const float* sidechainLeft = nullptr; // null without a sidechain
        const float* sidechainRight = nullptr;
    };

    /** A layer's sound before its level, pan, solo and mute; numSamples is 0 when there is none. */
    struct Output
    {
        const float* left = nullptr;
        const float* right = nullptr;
        int numSamples = 0;
    };

    explicit LayerRenderer (const Links&);

    /** Forgets all sound. */
    void prepare();

    /** Works out which layers need which, and how late they are. Returns the number of stages. */
    int startRun (const Run&) noexcept;

    int getStage (int layer) const noexcept { return layers[(size_t) layer].stage; }
    const LatencyReport& getLatency() const noexcept { return latency; }

    /** One layer's job. */
    void render (int layer) noexcept;

    /** All layers are rendered. */
    void finishRun() noexcept;

    /** What the job of this run has left to be mixed. */
    Output getMix (int layer) const noexcept;

    /** What other layers read. Before startRun() it is the last run's. */
    Output getOutput (int layer) const noexcept;

    void pushParameters (const PoolAllocation& slots, ParameterOwner& owner) noexcept { values.push (slots, owner); }

    LatencyLines& getLines() noexcept { return lines; }

    void setSoloed (int layer, bool on) noexcept { layers[(size_t) layer].soloed.store (on); }
    void setMuted (int layer, bool on) noexcept { layers[(size_t) layer].muted.store (on); }
    bool isSoloed (int layer) const noexcept { return layers[(size_t) layer].soloed.load(); }
    bool isMuted (int layer) const noexcept { return layers[(size_t) layer].muted.load(); }

    /** These are called under the callback lock. */
    void patchChanged() noexcept { values.invalidate(); }
    void layerWasRemoved (int layer) noexcept;
    void patchWasReplaced() noexcept;

private:
    using Channel = std::array<float, maxRun>;
    using Stereo = std::array<Channel, 2>;

    struct Gains
    {
        BlockGain input, output, left, right, audibility;
    };

    struct LayerState
    {
        Stereo signal {}, dry {}, modifier {};

        /** Swapped at each run: one is written while others read the other. */
        std::array<Stereo, 2> outputs {};
        std::array<int, 2> outputLengths {};

        int stage = 0;
        Gains gains;
        std::atomic<bool> soloed { false }, muted { false };
    };

    void renderSource (int layer) noexcept;
    void renderEngine (int layer, int slot, int& accumulatedLatency) noexcept;
    ProcessContext makeContext (int layer) const noexcept;

    /** False when the engine has no modifier. */
    bool renderModifier (int layer, EngineSlot&, int slot, int accumulatedLatency) noexcept;
    void fadeIn (LayerState&, EngineSlot&) noexcept;
    void mixWithDry (LayerState&, EngineSlot&) noexcept;
    void applyLevel (LayerState&, EngineSlot&) noexcept;
    void finishLayer (int layer) noexcept;

    int findStage (int layer) const noexcept;
    Output readOutput (int layer, int bank) const noexcept;
    Output readFrom (int reader, int layer) const noexcept;
    void copyTo (Stereo&, const float* left, const float* right) noexcept;
    void clear (Stereo&) noexcept;

    const Links links;
    SlotValues values;
    LatencyLines lines;
    LatencyReport latency;

    Run run;
    int bank = 0; // which of the two outputs this run writes
    int layersInLastRun = 0;
    bool anySoloed = false;
    std::array<LayerState, maxLayers> layers;

    JUCE_DECLARE_NON_COPYABLE (LayerRenderer)
};

} // namespace halcyne
