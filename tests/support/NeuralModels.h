// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SeededRandom.h"

#include <string>

namespace neuralModels
{

// The texts of .nam files with made-up weights, which are the same at every call.

inline std::string make (const std::string& architecture, const std::string& config, const std::string& weights)
{
    // The braces and brackets are added here: config is a list of JSON members without its braces,
    // and weights are numbers with commas between them.
    return R"({"version": "0.5.4", "architecture": ")" + architecture + R"(", "config": {)" + config + R"(}, "weights": [)"
           + weights + "]}";
}

inline std::string randomWeights (int count, float lowest, float highest)
{
    // The count is the seed, so the same count and range give the same text again.
    halcyne::SeededRandom random ((std::uint32_t) count);
    std::string text;

    for (int i = 0; i < count; ++i)
        text += (i > 0 ? "," : "") + std::to_string (lowest + (highest - lowest) * random.nextUnit());

    return text;
}

// With a receptive field of one sample the model computes factor * input + offset. The weight
// comes first in the list and the bias last.
inline std::string gain (float factor, float offset = 0.0f)
{
    return make ("Linear", R"("receptive_field": 1, "bias": true)", std::to_string (factor) + "," + std::to_string (offset));
}

/** The size that most amplifiers are captured in. */
inline std::string usualWaveNet()
{
    const std::string shared =
        R"("condition_size": 1, "kernel_size": 3, "dilations": [1,2,4,8,16,32,64,128,256,512], "activation": "Tanh", "gated": false)";
    // The first layer array takes 10864 weights and the second 2937, together 13801. The 0.5 after
    // them is the head scale, which the format keeps as its last weight. A change to channels,
    // kernel or dilations changes the count.
    return make ("WaveNet",
                 R"("head": null, "head_scale": 0.02, "layers": [{"input_size": 1, "channels": 16, "head_size": 8, "head_bias": false, )" + shared
                     + R"(}, {"input_size": 16, "channels": 8, "head_size": 1, "head_bias": true, )" + shared + "}]",
                 randomWeights (13801, -0.25f, 0.25f) + ",0.5");
}

inline std::string lstm (int numLayers, int numCells)
{
    // Each layer has 4 * cells * (inputs + cells) weights, 4 * cells biases and 2 * cells initial
    // states. The product counts every layer as if it had numCells inputs, the subtraction
    // corrects the first, which has one, and the head adds numCells + 1. For 2 layers of 3 cells:
    // 180 - 24 + 4 = 160.
    const int numWeights = numLayers * numCells * (8 * numCells + 6) - 4 * numCells * (numCells - 1) + numCells + 1;
    return make ("LSTM",
                 R"("input_size": 1, "num_layers": )" + std::to_string (numLayers) + R"(, "hidden_size": )" + std::to_string (numCells),
                 randomWeights (numWeights, -0.6f, 0.6f));
}

} // namespace neuralModels
