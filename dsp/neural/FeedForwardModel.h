// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/neural/Layers.h"

namespace halcyne::nam
{

/** A model made of convolutions alone, which settles on one frame of silence (see Convolution). */
class FeedForwardModel : public DSP
{
public:
    void process (const float* input, float* output, int numFrames) noexcept final
    {
        forEachChunk (numFrames, [&] (int start, int count) {
            inputFrames.readFrom (input + start, count);
            processChunk (inputFrames, output + start, count);
        });
    }

    void prewarm() noexcept final
    {
        float silence = 0.0f;
        process (&silence, &silence, 1);
        reset();
    }

private:
    virtual void processChunk (const Frames& input, float* output, int numFrames) noexcept = 0;

    Frames inputFrames;
};

} // namespace halcyne::nam
