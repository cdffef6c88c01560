// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/LadderFilter.h"

#include <numbers>

namespace halcyne
{

namespace
{
using Poles = juce::dsp::SIMDRegister<float>;

constexpr float headroom = 3.0f; // where the poles stop following their input; they count in units of it

/** The resampling filter: a second-order low-pass at half the double rate. Its recursion skips the sample before, so
    the two samples that one input sample becomes don't depend on each other. */
constexpr float outerWeight = 0.29289322f;
constexpr float middleWeight = 2.0f * outerWeight;
constexpr float recursion = 0.17157288f;

Poles makePoles (float first, float second, float third, float last) noexcept
{
    Poles result;
    result.set (0, first);
    result.set (1, second);
    result.set (2, third);
    result.set (3, last);
    return result;
}

/** Hands each pole's value to the next one, and the last one's to the first. */
forcedinline Poles passOn (Poles poles) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return { _mm_shuffle_ps (poles.value, poles.value, _MM_SHUFFLE (2, 1, 0, 3)) };
#else
    return makePoles (poles.get (3), poles.get (0), poles.get (1), poles.get (2));
#endif
}
} // namespace

void LadderFilter::setCoefficients (float cutoff, float feedback, float sampleRate) noexcept
{
    // The fastest movement of the ladder, in cutoffs; a step must not go too far along it, or a tone of its own arises.
    const float bend = std::pow (0.25f * feedback, 0.25f);
    const float fastest = std::hypot (1.0f + bend, bend);
    constexpr float longestStep = 2.8f;

    const float radiansPerStep = std::min (std::numbers::pi_v<float> * cutoff / sampleRate, // two steps for each sample
                                           longestStep / fastest);
    coefficients.gain = radiansPerStep;
    coefficients.cubicGain = radiansPerStep / 3.0f;
    coefficients.inputPole = makePoles (1.0f, 0.0f, 0.0f, 0.0f);
    coefficients.feedback = makePoles (-feedback, 1.0f, 1.0f, 1.0f);
}

//==============================================================================
forcedinline void LadderFilter::Channel::push (float input) noexcept
{
    even = outerWeight * (input + lastInput) - recursion * even;
    odd = middleWeight * input - recursion * odd;
    lastInput = input;
}

/** Moves the poles on by one Runge-Kutta step of the fourth order. */
forcedinline float LadderFilter::Channel::step (float input, const Coefficients& c, float inputTap, Poles poleTaps) noexcept
{
    const auto saturate = [&] (Poles value)
    {
        const auto limited = Poles::max (Poles (-1.0f), Poles::min (Poles (1.0f), value));
        return limited * c.gain - (limited * c.cubicGain) * (limited * limited);
    };

    // Each pole follows the saturated difference between what comes in and what it holds.
    const auto slope = [&] (Poles inputs, Poles outputs) { return saturate (inputs) - saturate (outputs); };
    const auto inputChange = [&] (Poles outputChange) { return passOn (outputChange) * c.feedback; };
    const auto inputs = inputChange (poles) + c.inputPole * input;

    const auto slope1 = slope (inputs, poles);
    const auto half1 = slope1 * 0.5f;
    const auto slope2 = slope (inputs + inputChange (half1), poles + half1);
    const auto half2 = slope2 * 0.5f;
    const auto slope3 = slope (inputs + inputChange (half2), poles + half2);
    const auto slope4 = slope (inputs + inputChange (slope3), poles + slope3);

    constexpr float sixth = 1.0f / 6.0f; // the last slope comes last here too, since everything waits for it
    poles = poles + (slope1 + (slope2 + slope3) * 2.0f) * sixth + slope4 * sixth;
    return inputTap * input + (poles * poleTaps).sum();
}

forcedinline float LadderFilter::Channel::pull (float evenOutput, float oddOutput) noexcept
{
    lastOutput = outerWeight * (oddOutput + lastOddOutput) + middleWeight * evenOutput - recursion * lastOutput;
    lastOddOutput = oddOutput;
    return lastOutput;
}

void LadderFilter::process (float* left, float* right, int numSamples, float inputGain, const Taps& taps) noexcept
{
    constexpr float upsamplingGain = 2.0f; // makes up for the zeros between the samples
    const float gainIn = upsamplingGain * inputGain / headroom;
    const auto poleTaps = makePoles (0.0f, taps.secondPole, 0.0f, taps.lastPole);
    const auto c = coefficients;
    auto [l, r] = channels;

    // The channels take turns, so that the processor works on both at a time.
    for (int i = 0; i < numSamples; ++i)
    {
        l.push (gainIn * left[i]);
        r.push (gainIn * right[i]);

        const float evenLeft = l.step (l.even, c, taps.input, poleTaps);
        const float evenRight = r.step (r.even, c, taps.input, poleTaps);
        const float oddLeft = l.step (l.odd, c, taps.input, poleTaps);
        const float oddRight = r.step (r.odd, c, taps.input, poleTaps);

        left[i] = headroom * l.pull (evenLeft, oddLeft);
        right[i] = headroom * r.pull (evenRight, oddRight);
    }

    channels = { l, r };
}

} // namespace halcyne
