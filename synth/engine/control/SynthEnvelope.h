// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/control/SynthControls.h"

namespace halcyne
{

/** Bends 0..1 onto 0..1: fast first for a positive k, slow first for a negative one. */
float envelopeBendCurve (float x, float k) noexcept;

/** The k of a bend in percent. */
constexpr float envelopeBendFromPercent (float percent) noexcept { return percent * 0.05f; }

/** How long an envelope with this choice of delay waits; 0 for "Off". */
float envelopeDelaySamples (int choice, double beatsPerMinute, double sampleRate) noexcept;

struct SynthEnvelopeSettings
{
    double attackSamples = 0.0;
    double decayCoeff = 0.0, releaseCoeff = 0.0, followCoeff = 0.0; // per sample
    float sustain = 1.0f;
    bool loop = false;
    float attackBend = 0.0f, decayBend = 0.0f, releaseBend = 0.0f;
};

SynthEnvelopeSettings buildEnvelopeSettings (const ControlValues&, const SynthParameters::Envelope&, double sampleRate) noexcept;

/** Delay, attack, decay, sustain and release. A plain ramp runs through the stages; the bends turn it into the level. */
class SynthEnvelope
{
public:
    enum class Stage
    {
        idle,
        attack,
        decay,
        sustain,
        release,
        retriggerFade,
        delay
    };

    /** Without a delay the attack goes on from where the envelope stands: from its level, or else from its ramp. */
    void start (float peakLevel, float delaySamples, bool continuesFromLevel) noexcept;

    /** For the first moment of a note, when its modulation has become known. */
    void setPeak (float peakLevel) noexcept { peak = peakLevel; }
    void resyncDelay (float delaySamples) noexcept;

    void release() noexcept;

    /** Fades out and attacks again, if the key is down and the delay is over. */
    void retrigger (double fadeSamples) noexcept;

    /** Moves on, and writes the level of each sample if there is a place for them. */
    void advance (const SynthEnvelopeSettings&, int numSamples, float* levels = nullptr) noexcept;

    Stage getStage() const noexcept { return stage; }
    float getLevel() const noexcept { return level; }
    float getPeak() const noexcept { return (float) peak; }

private:
    void continueFromLevel (const SynthEnvelopeSettings&) noexcept;
    bool isAtRest (const SynthEnvelopeSettings&) noexcept;
    void step (const SynthEnvelopeSettings&) noexcept;
    float computeLevel (const SynthEnvelopeSettings&) const noexcept;

    Stage stage = Stage::idle;
    double ramp = 0.0, peak = 1.0; // in single precision, times of many seconds would stall
    float level = 0.0f;
    double leftRamp = 0.0;  // where a release began
    float leftLevel = 0.0f; // the same, or a retrigger's fade
    double fadePosition = 0.0, fadeStep = 0.0, delayLeft = 0.0;
    bool retarget = false;
};

} // namespace halcyne
