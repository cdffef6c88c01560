// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "engines/dynamics/MeterInterval.h"
#include "engines/dynamics/neural/NeuralModelSlot.h"
#include "engines/dynamics/ToneFilter.h"

namespace halcyne
{

/** A neural model of the mono mix between two gains, and a tone filter. Without a model the input passes as it is. */
class NeuralAmpCore
{
public:
    struct Settings
    {
        float inputGain = 1.0f, outputGain = 1.0f;
        float tone = 0.5f; // 0..1
    };

    void prepare (double sampleRate) noexcept;
    void reset() noexcept;
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    /** Of the model's sound, in the last moment. */
    float getOutputPeak() const noexcept { return outputPeak; }

    NeuralModelSlot modelSlot;

private:
    void processChunk (const Settings&, float* left, float* right, int numSamples) noexcept;
    void restartAroundModel() noexcept;

    Glide inputGain, outputGain, filteredShare;
    ToneFilter<float> toneFilter;

    MeterInterval meterInterval;
    float peak = 0.0f;
    SharedValue<float> outputPeak;
};

} // namespace halcyne
