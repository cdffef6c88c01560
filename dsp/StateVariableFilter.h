// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

namespace halcyne
{

/** The tuning of a StateVariableFilter. Filters that are tuned alike share one. */
struct StateVariableCoefficients
{
    StateVariableCoefficients() = default;

    /** From the integrators' gain, and a damping of 1 / Q. */
    StateVariableCoefficients (float g, float damping) noexcept
        : k (damping), a1 (1.0f / (1.0f + g * (g + damping))), a2 (g * a1), a3 (g * a2)
    {
    }

    /** The integrators' gain for a cutoff in Hz, which is kept below half the rate. */
    static float gainFor (float cutoff, float sampleRate) noexcept
    {
        return std::tan (juce::MathConstants<float>::pi * std::min (cutoff / sampleRate, 0.499f));
    }

    static StateVariableCoefficients tuned (float cutoff, float q, float sampleRate) noexcept
    {
        return { gainFor (cutoff, sampleRate), 1.0f / q };
    }

    float k = 2.0f, a1 = 1.0f, a2 = 0.0f, a3 = 0.0f;
};

/** A two-pole filter of a float or a StereoSample that stays stable however fast its cutoff moves.

    Its two integrators follow the trapezoidal rule (Zavalishin, "The Art of VA Filter Design", chapter 4).
*/
template <typename Sample>
class StateVariableFilter
{
public:
    /** The band's gain at the cutoff is Q. A notch is low + high. */
    struct Outputs
    {
        Sample low, band, high;
    };

    void reset() noexcept { band = low = Sample {}; }

    forcedinline Outputs process (Sample input, const StateVariableCoefficients& c) noexcept
    {
        const Sample difference = input - low;
        const Sample bandOutput = band * c.a1 + difference * c.a2;
        const Sample lowOutput = low + band * c.a2 + difference * c.a3;
        band = bandOutput * 2.0f - band;
        low = lowOutput * 2.0f - low;
        return { lowOutput, bandOutput, input - bandOutput * c.k - lowOutput };
    }

private:
    Sample band {}, low {};
};

} // namespace halcyne
