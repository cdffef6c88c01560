// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/neural/ConvNet.h"

namespace halcyne::nam
{

namespace
{
/** Once it has been trained, a batch norm is a gain and an offset for each channel. */
void foldBatchNormInto (Convolution& block, int numChannels, WeightReader& reader)
{
    // The groups lie one after another among the weights, so they have to be taken in exactly this
    // order, the single epsilon last.
    const auto mean = reader.take (numChannels);
    const auto variance = reader.take (numChannels);
    const auto weight = reader.take (numChannels);
    const auto bias = reader.take (numChannels);
    const float epsilon = reader.takeOne();

    for (size_t i = 0; i < mean.size(); ++i)
    {
        if (variance[i] + epsilon <= 0.0f)
            throw ModelError ("A batch norm of the model has a variance that isn't positive.");

        // weight * (x - mean) / sqrt (variance + epsilon) + bias, multiplied out. With weight 2,
        // variance plus epsilon 4, mean 3 and bias 1, the gain is 1 and the offset -2, so an x of
        // 5 gives 3 either way.
        const float gain = weight[i] / std::sqrt (variance[i] + epsilon);
        block.scaleOutput ((int) i, gain, bias[i] - gain * mean[i]);
    }
}
} // namespace

ConvNet::ConvNet (const Shape& shape, WeightReader& reader)
    : activation (shape.activation), signals { Frames (shape.numChannels), Frames (shape.numChannels) }
{
    for (const int dilation : shape.dilations)
    {
        auto& block = blocks.emplace_back (
            Convolution::Shape { blocks.empty() ? 1 : shape.numChannels, shape.numChannels, numTaps, dilation }, reader);

        // A block with a batch norm has no bias of its own among the weights: it stays zero until
        // the fold sets it to the offset.
        if (shape.hasBatchNorm)
            foldBatchNormInto (block, shape.numChannels, reader);
        else
            block.readBias (reader);
    }

    head = { { shape.numChannels, 1 }, reader };
    head.readBias (reader);
}

void ConvNet::reset() noexcept
{
    // The head is left out because its single tap never looks back.
    for (auto& block : blocks)
        block.reset();
}

void ConvNet::processChunk (const Frames& input, float* output, int numFrames) noexcept
{
    const Frames* signal = &input;

    for (size_t i = 0; i < blocks.size(); ++i)
    {
        // Block i reads what block i - 1 wrote and fills the other buffer, since a convolution
        // still needs its input after writing its first outputs.
        auto& next = signals[i % 2];
        blocks[i].process (*signal, next, numFrames);
        activation.apply (next, numFrames);
        signal = &next;
    }

    head.process (*signal, headOutput, numFrames);
    headOutput.writeTo (output, numFrames);
}

} // namespace halcyne::nam
