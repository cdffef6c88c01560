// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/LadderFilter.h"

namespace halcyne
{

namespace
{
using Quad = juce::dsp::SIMDRegister<float>;

constexpr float headroom = 3.0f; // where the poles stop following their input; they count in units of it

/** The resampling filter: a second-order low-pass at half the double rate. Its recursion skips the sample before, so
    the two samples that one input sample becomes don't depend on each other. */
constexpr float outerWeight = 0.29289322f;
constexpr float middleWeight = 2.0f * outerWeight;
constexpr float recursion = 0.17157288f;

/** The second half of one and the first half of the other. */
forcedinline Quad join (Quad first, Quad second) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return { _mm_shuffle_ps (first.value, second.value, _MM_SHUFFLE (1, 0, 3, 2)) };
#else
    Quad result;
    result.set (0, first.get (2));
    result.set (1, first.get (3));
    result.set (2, second.get (0));
    result.set (3, second.get (1));
    return result;
#endif
}
} // namespace

LadderFilter::Shape::Shape (const Taps& taps) noexcept : lowPass (taps.lowPass), entrance (taps.entrance)
{
    const auto forBoth = [&] (size_t pole) { return makeStereo (taps.poles[pole], taps.poles[pole]); };
    const auto nextTo = [] (Quad first, Quad second) { return first + join (Quad (0.0f), second); };
    poles = { nextTo (forBoth (0), forBoth (1)), nextTo (forBoth (2), forBoth (3)) };
}

void LadderFilter::setCoefficients (float cutoff, float feedback, float sampleRate) noexcept
{
    // The fastest movement of the ladder, in cutoffs; a step must not go too far along it, or a tone of its own arises.
    const float bend = std::sqrt (std::sqrt (0.25f * feedback));
    const float fastest = std::hypot (1.0f + bend, bend);
    constexpr float longestStep = 2.8f;

    coefficients.gain = std::min (juce::MathConstants<float>::pi * cutoff / sampleRate, // two steps for each sample
                                  longestStep / fastest);
    coefficients.cubicGain = coefficients.gain / 3.0f;
    feedbackRamp.aim (feedback);
}

/** How far the poles go in a part of a step: each follows the saturated difference between the one before and itself. */
forcedinline LadderFilter::Poles LadderFilter::Coefficients::findMove (Quad input,
                                                                       const Poles& poles,
                                                                       float share) const noexcept
{
    const float linear = share * gain, cubic = share * cubicGain;
    const auto saturate = [=] (Quad value) {
        const auto limited = Quad::max (Quad (-1.0f), Quad::min (Quad (1.0f), value));
        return limited * linear - (limited * cubic) * (limited * limited);
    };

    const auto first = saturate (input - poles.upper * feedback); // its second half comes from the last pole
    const auto lower = saturate (poles.lower);
    const auto upper = saturate (poles.upper);
    return { join (first, lower) - lower, join (lower, upper) - upper };
}

/** Moves the poles on by one Runge-Kutta step of the fourth order. The output is in the second half. */
forcedinline Quad LadderFilter::State::step (Quad input, const Coefficients& c, const Shape& shape) noexcept
{
    const auto sum = [] (const Poles& a, const Poles& b) -> Poles { return { a.lower + b.lower, a.upper + b.upper }; };

    const auto half1 = c.findMove (input, poles, 0.5f);
    const auto half2 = c.findMove (input, sum (poles, half1), 0.5f);
    const auto whole = c.findMove (input, sum (poles, half2), 1.0f);
    const auto sixth = c.findMove (input, sum (poles, whole), 1.0f / 6.0f);

    // The input stands still during the step, so only the poles' means over it can cancel with it and with each other.
    constexpr float third = 1.0f / 3.0f;
    const auto meanLower = poles.lower + (half1.lower + half2.lower + whole.lower * 0.5f) * third;
    const auto meanUpper = poles.upper + (half1.upper + half2.upper + whole.upper * 0.5f) * third;
    const auto tapped = meanLower * shape.poles.lower + meanUpper * shape.poles.upper;
    const auto entrance = input - meanUpper * c.feedback;

    // The last move comes last here too, since everything that follows waits for it.
    poles.lower += (half1.lower + half2.lower * 2.0f + whole.lower) * third;
    poles.upper += (half1.upper + half2.upper * 2.0f + whole.upper) * third;
    poles = sum (poles, sixth);

    return entrance * shape.entrance + (tapped + join (tapped, tapped)) + poles.upper * shape.lowPass;
}

void LadderFilter::process (float* left, float* right, int numSamples, float inputGain, const Taps& taps) noexcept
{
    constexpr float upsamplingGain = 2.0f; // makes up for the zeros between the samples
    const float gainIn = upsamplingGain * inputGain / headroom;
    auto c = coefficients;
    const Shape shape (taps);
    auto s = state; // copies stay in the processor's registers

    for (int i = 0; i < numSamples; ++i)
    {
        const auto sample = makeStereo (left[i], right[i]) * gainIn;
        const auto input = join (sample, sample) + sample;
        s.even = (input + s.lastInput) * outerWeight - s.even * recursion;
        s.odd = input * middleWeight - s.odd * recursion;
        s.lastInput = input;

        c.feedback = feedbackRamp.next();
        const auto evenOutput = s.step (s.even, c, shape);
        const auto oddOutput = s.step (s.odd, c, shape);

        s.lastOutput = (oddOutput + s.lastOddOutput) * outerWeight + evenOutput * middleWeight - s.lastOutput * recursion;
        s.lastOddOutput = oddOutput;
        left[i] = headroom * s.lastOutput.get (2);
        right[i] = headroom * s.lastOutput.get (3);
    }

    state = s;
}

} // namespace halcyne
