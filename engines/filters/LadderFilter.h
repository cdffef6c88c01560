// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_dsp/juce_dsp.h>

#include <array>

namespace halcyne
{

/** A stereo low-pass ladder: four saturating poles in a row, the last of them fed back to the input.

    It runs at twice the sample rate, since its saturation makes new harmonics.
*/
class LadderFilter
{
public:
    /** How much of the ladder's input and of two of its poles the output holds. The last pole alone is the low-pass. */
    struct Taps
    {
        float input = 0.0f;
        float secondPole = 0.0f;
        float lastPole = 1.0f;
    };

    void reset() noexcept { channels = {}; }

    /** The cutoff must lie below half the rate. From a feedback of 4 on the filter sings by itself. */
    void setCoefficients (float cutoff, float feedback, float sampleRate) noexcept;

    /** Filters both channels in place. */
    void process (float* left, float* right, int numSamples, float inputGain, const Taps&) noexcept;

private:
    using Poles = juce::dsp::SIMDRegister<float>; // one value for each pole
    static_assert (Poles::size() == 4);

    struct Coefficients
    {
        Poles gain, cubicGain; // of the way a pole goes in one step
        Poles inputPole;       // 1 for the first pole
        Poles feedback;        // what the poles' inputs take of the values passed on to them
    };

    struct Channel
    {
        void push (float input) noexcept;
        float step (float input, const Coefficients&, float inputTap, Poles poleTaps) noexcept;
        float pull (float evenOutput, float oddOutput) noexcept;

        Poles poles { 0.0f };
        float lastInput = 0.0f, even = 0.0f, odd = 0.0f; // on the way up to the double rate
        float lastOddOutput = 0.0f, lastOutput = 0.0f;   // on the way back
    };

    Coefficients coefficients;
    std::array<Channel, 2> channels;
};

} // namespace halcyne
