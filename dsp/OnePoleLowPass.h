// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

namespace halcyne
{

/** The gentlest low-pass, 6 dB per octave, of one channel or two. */
template <typename Sample>
class OnePoleLowPass
{
public:
    void prepare (double cutoff, double sampleRate) noexcept
    {
        const double g = std::tan (juce::MathConstants<double>::pi * std::min (cutoff / sampleRate, 0.45));
        share = (float) (g / (1.0 + g));
    }

    void reset() noexcept { state = {}; }

    /** As if the input had been this for long. */
    void settleAt (Sample value) noexcept { state = value; }

    forcedinline Sample process (Sample input) noexcept
    {
        const auto change = (input - state) * share;
        const auto output = state + change;
        state = output + change;
        return output;
    }

private:
    float share = 1.0f;
    Sample state {};
};

} // namespace halcyne
