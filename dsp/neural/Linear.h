// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/FirFilter.h"
#include "dsp/neural/WeightReader.h"

namespace halcyne::nam
{

/** The model that is only an impulse response, and perhaps an offset. */
class Linear final : public DSP
{
public:
    Linear (int numTaps, bool hasBias, WeightReader& reader)
    {
        const auto taps = reader.take (numTaps);
        filter.setTaps (std::vector<double> (taps.begin(), taps.end()));
        bias = hasBias ? reader.takeOne() : 0.0f;
    }

    void process (const float* input, float* output, int numFrames) noexcept override
    {
        for (int i = 0; i < numFrames; ++i)
            output[i] = filter.process (input[i]) + bias;
    }

    void prewarm() noexcept override {}
    void reset() noexcept override { filter.reset(); }

private:
    FirFilter filter;
    float bias = 0.0f;
};

} // namespace halcyne::nam
