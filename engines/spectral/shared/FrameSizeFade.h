// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/transformer/ProcessContext.h"

#include <algorithm>

namespace halcyne
{

/** A frame that changes its size starts from silence, which would click twice: where the old sound breaks off and where the
    new one sets in. So the output fades out before the change, and the input fades in after it. */
class FrameSizeFade
{
public:
    void prepare (double sampleRate) noexcept
    {
        constexpr double seconds = 0.01;
        step = (float) (1.0 / (seconds * sampleRate));
        reset();
    }

    void reset() noexcept
    {
        inputGain = outputGain = 1.0f;
        hasPlayed = false;
    }

    /** Call before each block is processed. True when the frame is to take its new size now. */
    bool beginBlock (EngineOutput& block, bool sizeDiffers) noexcept
    {
        const bool changesNow = sizeDiffers && (! hasPlayed || outputGain <= 0.0f);
        isWaiting = sizeDiffers && ! changesNow;

        if (changesNow && hasPlayed)
        {
            inputGain = 0.0f;
            outputGain = 1.0f;
        }

        fade (block, inputGain, step);
        return changesNow;
    }

    void endBlock (EngineOutput& block) noexcept
    {
        fade (block, outputGain, isWaiting ? -step : step);
        hasPlayed = true;
    }

private:
    static void fade (EngineOutput& block, float& gain, float change) noexcept
    {
        for (int i = 0; i < block.numSamples && (gain < 1.0f || change < 0.0f); ++i)
        {
            gain = std::clamp (gain + change, 0.0f, 1.0f);
            const float left = block.left[i], right = block.right[i];
            block.left[i] = left * gain;
            block.right[i] = right * gain;
        }
    }

    float step = 1.0f, inputGain = 1.0f, outputGain = 1.0f;
    bool hasPlayed = false, isWaiting = false;
};

} // namespace halcyne
