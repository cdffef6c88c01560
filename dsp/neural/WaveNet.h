// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/neural/FeedForwardModel.h"

#include <optional>

namespace halcyne::nam
{

/** Arrays of dilated convolutions with residual and skip connections (van den Oord et al., 2016).

    Every layer also hears the input itself, its "condition". What the layers of an array make is summed and goes through
    the array's head to the sum of the next; the last head is the sound.
*/
class WaveNet final : public FeedForwardModel
{
public:
    struct LayerShape
    {
        int numTaps = 3, dilation = 1;
        Activation activation;
        std::optional<Activation> gate;
    };

    struct ArrayShape
    {
        int numInputs = 1, numChannels = 1;
        int bottleneck = 1; // the channels inside a layer
        int headSize = 1, headTaps = 1;
        bool headHasBias = false;
        std::vector<LayerShape> layers;
    };

    WaveNet (const std::vector<ArrayShape>&, WeightReader&);

    void reset() noexcept override;

private:
    /** One side of a gated layer, or all of a plain one. */
    struct Branch
    {
        void process (const Frames& input, const Frames& condition, Frames& output, int numFrames) noexcept;

        Convolution convolution, conditioning;
        Activation activation;
    };

    struct Layer
    {
        Layer (const ArrayShape&, const LayerShape&, WeightReader&);

        std::vector<Branch> branches; // the second is the gate
        Convolution residual;
    };

    struct Array
    {
        Array (const ArrayShape&, WeightReader&);

        /** The sum holds what the array before has made, and gets this one's layers added. */
        void process (const Frames& input, const Frames& condition, Frames& sum, int numFrames, bool isLast) noexcept;

        Convolution entry, head;
        std::vector<Layer> layers;
        Frames signal, activated, gate, headOutput;
    };

    void processChunk (const Frames& input, float* output, int numFrames) noexcept override;

    std::vector<Array> arrays;
    Frames firstSum;
    float headScale = 1.0f;
};

} // namespace halcyne::nam
