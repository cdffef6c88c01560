// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

namespace halcyne
{

/** One sample of both channels in double precision, which deep filters at high rates need. */
using PreciseStereoSample = juce::dsp::SIMDRegister<double>;

forcedinline PreciseStereoSample makePreciseStereo (double left, double right) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return { _mm_set_pd (right, left) };
#else
    PreciseStereoSample result;
    result.set (0, left);
    result.set (1, right);
    return result;
#endif
}

forcedinline double leftOf (PreciseStereoSample sample) noexcept
{
    return sample.get (0);
}

forcedinline double rightOf (PreciseStereoSample sample) noexcept
{
    return sample.get (1);
}

forcedinline PreciseStereoSample toPrecise (StereoSample sample) noexcept
{
    return makePreciseStereo (leftOf (sample), rightOf (sample));
}

forcedinline StereoSample toSingle (PreciseStereoSample sample) noexcept
{
    return makeStereo ((float) leftOf (sample), (float) rightOf (sample));
}

} // namespace halcyne
