// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/shared/WetDryFrame.h"

namespace halcyne
{

// Does the work before and after the frame for each piece of a block. take() copies the input
// before mixInto() writes over it, and delays the dry copy by the frame's size to match the wet
// one.
void WetDryFrame::take (const float* left, const float* right, int length) noexcept
{
    for (size_t i = 0; i < (size_t) length; ++i)
    {
        const auto blocked = blocker.process (makeStereo (left[i], right[i]));
        wet[0][i] = leftOf (blocked);
        wet[1][i] = rightOf (blocked);
        dry[0][i] = left[i];
        dry[1][i] = right[i];
        added[0][i] = added[1][i] = 0.0f;
    }

    dryDelay.process (dry[0].data(), dry[1].data(), length, frame.getSize());
}

void WetDryFrame::mixInto (float* left, float* right, int length, float mix) noexcept
{
    for (size_t i = 0; i < (size_t) length; ++i)
    {
        // One step for both channels, so that they fade alike.
        const float share = mixGlide.next (mix);
        left[i] = (1.0f - share) * dry[0][i] + share * (wet[0][i] + added[0][i]);
        right[i] = (1.0f - share) * dry[1][i] + share * (wet[1][i] + added[1][i]);
    }
}

} // namespace halcyne
