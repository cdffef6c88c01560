// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/oscillators/GranularOscillator.h"
#include "synth/engine/oscillators/ModalOscillator.h"
#include "synth/engine/oscillators/PartialsOscillator.h"
#include "synth/engine/SynthBlockSnapshot.h"

namespace halcyne
{

/** One of a voice's three oscillators: its pitch, phase and position, and the four modes that it may be in. */
class SynthOscillator
{
public:
    /** What the voice has worked out for it. */
    struct Tuning
    {
        float frequency;      // of the note, with glide, bend and detune
        float lead;           // how many of its cycles have passed when the note starts
        float positionOffset; // spreads the grains of a unison
        float fmAmount;
        bool isNeeded; // it is heard, or another one listens to it
    };

    void prepare (double sampleRate, int voiceIndex, size_t oscillatorIndex);
    void reset() noexcept { modal.reset(); }

    void start (const SynthBlockSnapshot&, double startPhase, bool isOnGrid) noexcept;
    void retrigger (const SynthBlockSnapshot&, bool isOnGrid) noexcept;
    void release (const SynthBlockSnapshot&) noexcept;

    /** True for a change that cannot glide. */
    bool update (const SynthBlockSnapshot&, const ControlValues&, const Tuning&, SynthTick) noexcept;

    /** Writes the phase of each sample, and whether it ends a cycle. Restarts set it back to 0. */
    void advancePhase (TickSpan, CyclePhase* phases, bool* wraps, const bool* restarts) noexcept;
    void skip (TickSpan) noexcept;

    void render (const SynthBlockSnapshot&, const OscillatorInput&, int quietSamples, OscillatorSignal&) noexcept;

    bool isRunning() const noexcept { return isNeeded; }
    bool isRunningAs (OscMode wanted) const noexcept { return isNeeded && mode == wanted; }
    float getPosition() const noexcept { return position.to; }
    bool wantsAir() const noexcept { return isRunningAs (OscMode::partials) && partials.wantsAir(); }
    int getNumGrains() const noexcept { return isRunningAs (OscMode::granular) ? grains.getNumGrains() : 0; }
    const ModalOscillator& getModal() const noexcept { return modal; }
    int collectGrains (std::span<SynthGrainRecord> records) const noexcept { return grains.collectDisplay (records, frequency); }

private:
    bool updateGrains (const SynthBlockSnapshot::Oscillator&,
                       const ControlValues&,
                       const SynthParameters::Oscillator&,
                       SampleTrim) noexcept;

    int voice = 0;
    size_t index = 0;
    OscMode mode = OscMode::wavetable;
    bool isNeeded = false;
    juce::uint32 sampleGeneration = 0, partialsGeneration = 0;
    bool hasSource = false, hasOwnGrains = false; // and not those of an earlier note

    juce::int64 phase = 0;
    float frequency = 0.0f;
    TickRamp increment, position;

    WaveOscillator wave;
    GranularOscillator grains;
    PartialsOscillator partials;
    ModalOscillator modal;
};

} // namespace halcyne
