// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/control/SynthEnvelope.h"
#include "synth/engine/control/SynthLfo.h"
#include "synth/engine/control/VoiceRoutes.h"
#include "synth/engine/material/OscillatorSamples.h"
#include "synth/engine/oscillators/PartialAir.h"
#include "synth/engine/oscillators/WaveOscillator.h"

namespace halcyne
{

inline constexpr int numMidiChannels = 16;

/** Who has started a note. */
enum class NoteOrigin
{
    played,
    playedWhileSequencing, // it leaves to the sequencers the oscillators that they play
    sequencer1,
    sequencer2,
    ziduraze
};

inline constexpr size_t numNoteOrigins = 5;

constexpr bool isSender (NoteOrigin origin) noexcept { return origin >= NoteOrigin::sequencer1; }

struct SynthNote
{
    int note = -1, channel = 1;         // 0..127, 1..16
    float velocity = 0.0f, gain = 1.0f; // the gain is the key zone's
};

/** The four free lanes of the first step sequencer, as a voice reads them. */
class VoiceLanes
{
public:
    virtual ~VoiceLanes() = default;

    /** For a note that began at this beat, or without one for the display. Any worker may call it, beside others. */
    virtual void readLanes (std::optional<double> startBeat, Xorshift& chance, std::span<float, 4> values) const noexcept = 0;
};

/** All that the voices share. The driver brings it up to date before each span; while they render, they only read it. */
struct SynthBlockSnapshot
{
    struct Oscillator
    {
        OscMode mode = OscMode::wavetable;
        WaveChoice wave;
        const OscCycle* foldCycle = nullptr; // of the oscillator that it folds through

        const GrainSample* sample = nullptr;
        const PartialTable *partialsLeft = nullptr, *partialsRight = nullptr;
        GrainPitchShifters* shifters = nullptr;
        juce::uint32 sampleGeneration = 0, partialsGeneration = 0; // go up when those are replaced
        PartialAir air;

        bool isSilenced = false, isExported = false;
    };

    struct Expression
    {
        float bend = 0.0f, pressure = 0.0f, timbre = 0.0f;
    };

    ControlValues getKnobs() const noexcept { return ControlValues (controls.getKnobs()); }
    const Expression& expressionOf (int channel) const noexcept { return expression[(size_t) channel - 1]; }

    /** One that retriggers, or whose free rate is modulated, runs in each voice. */
    bool isLfoShared (size_t lfo) const noexcept
    {
        return ! lfos[lfo].retrig && (lfos[lfo].sync || ! routes.isRouted (names.lfos[lfo].rate));
    }

    const SynthParameters& names = SynthParameters::get();
    double sampleRate = 44100.0, tempo = 120.0;

    SynthControls controls;
    VoiceRoutes routes;
    VoiceRoutes::GlobalValues globalViaValues {};
    std::array<SynthEnvelopeSettings, numSynthEnvelopes> envelopes;
    std::array<SynthLfoSettings, numSynthLfos> lfos;
    std::array<float, numSynthLfos> sharedLfoValues {};
    std::array<Expression, numMidiChannels> expression;
    PerOscillator<Oscillator> oscillators;
    bool isNoiseSilenced = false;

    /** The NotePlayers write these: the oscillators that each origin's voices play, one bit each, and their sources. */
    std::array<unsigned, numNoteOrigins> oscillatorsOf { allOscillators, allOscillators, allOscillators, allOscillators, allOscillators };
    const VoiceLanes* lanes = nullptr;
    std::array<float, 4> zidurazeValues {}; // note, velocity, shape, gate

    TickSpan span;
    GridPlace grid;
    std::array<int, numSynthEnvelopes> envelopeRetriggers {}; // the sample of the span at which the beat restarts it, or -1
    const float* sideInput = nullptr;                         // while the sidechain carries a signal
};

} // namespace halcyne
