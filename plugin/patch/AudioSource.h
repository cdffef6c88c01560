// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterOwner.h"

#include <array>

namespace halcyne
{

inline constexpr int numGlobalModulationSources = 19; // LFOs, followers, macros, MIDI

/** What a source learns at the start of a block, before any layer renders. */
struct SourceBlock
{
    int numSamples = 0;
    double sampleRate = 48000.0;
    double tempo = 120.0;
    double steadyTempo = 0.0; // the last tempo that held for a while; 0 before there was one
    int timeSignatureNumerator = 4;
    int timeSignatureDenominator = 4;
    double ppqPosition = 0.0;
    double lastBarStart = 0.0;
    bool isPlaying = false;

    /** The song plays on after another patch, a bypass or a pause has silenced what it had started. */
    bool joinsSong = false;

    /** The host renders at its own pace: startBlock() waits for whatever is still being prepared in the background. */
    bool isOffline = false;

    /** Both null when there is no sidechain in this block. */
    const float* sidechainLeft = nullptr;
    const float* sidechainRight = nullptr;

    /** LFO 1..4, follower 1..4, macro 1..4, MIDI source 1..7, each as 0..1. */
    std::array<float, numGlobalModulationSources> modulation {};
    float lfo1Phase = 0.0f;

    /** The oscillators that other layers take as their source, one bit each. */
    unsigned wantedOscillators = 0;

    /** Parameter i of the source has the pool's slot firstSlot + i, which is what routes aim at. */
    int firstSlot = -1;
};

/** A sound source that a layer owns: synthesiser, sample player, noise, particles.

    For every run of samples the audio thread first hands over the notes and controllers, in order, then the parameters
    that have changed, and calls startBlock(), for one source after the other. render() follows in the layer's job,
    maybe on a worker and beside other layers. So a source that spreads its voices over the VoicePool renders them in
    startBlock(), and only copies them out in render(): the pool has workers for nobody else.
*/
class AudioSource : public ParameterOwner
{
public:
    /** No run is longer than maxBlockSize samples. */
    virtual void prepare (double sampleRate, int maxBlockSize) = 0;

    virtual void startBlock (const SourceBlock&) {}
    virtual void render (float* left, float* right, int numSamples) = 0;

    /** One oscillator's own output of this block for another layer, or nullptr. */
    virtual const float* getOscillatorOutput (int /*oscillator*/, int /*channel*/) const { return nullptr; }

    /** Stops playing at once and clears what still sounds. On the audio thread, so in constant time. */
    virtual void reset() = 0;

    /** The offsets count samples from the start of the next run. */
    virtual void noteOn (int /*note*/, float /*velocity*/, int /*channel*/, int /*sampleOffset*/) {}
    virtual void noteOff (int /*note*/, float /*velocity*/, int /*channel*/, int /*sampleOffset*/) {}
    virtual void allNotesOff (bool /*atOnce*/, int /*sampleOffset*/) {}
    virtual void sustainPedal (bool /*down*/, int /*sampleOffset*/) {}
    virtual void pitchBend (int /*channel*/, float /*-1..1*/, int /*sampleOffset*/) {}
    virtual void channelPressure (int /*channel*/, float /*0..1*/, int /*sampleOffset*/) {}
    virtual void timbre (int /*channel*/, float /*0..1*/, int /*sampleOffset*/) {}
    virtual void notePressure (int /*note*/, int /*channel*/, float /*0..1*/, int /*sampleOffset*/) {}

    /** A note from within the patch, at the start of the next run: it plays as it is, past key zones and sequencers. */
    virtual void startVoice (int note, float velocity) { noteOn (note, velocity, 1, 0); }
    virtual void releaseVoices (int note) { noteOff (note, 0.0f, 1, 0); }

    virtual void transportStarted() {}
    virtual void transportStopped() { allNotesOff (false, 0); }

    /** It will feed an engine and get no notes, only restart(). Said once, before it plays. */
    virtual void serveAsModifier() {}

    /** Asks for playback from the beginning at the next render. */
    virtual void restart() {}

    virtual int getLatencySamples() const { return 0; }

    /** How long it goes on sounding after the last note has ended. */
    virtual double getTailLengthSeconds() const { return 0.0; }

    /** True while the raw source is to be heard without the layer's engines. */
    virtual bool isSoloed() const { return false; }

    /** True when it holds audio that a saved patch must embed. */
    virtual bool hasLoadedAudio() const { return false; }

    /** The host's tempo has settled on a new value. Message thread. */
    virtual void steadyTempoChanged (double /*beatsPerMinute*/) {}

    /** The per-voice modulation values that badges and vias show; returns how many were written. */
    virtual int copyVoiceModulation (float* /*values*/, int /*maxValues*/) const { return 0; }
    virtual int copyVoiceRouteSlews (float* /*values*/, int /*maxValues*/) const { return 0; }

    /** Writes what the parameters don't hold, as members of the layer's object in a saved patch. The parameters, as the
        pool has them, stand there already. Audio that came from a patch goes back as the same text, or it would lose
        with every saving. A host may save on a thread of its own. */
    virtual void writeState (juce::DynamicObject& /*layer*/) const {}

    /** Reads it back. The parameters are set just after, to the saved values, which the source may correct in here: a
        table that was saved by its name may have another number now. Missing and damaged members are passed over.
        A layer's source is not in the patch yet; an engine's sample may be playing. */
    virtual void readState (const juce::var& /*layer*/, ParameterValues& /*parameters*/) {}

    /** Files were added to the wavetable library or have left it. Message thread. */
    virtual void waveTablesChanged() {}

protected:
    using ParameterOwner::ParameterOwner;
};

} // namespace halcyne
