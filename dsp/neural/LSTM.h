// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/neural/Layers.h"

namespace halcyne::nam
{

/** Layers of long short-term memory (Hochreiter and Schmidhuber, 1997), with a weighted sum of the last as the sound. */
class LSTM final : public DSP
{
public:
    LSTM (int numLayers, int numCells, WeightReader&);

    void process (const float* input, float* output, int numFrames) noexcept override;
    void prewarm() noexcept override;
    void reset() noexcept override;

private:
    /** One frame of each. */
    struct State
    {
        Frames outputs, cells;
    };

    struct Layer
    {
        Layer (int numInputs, int numCells, WeightReader&);

        Convolution fromInput, fromOutputs; // each to all four gates
        State state, settledState;
    };

    std::vector<Layer> layers;
    Convolution head;
    Frames sample { 1, 1 }, gates;
};

} // namespace halcyne::nam
