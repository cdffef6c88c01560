// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <cmath>

namespace halcyne
{

/** Small rules about blocks of samples that the whole audio road shares. */
namespace samples
{
/** The greatest magnitude. It is not finite if a sample isn't. */
float peakOf (const float* data, int numSamples) noexcept;

/** False when any sample is infinite or not a number. */
inline bool areFinite (const float* data, int numSamples) noexcept
{
    return std::isfinite (peakOf (data, numSamples));
}

/** Silences the samples that are not finite. */
inline void clearNonFinite (float* data, int numSamples) noexcept
{
    if (! areFinite (data, numSamples))
        for (int i = 0; i < numSamples; ++i)
            if (! std::isfinite (data[i]))
                data[i] = 0.0f;
}

inline float peakOf (const float* left, const float* right, int numSamples) noexcept
{
    return std::max (peakOf (left, numSamples), peakOf (right, numSamples));
}
} // namespace samples

} // namespace halcyne
