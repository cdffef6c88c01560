// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/control/SynthControls.h"

namespace halcyne
{

/** The settings of an oscillator in Modal mode, for one voice and one tick. Times are in seconds, the rest mostly 0..1. */
struct ModalParams
{
    static ModalParams read (const ControlValues&, const SynthParameters::Modal&) noexcept;

    float wave = 0.0f, noise = 0.0f, shRate = 1.0f, track = 1.0f, excFreq = 0.5f, excFine = 0.0f, scIn = 0.0f, drive = 0.0f;
    bool loop = false, isPlucked = false;
    float onset = 0.0f, attack = 0.0f, decay = 0.0f, sustain = 0.0f, release = 0.0f, pluckDecay = 2.0f;
    float inFilter = 0.85f, feedback = 0.82f, fbFilter = 0.8f, damping = 0.0f, dryWet = 1.0f;
    bool invert = false;
    int modes = 1;
    float spread = 0.0f, resTrack = 1.0f, semitones = 0.0f, glide = 0.0f;
    float pick = 0.0f, clockBleed = 0.0f, drift = 0.0f;
};

/** A mode's pitch over that of mode 0, and its share of the sound. */
inline float modalRatio (int mode, float spread) noexcept { return std::pow ((float) mode + 1.0f, 1.0f + spread); }
inline float modalWeight (int mode) noexcept { return 1.0f / (0.7f * (float) mode + 1.0f); }

/** Sine, triangle, ramp, narrow pulse and square as the shape goes from 0 to 1. The step is the phase's in each sample:
    edges are smoothed over it. */
float modalExciterWave (float phase, float shape, float step) noexcept;

/** A sine of two parabolas, which starts downwards. */
inline float parabolicSine (float phase) noexcept
{
    const float p = 2.0f * phase - 1.0f, v = 4.0f * (1.0f - std::abs (p)) * p;
    return v * (0.775f + 0.225f * std::abs (v));
}

/** Onset, attack, decay, sustain and release of what excites the resonators. */
class ModalEnvelope
{
public:
    /** A legato attack goes on from the present level. */
    void start (bool isLegato) noexcept;
    void release() noexcept;

    /** One sample on. True when it has just looped. */
    bool step (const ModalParams&, double seconds) noexcept;

    float getLevel() const noexcept { return level; }
    bool isInAttack() const noexcept { return stage == Stage::attack; }

private:
    enum class Stage
    {
        idle,
        onset,
        attack,
        decay,
        sustain,
        release
    };

    void enter (Stage) noexcept;

    Stage stage = Stage::idle;
    double time = 0.0;
    float level = 0.0f, startLevel = 0.0f;
};

} // namespace halcyne
