// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/SoftClip.h"
#include "dsp/StereoSample.h"

namespace halcyne
{

// What the cores of the delays and the reverbs share.

/** The time constant of a 10 Hz one-pole, with which a tape head goes to its new place. */
inline constexpr double headGlideSeconds = 0.0159155;

/** The time constant of levels and cutoffs. */
inline constexpr double glideSeconds = 0.01;

void prepareGlides (double sampleRate, auto&... glides) noexcept
{
    (glides.prepare (glideSeconds, sampleRate), ...);
}

void resetAll (auto&... parts) noexcept
{
    (parts.reset(), ...);
}

forcedinline StereoSample clampSides (StereoSample sample, float ceiling) noexcept
{
    return StereoSample::min (StereoSample (ceiling), StereoSample::max (StereoSample (-ceiling), sample));
}

forcedinline StereoSample softClipSides (StereoSample sample) noexcept
{
    if (clampSides (sample, softClipCleanUpTo) == sample) [[likely]]
        return sample;

    return makeStereo (softClip (leftOf (sample)), softClip (rightOf (sample)));
}

} // namespace halcyne
