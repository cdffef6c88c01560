// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/neural/WaveNet.h"

namespace halcyne::nam
{

namespace
{
// An array adds its layers to the head output of the one before, so its bottleneck must equal that
// head size. After an array with 16 channels and a head size of 8 comes one with 16 inputs and a
// bottleneck of 8. There must be at least one shape.
void checkConnections (const std::vector<WaveNet::ArrayShape>& shapes)
{
    bool fit = shapes.front().numInputs == 1 && shapes.back().headSize == 1;

    for (size_t i = 1; i < shapes.size(); ++i)
        fit = fit && shapes[i].numInputs == shapes[i - 1].numChannels && shapes[i].bottleneck == shapes[i - 1].headSize;

    if (! fit)
        throw ModelError ("The model's layer arrays don't lead from one input channel to one output channel.");
}
} // namespace

void WaveNet::Branch::process (const Frames& input, const Frames& condition, Frames& output, int numFrames) noexcept
{
    convolution.process (input, output, numFrames);
    conditioning.addTo (condition, output, numFrames);
    activation.apply (output, numFrames);
}

WaveNet::Layer::Layer (const ArrayShape& array, const LayerShape& shape, WeightReader& reader) : branches (shape.gate ? 2 : 1)
{
    branches.front().activation = shape.activation;

    if (shape.gate)
        branches.back().activation = *shape.gate;

    // The file has both branches as the halves of one convolution.
    for (auto& branch : branches)
        branch.convolution = { { array.numChannels, array.bottleneck, shape.numTaps, shape.dilation }, reader };

    // The order of reading is the file's: the weights of both branches, then the biases of both.
    // Reading each branch's bias straight after its weights would take just as many numbers, so no
    // count would reveal the mix-up.
    for (auto& branch : branches)
        branch.convolution.readBias (reader);

    for (auto& branch : branches)
        branch.conditioning = { { 1, array.bottleneck }, reader };

    residual = { { array.bottleneck, array.numChannels }, reader };
    residual.readBias (reader);
}

//==============================================================================
WaveNet::Array::Array (const ArrayShape& shape, WeightReader& reader)
    : entry ({ shape.numInputs, shape.numChannels }, reader),
      signal (shape.numChannels),
      activated (shape.bottleneck),
      gate (shape.bottleneck),
      headOutput (shape.headSize)
{
    for (const auto& layer : shape.layers)
        layers.emplace_back (shape, layer, reader);

    // The entry is declared first, so it has taken its weights before the layers. The head's come
    // after those of all layers, which is why it is assigned here and not in the initialiser list.
    head = { { shape.bottleneck, shape.headSize, shape.headTaps }, reader };

    if (shape.headHasBias)
        head.readBias (reader);
}

void WaveNet::Array::process (const Frames& input, const Frames& condition, Frames& sum, int numFrames, bool isLast) noexcept
{
    entry.process (input, signal, numFrames);

    for (auto& layer : layers)
    {
        layer.branches.front().process (signal, condition, activated, numFrames);

        if (layer.branches.size() > 1)
        {
            layer.branches.back().process (signal, condition, gate, numFrames);
            activated.multiply (gate, numFrames);
        }

        sum.add (activated, numFrames);

        // In an earlier array even the last layer's residual counts, as the next array takes this
        // signal as its input.
        if (! isLast || &layer != &layers.back()) // nothing listens to the very last residual
            layer.residual.addTo (activated, signal, numFrames);
    }

    head.process (sum, headOutput, numFrames);
}

//==============================================================================
WaveNet::WaveNet (const std::vector<ArrayShape>& shapes, WeightReader& reader) : firstSum (shapes.front().bottleneck)
{
    // Runs before any array is built, so that mismatched shapes are reported as such and not as a
    // wrong number of weights.
    checkConnections (shapes);

    for (const auto& shape : shapes)
        arrays.emplace_back (shape, reader);

    headScale = reader.takeOne();
}

void WaveNet::reset() noexcept
{
    // Resets just the convolutions that are given a number of taps.
    for (auto& array : arrays)
    {
        array.head.reset();

        for (auto& layer : array.layers)
            for (auto& branch : layer.branches)
                branch.convolution.reset();
    }
}

void WaveNet::processChunk (const Frames& input, float* output, int numFrames) noexcept
{
    // The first array adds to this sum too, so what the last chunk left there has to go.
    std::fill_n (firstSum[0], numFrames * firstSum.getStride(), 0.0f);
    const Frames* signal = &input;
    Frames* sum = &firstSum;

    for (auto& array : arrays)
    {
        // The condition stays the model's own input throughout, while signal and sum pass from
        // array to array.
        array.process (*signal, input, *sum, numFrames, &array == &arrays.back());
        signal = &array.signal;
        sum = &array.headOutput;
    }

    sum->writeTo (output, numFrames, headScale);
}

} // namespace halcyne::nam
