// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "modulation/ModulationSources.h"
#include "synth/engine/control/SynthEnvelope.h"

namespace halcyne
{

struct EnvelopeDisplayState
{
    float attack, decay, sustain, release;    // milliseconds, and 0..1
    float attackBend, decayBend, releaseBend; // for envelopeBendCurve()
    float delayMs;
    int delayChoice;
};

struct LfoDisplayState
{
    int wave; // a SynthLfoWave
    float rateHz, fade, smoothMs;
    bool synced;
};

/** One sounding grain. Places and lengths are shares of the trimmed sample. */
struct SynthGrainRecord
{
    SharedValue<float> start, window, length, progress, increment, frequency, attack, release;
};

/** What the audio thread shows of a synthesiser. Panels read it at any time, and may see two moments mixed. */
struct SynthDisplay
{
    using Value = SharedValue<float>;

    /** The modulated values of the newest voice; they mean something while hasLiveValues is set. */
    struct LiveOscillator
    {
        Value position, offset, inset, phaseDistortion, fold, foldSymmetry, gritDrive, gritCharacter; // as shares
        Value gritBits { 16.0f };
    };

    struct LiveFilter
    {
        Value cutoffHz { 20000.0f };
    };

    struct LiveEnvelope
    {
        SharedValue<SynthEnvelope::Stage> stage;
        Value level; // as a share of its peak
    };

    struct LiveVoice
    {
        SharedValue<bool> isActive;
        std::array<LiveEnvelope, numSynthEnvelopes> envelopes; // filter, amplitude, 3, 4
    };

    struct Grains
    {
        static constexpr int maxShown = 200;

        SharedValue<int> numShown, numSounding;
        std::array<SynthGrainRecord, maxShown> records;
        std::array<SharedValue<juce::uint8>, maxShown> tags; // their voices
    };

    /** A modal oscillator: the meters and settings of the newest voice, and the output of the loudest. */
    struct Modal
    {
        static constexpr int scopeLength = 1024, maxModes = 6, shapeLength = 64;

        Value envelope, bodyLevel, exciterPeak, outputPeak, inputPeak, ringPhase; // 0..1
        Value frequency { 261.63f }, exciterFrequency { 261.63f };
        Value wave, inputFilter { 0.85f }, feedback { 0.82f }, feedbackFilter { 0.8f };

        SharedValue<int> scopeModes; // 0 while no voice plays it
        Value scopeFrequency, scopeSpread;
        std::array<Value, scopeLength> scope; // oldest first
    };

    static constexpr int scopeRingLength = 2048;

    SharedValue<bool> hasLiveValues; // a voice is sounding
    SharedValue<int> numActiveVoices;
    SharedValue<double> sampleRate { 44100.0 };
    SharedValue<double> hostBpm { 120.0 };
    Value hostBpmForStretch; // the tempo that has held for a while; 0 before there was one

    PerOscillator<LiveOscillator> liveOscillators;
    std::array<LiveFilter, numSynthFilters> liveFilters;
    std::array<LiveVoice, numSynthVoices> liveVoices;
    PerOscillator<std::array<Value, numPartialBands>> partialBandDisplay; // 0..2, after the sweeps; also without a voice
    PerOscillator<std::array<Value, 2>> partialSweepDisplay;
    PerOscillator<Grains> grainDisplaySnapshot;
    PerOscillator<Modal> modalDisplay;

    std::array<Value, numSynthOscillators + 1> channelPeaks; // of the last few milliseconds; the noise comes last

    /** The ladders' largest input levels since the panel has last exchanged them for 0. */
    std::array<std::atomic<float>, numSynthFilters> filterOverloadLevels {};

    /** The mono sum before the filters, and the output. The write index is also the oldest sample's. */
    std::array<Value, scopeRingLength> preFilterRing, outputRing;
    SharedValue<int> ringWriteIndex;

    std::array<Value, numVoiceSources> voiceSources;
    std::array<Value, 128> routeSlews; // by the route's index in the patch

    /** Which keys are down: 0..63 in the first word. */
    std::array<SharedValue<juce::uint64>, 2> heldKeys;

    //==============================================================================
    /** What the panels keep with the synthesiser, so that it outlasts them. Only grainViewAllNotes is saved. */
    struct WaveViewState
    {
        float zoom = 1.0f, pan = 0.0f, yaw = 0.0f, pitch = 0.0f;
    };

    PerOscillator<WaveViewState> waveViewStates;
    SharedValue<bool> lfoBankSwapped, envBankSwapped;
    PerOscillator<SharedValue<bool>> grainViewAllNotes;
};

} // namespace halcyne
