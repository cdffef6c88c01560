// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/control/SynthControls.h"
#include "synth/engine/oscillators/OscillatorSignal.h"
#include "synth/engine/oscillators/OversampledSaturator.h"
#include "synth/engine/oscillators/WarpStages.h"
#include "synth/sources/wavetables/BasicShapes.h"
#include "synth/sources/wavetables/MipSet.h"

namespace halcyne
{

/** What an oscillator in Wavetable mode plays: a basic shape, or a table of the library. */
struct WaveChoice
{
    /** From the wave parameter, and the table that is bound to the oscillator, if any. */
    static WaveChoice make (int wave, int tableIndex, const MipSet* set) noexcept
    {
        return wave >= numBasicShapes && tableIndex >= 0 ? WaveChoice { wave, tableIndex, set } : WaveChoice { wave };
    }

    bool isTable() const noexcept { return tableIndex >= 0; }

    /** The same for all positions within 1/127. */
    juce::int64 keyAt (float position) const noexcept
    {
        return ((((juce::int64) wave << 16) ^ juce::roundToInt (position * 127.0f)) << 16) ^ (tableIndex + 2);
    }

    /** As a tone of 110 Hz has it. */
    void renderCycle (float position, OscCycle&) const noexcept;

    bool operator== (const WaveChoice&) const = default;

    int wave = 0, tableIndex = -1;
    const MipSet* set = nullptr; // a table is silent until it has been built
};

/** Wavetable mode: the phase is warped, the wave is read, then folded and gritted. */
class WaveOscillator
{
public:
    void prepare (double sampleRate) { saturator.prepare (sampleRate); }

    /** The frequency is the highest at which the wave is read before the warps. True for a change that cannot glide. */
    bool update (const ControlValues&,
                 const SynthParameters::Warp&,
                 const WaveChoice&,
                 const OscCycle* foldCycle,
                 float frequency,
                 SynthTick) noexcept;

    void render (TickSpan, const TickRamp& position, const OscillatorInput&, OscillatorSignal&) noexcept;

private:
    template <typename Reader>
    void read (TickSpan, const Reader& from, const OscillatorInput&, OscillatorSignal&, const Reader* to = nullptr) noexcept;
    template <typename Reader>
    void readOneByOne (TickSpan, const Reader& from, const Reader* to, const OscillatorInput&, OscillatorSignal&) noexcept;
    double findPhase (const OscillatorInput&, TickSpan, int sample) const noexcept;
    void reduce (float* samples, int numSamples) noexcept;

    WaveChoice choice;
    MipPick pick;
    WarpParams warp;
    GritParams grit;
    TickRamp distortion, harmonic, fold, symmetry, drive, offset;

    double feedback = 0.0; // the output through a low-pass, for the phase modulation
    float lastOutput = 0.0f;
    AntialiasedFolder folder;
    OversampledSaturator saturator;
    float held = 0.0f, holdCount = -1.0f; // negative: nothing is held
};

} // namespace halcyne
