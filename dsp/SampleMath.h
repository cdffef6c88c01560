// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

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
    float peak = 0.0f;

    for (int i = 0; i < numSamples; ++i)
        peak = std::max (peak, std::abs (data[i]));

    return peak;
}
} // namespace samples

/** A gain that goes to its new value across one block, and holds still while it hardly changes. */
class BlockGain
{
public:
    void reset (float newGain) noexcept { gain = newGain; }

    /** The next block has its own gain from its first sample on. */
    void restart() noexcept { gain = unknown; }

    void apply (float* data, int numSamples, float target) const noexcept
    {
        if (std::abs (target - gain) > smallestStep)
        {
            const float step = (target - gain) / (float) numSamples;

            for (int i = 0; i < numSamples; ++i)
                data[i] *= gain + step * (float) i;
        }
        else if (std::abs (target - 1.0f) > smallestStep)
        {
            for (int i = 0; i < numSamples; ++i)
                data[i] *= target;
        }
    }

    /** Applies the gain to both channels and keeps it for the next block. */
    void moveTo (float target, float* left, float* right, int numSamples) noexcept
    {
        if (gain <= unknown)
            gain = target;

        apply (left, numSamples, target);

        if (right != left)
            apply (right, numSamples, target);

        gain = target;
    }

private:
    static constexpr float smallestStep = 0.0001f;
    static constexpr float unknown = -1.0f;

    float gain = 1.0f;
};

} // namespace halcyne
