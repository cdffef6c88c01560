// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>

namespace halcyne
{

/** The plug-in cuts the host's blocks into runs of at most so many samples. Modulation moves once in so many. */
inline constexpr int maxRunLength = 256;

/** What an engine reads in one block. */
struct ProcessContext
{
    const float* inputLeft = nullptr;
    const float* inputRight = nullptr;

    /** Both null when the engine takes no modifier. */
    const float* modifierLeft = nullptr;
    const float* modifierRight = nullptr;

    /** Both null when there is no sidechain in this block. */
    const float* sidechainLeft = nullptr;
    const float* sidechainRight = nullptr;

    /** The layers' outputs; null for a layer that has none to read. */
    std::array<const float*, 8> layerLeft {};
    std::array<const float*, 8> layerRight {};
    int numLayers = 0;

    int layerIndex = 0;
    int numSamples = 0;
    double sampleRate = 48000.0;
    double tempo = 120.0;
    bool isPlaying = false;
};

/** The block an engine writes its wet result to. It holds the input when the engine is called. */
struct EngineOutput
{
    float* left = nullptr;
    float* right = nullptr; // equals left for a one-channel output
    int numSamples = 0;
};

} // namespace halcyne
