// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SoftClip.h"
#include "dsp/WholeRuns.h"

namespace halcyne
{

forcedinline StereoSample sampleOf (const StereoRun& run, size_t index) noexcept
{
    return makeStereo (run[0][index], run[1][index]);
}

/** The run of the StereoSamples that a function returns for each index in turn. */
forcedinline StereoRun makeRun (auto&& sampleAt) noexcept
{
    StereoRun run;

    for (size_t i = 0; i < ControlClock::interval; ++i)
    {
        const StereoSample sample = sampleAt (i);
        run[0][i] = leftOf (sample);
        run[1][i] = rightOf (sample);
    }

    return run;
}

/** What a function makes of each StereoSample in turn. */
forcedinline StereoRun transformed (const StereoRun& run, auto&& function) noexcept
{
    return makeRun ([&] (size_t i) { return function (sampleOf (run, i)); });
}

/** Next to nothing for a run that is not near the limits. */
inline void softClipRun (MonoRun& run) noexcept
{
    int numLoud = 0;

    for (const float sample : run)
        numLoud += std::abs (sample) > softClipCleanUpTo ? 1 : 0;

    if (numLoud > 0)
        std::ranges::transform (run, run.begin(), softClip);
}

} // namespace halcyne
