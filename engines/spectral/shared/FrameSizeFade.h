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
        length = std::max (1, (int) (seconds * sampleRate));
        reset();
    }

    void reset() noexcept
    {
        inputLevel = outputLevel = length;
        hasPlayed = false;
    }

    /** Calls render (start, numSamples) for the pieces of the block, and changeSize() at the sample where it is time. */
    template <typename ChangeSize, typename Render>
    void process (EngineOutput& block, bool sizeDiffers, ChangeSize&& changeSize, Render&& render) noexcept
    {
        for (int start = 0, end = 0; start < block.numSamples; start = end)
        {
            if (sizeDiffers && (! hasPlayed || outputLevel == 0))
            {
                changeSize();
                sizeDiffers = false;
                inputLevel = hasPlayed ? 0 : length;
                outputLevel = length;
            }

            end = sizeDiffers ? std::min (start + outputLevel, block.numSamples) : block.numSamples;
            inputLevelAtZero = inputLevel - start;
            fade (block, start, end, inputLevel, 1);
            render (start, end - start);
            fade (block, start, end, outputLevel, sizeDiffers ? -1 : 1);
            hasPlayed = true;
        }
    }

    /** During render(): fades a second input like the first. Its samples belong to the block from start on. */
    void fadeWithInput (float* samples, int start, int numSamples) const noexcept
    {
        for (int i = 0, level = inputLevelAtZero + start + 1; i < numSamples && level < length; ++i, ++level)
            samples[i] *= (float) level / (float) length;
    }

private:
    void fade (EngineOutput& block, int start, int end, int& level, int change) const noexcept
    {
        for (int i = start; i < end && (level < length || change < 0); ++i)
        {
            level += change;
            const float gain = (float) level / (float) length, left = block.left[i], right = block.right[i];
            block.left[i] = left * gain;
            block.right[i] = right * gain;
        }
    }

    int length = 1, inputLevel = 1, outputLevel = 1; // the levels go from 0 to the length, a step in each sample
    int inputLevelAtZero = 1;                        // where the input's ramp would be before the block's first sample
    bool hasPlayed = false;
};

} // namespace halcyne
