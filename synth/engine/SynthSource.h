// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/AudioSource.h"
#include "synth/engine/control/VoiceRoutes.h"
#include "synth/engine/material/OscillatorSamples.h"
#include "synth/engine/material/OscillatorTables.h"
#include "synth/engine/SynthDisplay.h"
#include "synth/SourceServices.h"

namespace halcyne
{

class StepSequencers;
class SynthDriver;
class ZidurazePlayer;
struct OscCycle;

/** The synthesiser as a layer's source, and all that its panels see of it.

    Its bases hold the samples, the wavetables and what is on display; the sound is made by the SynthDriver. What is
    declared here beyond the AudioSource is for the message thread.
*/
class SynthSource final : public AudioSource, public OscillatorSamples, public OscillatorTables, public SynthDisplay
{
public:
    using ModRoute = SynthModRoute;
    using GrainSample = halcyne::GrainSample;
    using PartialTable = halcyne::PartialTable;

    explicit SynthSource (const SourceServices&);
    ~SynthSource() override;

    /** The routes of its voices, as the patch has them now. It takes the first slot of its run in the pool. */
    std::vector<ModRoute> getModRoutes (int firstSlot) const;

    OscMode getOscMode (int osc) const noexcept;

    /** What the newest voice plays, or without one the knob: 0..1. */
    float getOscPositionForDisplay (int osc) const noexcept;

    /** Equal for equal cycles; -1 for an oscillator that is not in Wavetable mode. */
    juce::int64 getOscWaveformKey (int osc) const;

    /** Writes the cycle that another oscillator's folder would read. False, and nothing written, where the key is -1. */
    bool renderOscCycle (int osc, OscCycle&) const;

    /** The last 1024 samples of a modal oscillator, and up to six modes. Returns how many. */
    int getOscScope (int osc, float* scope, float* frequencies, float* amplitudes) const noexcept;

    /** 64 points of a modal oscillator's exciter wave. */
    void getOscWaveformPreview (int osc, float* shape) const noexcept;

    /** Envelopes: 0 filter, 1 amplitude, 2 and 3 the free ones. Other indices count as 0. */
    EnvelopeDisplayState getEnvelopeDisplayState (int envelope) const noexcept;
    LfoDisplayState getLfoDisplayState (int lfo) const noexcept;

    /** What the sequencers' view keeps with the patch. */
    SharedValue<bool> sequencerShown;
    SharedValue<int> shownSequencer { 1 };                 // 1 or 2
    SharedValue<unsigned> starOscRoute { allOscillators }; // the oscillators that Ziduraze plays, one bit each

    StepSequencers& getSequencers() const noexcept { return sequencers; }
    ZidurazePlayer& getZiduraze() const noexcept { return ziduraze; }

    /** Empty without a theme. A text that holds none changes nothing, and gives false. */
    juce::String getZidurazeTheme() const;
    bool setZidurazeTheme (const juce::String&);

    /** The voices, the clock and the place for players that play them. Audio thread, or while no audio runs. */
    SynthDriver& getDriver() const noexcept { return *driver; }

    //==============================================================================
    void prepare (double sampleRate, int maxBlockSize) override;
    void startBlock (const SourceBlock&) override;
    void render (float* left, float* right, int numSamples) override;
    const float* getOscillatorOutput (int oscillator, int channel) const override;
    void reset() override;

    void noteOn (int note, float velocity, int channel, int sampleOffset) override;
    void noteOff (int note, float velocity, int channel, int sampleOffset) override;
    void allNotesOff (bool atOnce, int sampleOffset) override;
    void sustainPedal (bool down, int sampleOffset) override;
    void pitchBend (int channel, float bend, int sampleOffset) override;
    void channelPressure (int channel, float pressure, int sampleOffset) override;
    void timbre (int channel, float value, int sampleOffset) override;
    void notePressure (int note, int channel, float pressure, int sampleOffset) override;
    void startVoice (int note, float velocity) override;
    void releaseVoices (int note) override;
    void transportStarted() override;
    void transportStopped() override;

    double getTailLengthSeconds() const override;
    bool hasLoadedAudio() const override;
    void steadyTempoChanged (double beatsPerMinute) override;
    int copyVoiceModulation (float* values, int maxValues) const override;
    int copyVoiceRouteSlews (float* values, int maxValues) const override;

    void writeState (juce::DynamicObject& layer) const override;
    void readState (const juce::var& layer, ParameterValues&) override;
    void waveTablesChanged() override { resolveWaveTables(); }

private:
    void parameterChanged (int) noexcept override { hasNewParameters.store (true, std::memory_order_release); }

    const ModulationEngine& modulation;
    std::atomic<bool> hasNewParameters { true };
    const std::unique_ptr<SynthDriver> driver;
    StepSequencers& sequencers;
    ZidurazePlayer& ziduraze;
    DeferredWork::Routine routine;
};

} // namespace halcyne
