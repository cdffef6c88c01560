// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>

namespace halcyne
{

/** How the compressor's meters move from one frame to the next: they jump to more and sink back slowly. All in dB. */
struct CompressorMeters
{
    static constexpr float lowestLevel = -60.0f, deepestReduction = 24.0f;

    void advance (float newInput, float newOutput, float newReduction) noexcept
    {
        constexpr float levelFall = 1.1f, reductionFall = 0.77f, heldFall = 0.5f;
        constexpr int framesToHold = 30;

        input = std::max (input - levelFall, std::clamp (newInput, lowestLevel, 0.0f));
        output = std::max (output - levelFall, std::clamp (newOutput, lowestLevel, 0.0f));
        reduction = std::max (reduction - reductionFall, std::clamp (newReduction, 0.0f, deepestReduction));

        framesHeld = reduction >= heldReduction ? 0 : framesHeld + 1;
        heldReduction = std::max (reduction, heldReduction - (framesHeld > framesToHold ? heldFall : 0.0f));
    }

    float input = lowestLevel, output = lowestLevel, reduction = 0.0f, heldReduction = 0.0f;
    int framesHeld = 0;
};

} // namespace halcyne
