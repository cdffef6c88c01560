// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <cmath>
#include <cstring>

namespace halcyne
{

/** Small rules about blocks of samples that the whole audio road shares. */
namespace samples
{
/** False when any sample is infinite or not a number. */
inline bool areFinite (const float* data, int numSamples) noexcept
{
    constexpr juce::uint32 exponentMask = 0x7f800000;
    juce::uint32 bad = 0;

    for (int i = 0; i < numSamples; ++i)
    {
        juce::uint32 bits;
        std::memcpy (&bits, data + i, sizeof (bits));
        bad |= (juce::uint32) ((bits & exponentMask) == exponentMask);
    }

    return bad == 0;
}

/** Silences the samples that are not finite. */
inline void clearNonFinite (float* data, int numSamples) noexcept
{
    if (! areFinite (data, numSamples))
        for (int i = 0; i < numSamples; ++i)
            if (! std::isfinite (data[i]))
                data[i] = 0.0f;
}

inline float peakOf (const float* data, int numSamples) noexcept
{
    const auto range = juce::FloatVectorOperations::findMinAndMax (data, numSamples);
    return std::max ({ 0.0f, -range.getStart(), range.getEnd() });
}

inline float peakOf (const float* left, const float* right, int numSamples) noexcept
{
    return std::max (peakOf (left, numSamples), peakOf (right, numSamples));
}
} // namespace samples

} // namespace halcyne
