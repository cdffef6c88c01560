// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBlockSnapshot.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "synth/SourceServices.h"

namespace halcyne
{

class GlobalSettings;
class SynthVoice;

/** Keeps the SynthBlockSnapshot in step with the knobs, the routes, the loaded material, the host and the time. */
class SnapshotKeeper
{
public:
    SnapshotKeeper (const SourceServices&, const ParameterSet&, SynthBlockSnapshot&);

    void prepare (double sampleRate, int maxBlockSize);
    void reset() noexcept;

    /** These come before startRun(). What they point to must live until it is replaced. */
    void parametersChanged() noexcept { hasNewParameters = true; }
    void setMaterial (size_t osc, const OscillatorMaterial&) noexcept;
    void setTableIndex (size_t osc, int index) noexcept;

    /** True when the voices must look at their controls before they render another sample. */
    bool startRun (const SourceBlock&, double tempo, bool isSounding) noexcept;

    void startSpan (const GridPlace&, int position, int numSamples) noexcept;

    /** The voice is the one whose positions the folders' cycles follow. */
    void startTick (int elapsed, const SynthVoice* newest) noexcept;

    void renderAir (std::span<SynthVoice*> activeVoices) noexcept;

    /** Until a synced LFO takes its next random value; more than a tick if none does. */
    int getSamplesUntilLfoStep (const GridPlace&) const noexcept;

    int getVoiceCap() const noexcept;

private:
    struct CycleCache
    {
        OscCycle cycle;
        juce::int64 key = -1;
        const MipSet* set = nullptr;
    };

    void readKnobs() noexcept;
    void readMixerSwitches() noexcept;
    void takeSideInput (const SourceBlock&) noexcept;
    void updateCycles (const SynthVoice* newest) noexcept;

    ModulationEngine& modulation;
    WaveTableLibrary& library;
    const GlobalSettings& globalSettings;
    const ParameterSet& parameters;
    SynthBlockSnapshot& snapshot;
    bool hasNewParameters = true, needsTick = false;

    PerOscillator<int> tableIndices { -1, -1, -1 };
    PerOscillator<WaveTableLibrary::Set> tables;
    PerOscillator<CycleCache> cycles;

    std::array<SynthLfo, numSynthLfos> sharedLfos;
    std::array<std::optional<double>, numSynthEnvelopes> envelopeLines; // the last that each synced one has passed

    std::vector<float> sideInput;
    int sideHold = 0; // samples for which the sidechain still counts as there
};

} // namespace halcyne
