// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_dsp/juce_dsp.h>

namespace halcyne
{

/** One sample of both channels, for filters that do the same to each: both take the time of one. */
using StereoSample = juce::dsp::SIMDRegister<float>;
static_assert (StereoSample::size() == 4, "wider registers need other instructions below");

forcedinline StereoSample makeStereo (float left, float right) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return { _mm_unpacklo_ps (_mm_set_ss (left), _mm_set_ss (right)) };
#else
    StereoSample result;
    result.set (0, left);
    result.set (1, right);
    return result;
#endif
}

/** From a left and a right that lie side by side. */
forcedinline StereoSample loadStereo (const float* sides) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return { _mm_castsi128_ps (_mm_loadu_si64 (sides)) };
#else
    return makeStereo (sides[0], sides[1]);
#endif
}

forcedinline float leftOf (StereoSample sample) noexcept
{
    return sample.get (0);
}

forcedinline float rightOf (StereoSample sample) noexcept
{
    return sample.get (1);
}

forcedinline StereoSample withSidesSwapped (StereoSample sample) noexcept
{
    return makeStereo (rightOf (sample), leftOf (sample));
}

/** Replaces each sample of two channels by what the function makes of it. */
template <typename Function>
forcedinline void processStereo (float* left, float* right, int numSamples, Function&& function) noexcept
{
    for (int i = 0; i < numSamples; ++i)
    {
        const StereoSample output = function (makeStereo (left[i], right[i]));
        left[i] = leftOf (output);
        right[i] = rightOf (output);
    }
}

/** Divides each side by its own divisor. */
forcedinline StereoSample divided (StereoSample dividend, StereoSample divisor) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return { _mm_div_ps (dividend.value, divisor.value) };
#else
    return makeStereo (leftOf (dividend) / leftOf (divisor), rightOf (dividend) / rightOf (divisor));
#endif
}

} // namespace halcyne
