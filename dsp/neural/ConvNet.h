// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/neural/FeedForwardModel.h"

namespace halcyne::nam
{

/** A plain stack of dilated convolutions of two taps, each with an activation and perhaps a batch norm before it. */
class ConvNet final : public FeedForwardModel
{
public:
    static constexpr int numTaps = 2;

    struct Shape
    {
        int numChannels = 1;
        std::vector<int> dilations;
        bool hasBatchNorm = false;
        Activation activation;
    };

    ConvNet (const Shape&, WeightReader&);

    void reset() noexcept override;

private:
    void processChunk (const Frames& input, float* output, int numFrames) noexcept override;

    std::vector<Convolution> blocks;
    Activation activation;
    Convolution head;
    std::array<Frames, 2> signals; // the blocks write to them in turn
    Frames headOutput;
};

} // namespace halcyne::nam
