// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/neural/NeuralModel.h"

#include <span>
#include <vector>

namespace halcyne::nam
{

/** Deals out a file's one long list of weights to the layers of a model.

    Layers take their weights before they make room for them, so a small file can't claim a huge model.
*/
class WeightReader
{
public:
    explicit WeightReader (std::vector<float> allWeights) : weights (std::move (allWeights)) {}

    std::span<const float> take (int count)
    {
        if ((size_t) count > weights.size() - numTaken)
            throw ModelError ("The file has too few weights for its model.");

        numTaken += (size_t) count;
        return std::span (weights).subspan (numTaken - (size_t) count, (size_t) count);
    }

    float takeOne() { return take (1)[0]; }

    void expectEnd() const
    {
        if (numTaken < weights.size())
            throw ModelError ("The file has too many weights for its model.");
    }

private:
    std::vector<float> weights;
    size_t numTaken = 0;
};

} // namespace halcyne::nam
