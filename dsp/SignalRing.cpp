// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/SignalRing.h"

namespace halcyne
{

// Mixes a stereo signal down to its mean for a reader that runs alongside.
void SignalRing::write (const float* left, const float* right, int numSamples) noexcept
{
    for (int i = 0; i < numSamples; ++i)
        history.push (0.5f * (left[i] + right[i]));
}

void SignalRing::readLatest (std::span<float> destination) const noexcept
{
    // The other half is headroom: the writer goes on during the copy.
    jassert (destination.size() <= size / 2);
    history.readLatest (destination);
}

} // namespace halcyne
