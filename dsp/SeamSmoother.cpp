// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/SeamSmoother.h"

#include <algorithm>
#include <cmath>

namespace halcyne
{

// Hides a jump in the sound by fading from the last sample put out before it to the new sound.
// process() keeps the last two samples of its output, and markSeam() holds the latest, so it must
// be called before the first block after the jump. Levels are summed over two samples, as a single
// one may be a zero crossing in a loud sound.
float SeamSmoother::getLastLevel() const noexcept
{
    return std::abs (last[0]) + std::abs (last[1]) + std::abs (beforeLast[0]) + std::abs (beforeLast[1]);
}

bool SeamSmoother::isSounding() const noexcept
{
    constexpr float silentBelow = 1.0e-4f;
    return getLastLevel() > silentBelow;
}

void SeamSmoother::forgetTail() noexcept
{
    constexpr float quiet = 1.0e-3f;

    if (! isFading() && getLastLevel() <= quiet)
        reset();
}

void SeamSmoother::markSeam (double sampleRate) noexcept
{
    constexpr double seconds = 0.005;

    if (isSounding())
    {
        held = last;
        remaining = length = std::max (1, (int) (seconds * sampleRate));
    }
}

void SeamSmoother::process (float* left, float* right, int numSamples) noexcept
{
    const int numFading = std::min (remaining, numSamples);

    for (int i = 0; i < numFading; ++i)
    {
        // The share starts at 1, so the first sample equals the held one, and ends at 1 / length.
        const float share = (float) (remaining - i) / (float) length;
        left[i] += (held[0] - left[i]) * share;
        right[i] += (held[1] - right[i]) * share;
    }

    remaining -= numFading;

    if (numSamples > 0)
    {
        // Taken after the fade, so that a seam during a fade starts from what was heard. A block
        // of one sample moves the old last back.
        beforeLast = numSamples > 1 ? std::array { left[numSamples - 2], right[numSamples - 2] } : last;
        last = { left[numSamples - 1], right[numSamples - 1] };
    }
}

} // namespace halcyne
