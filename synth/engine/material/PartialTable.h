// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBasics.h"

#include <functional>
#include <memory>
#include <vector>

namespace halcyne
{

/** One channel of a sample as harmonics that change from frame to frame, and 16 bands of the noise between them. */
struct PartialTable
{
    using Pointer = std::shared_ptr<const PartialTable>;

    static constexpr int maxPartials = 128, numAirBands = 16;
    static constexpr int frameLength = 4096, hop = 1024;

    std::vector<float> amplitudes, phases; // frame after frame; the largest amplitude or band level is 1
    std::vector<float> ratios;             // each partial's frequency over the pitch
    int numFrames = 0, numPartials = 0;
    int startFrame = 0; // the first that is not silent
    double pitch = 0.0, sampleRate = 0.0;

    std::vector<float> bandLevels; // frame after frame
    std::array<float, numAirBands> bandCentres {};
    std::array<int, numAirBands> bandOctaves {}; // which of the eight band gains scales it
    std::array<bool, numAirBands> bandActive {};

    juce::String name;
};

/** nullptr for less than a frame of samples, for a pitch at which no partial fits, and when it is told to stop, which it
    asks once in each frame. */
PartialTable::Pointer analysePartials (const std::vector<float>& samples,
                                       double sampleRate,
                                       double pitch,
                                       const juce::String& name = {},
                                       const std::function<bool()>& shouldStop = {});

} // namespace halcyne
