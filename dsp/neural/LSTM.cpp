// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/neural/LSTM.h"

namespace halcyne::nam
{

namespace
{
constexpr int numGates = 4;
constexpr int settlingFrames = 24000; // half a second at the rate at which models are trained

/** Some columns of a matrix with a row for each gate of each cell. Rows of zeros fill each gate up to a whole frame. */
WeightReader cutColumns (std::span<const float> matrix, int numCells, int firstColumn, int numColumns)
{
    const int rowLength = (int) matrix.size() / (numGates * numCells), stride = strideFor (numCells);
    std::vector<float> part ((size_t) (numGates * stride * numColumns));

    for (int row = 0; row < numGates * numCells; ++row)
        std::copy_n (matrix.begin() + row * rowLength + firstColumn,
                     numColumns,
                     part.begin() + (row / numCells * stride + row % numCells) * numColumns);

    return WeightReader (std::move (part));
}
} // namespace

LSTM::Layer::Layer (int numInputs, int numCells, WeightReader& reader) : state { Frames (numCells, 1), Frames (numCells, 1) }
{
    const auto matrix = reader.take (numGates * numCells * (numInputs + numCells));
    auto inputWeights = cutColumns (matrix, numCells, 0, numInputs);
    auto outputWeights = cutColumns (matrix, numCells, numInputs, numCells);
    auto bias = cutColumns (reader.take (numGates * numCells), numCells, 0, 1);

    const int numRows = numGates * strideFor (numCells);
    fromInput = { { numInputs, numRows }, inputWeights };
    fromInput.readBias (bias);
    fromOutputs = { { numCells, numRows }, outputWeights };

    std::ranges::copy (reader.take (numCells), state.outputs[0]);
    std::ranges::copy (reader.take (numCells), state.cells[0]);
    settledState = state;
}

LSTM::LSTM (int numLayers, int numCells, WeightReader& reader) : gates (numCells, numGates)
{
    for (int i = 0; i < numLayers; ++i)
        layers.emplace_back (i == 0 ? 1 : numCells, numCells, reader);

    head = { { numCells, 1 }, reader };
    head.readBias (reader);
}

void LSTM::process (const float* input, float* output, int numFrames) noexcept
{
    for (int i = 0; i < numFrames; ++i)
    {
        *sample[0] = input[i];
        const Frames* signal = &sample;

        for (auto& layer : layers)
        {
            // The four frames of the gates lie side by side, so they are written as one.
            layer.fromInput.process (*signal, gates, 1);
            layer.fromOutputs.addTo (layer.state.outputs, gates, 1);
            stepCells (gates, layer.state.cells[0], layer.state.outputs[0]);
            signal = &layer.state.outputs;
        }

        head.process (*signal, sample, 1);
        output[i] = *sample[0];
    }
}

void LSTM::prewarm() noexcept
{
    for (int i = 0; i < settlingFrames; ++i)
    {
        float silence = 0.0f;
        process (&silence, &silence, 1);
    }

    for (auto& layer : layers)
        layer.settledState = layer.state;
}

void LSTM::reset() noexcept
{
    for (auto& layer : layers)
        layer.state = layer.settledState; // of the same size, so nothing is allocated
}

} // namespace halcyne::nam
