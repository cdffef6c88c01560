// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"
#include "dsp/StereoSample.h"

#include <array>

namespace halcyne
{

/** A stereo ladder: four saturating poles in a row, the last of them fed back to the input.

    It runs at twice the sample rate, since its saturation makes new harmonics.
*/
class LadderFilter
{
public:
    /** What the output is made of. The last pole is the low-pass; every other shape is a sum of the poles and of what enters
        the first one, which is the input less the feedback. */
    struct Taps
    {
        float lowPass = 0.0f;
        float entrance = 0.0f;
        std::array<float, 4> poles {};
    };

    void reset() noexcept
    {
        state = {};
        feedbackRamp = {};
    }

    /** Call at the start of each run of a ControlClock. The cutoff must lie below half the rate. From a feedback of 4 on the
        filter sings by itself. */
    void setCoefficients (float cutoff, float feedback, float sampleRate) noexcept;

    /** Filters both channels in place. */
    void process (float* left, float* right, int numSamples, float inputGain, const Taps&) noexcept;

private:
    /** The two channels twice: for two poles next to each other, or for the same thing at both. */
    using Quad = juce::dsp::SIMDRegister<float>;

    struct Poles
    {
        Quad lower, upper; // the first two and the last two
    };

    /** The taps, each at the place of its pole. */
    struct Shape
    {
        explicit Shape (const Taps&) noexcept;

        float lowPass, entrance;
        Poles poles;
    };

    struct Coefficients
    {
        Poles findMove (Quad input, const Poles&, float share) const noexcept;

        float gain = 0.0f, cubicGain = 0.0f; // of the way a pole goes in one step
        float feedback = 0.0f;
    };

    struct State
    {
        Quad step (Quad input, const Coefficients&, const Shape&) noexcept;

        Poles poles;
        Quad lastInput, even, odd;      // on the way up to the double rate
        Quad lastOddOutput, lastOutput; // on the way back
    };

    Coefficients coefficients;
    Ramp feedbackRamp; // all but the low-pass let its steps through
    State state;
};

} // namespace halcyne
