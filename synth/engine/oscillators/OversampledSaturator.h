// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Oversampler.h"
#include "synth/engine/SynthBasics.h"

namespace halcyne
{

/** The tanh of an oscillator's grit and of the mixer's overload, at four times the rate.

    At an amount of 0 it costs nothing and the signal passes. Its filters take eight samples, so it fades in and out.
*/
class OversampledSaturator
{
public:
    void prepare (double sampleRate);

    /** For a new note, which has its amount from the first sample on. */
    void reset() noexcept { isStarting = true; }

    /** In place. The offset shifts the curve, which gives even harmonics. */
    void process (float* samples, TickSpan, const TickRamp& amount, const TickRamp& offset) noexcept;

    static constexpr float lowestAmount = 0.0001f;

private:
    static constexpr int fadeLength = 128, fillLength = 16, off = -fillLength;

    void clear() noexcept;
    void blockOffset (float* samples, int numSamples) noexcept;
    void fadeTo (const float* shaped, float* samples, TickSpan, TickRamp makeup, int direction) noexcept;

    Oversampler oversampler;
    float blockerPole = 0.997f, blockerInput = 0.0f, blockerOutput = 0.0f;
    int fade = off; // below 0 the filters fill, unheard
    bool isStarting = true;
};

} // namespace halcyne
