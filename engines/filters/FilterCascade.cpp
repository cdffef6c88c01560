// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/FilterCascade.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace halcyne
{

namespace
{
// Filters a stereo signal in place through a chain of second-order sections, as a low-pass or a
// high-pass. setSettings works out two sets of coefficients and leaves the sections' state alone,
// so settings can change while sound runs. It needs the sample rate, so prepare comes first.
constexpr float lowestCutoff = 20.0f;
constexpr float highestCutoff = 20000.0f;
constexpr float highestCutoffInRate = 0.499f; // as a share of the sample rate
constexpr float highestResonance = 0.99f;     // just before the filter would sing by itself
} // namespace

// The division solves the feedback loop within a sample in advance, so process needs no iteration.
FilterCascade::Coefficients::Coefficients (float g, float damping) noexcept
    : k (damping), a1 (1.0f / (1.0f + g * (g + damping))), a2 (g * a1), a3 (g * a2)
{
}

/** A state-variable filter with trapezoidal integrators, which stays stable while its cutoff moves. */
template <FilterCascade::Mode mode>
float FilterCascade::Section::process (float input, const Coefficients& c) noexcept
{
    const float difference = input - low;
    const float bandOutput = c.a1 * band + c.a2 * difference;
    const float lowOutput = low + c.a2 * band + c.a3 * difference;
    // The state moves to twice the output less its old value, as the trapezoidal rule asks.
    band = 2.0f * bandOutput - band;
    low = 2.0f * lowOutput - low;

    if constexpr (mode == Mode::lowPass)
        return lowOutput;
    else
        return input - c.k * bandOutput - lowOutput;
}

void FilterCascade::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    reset();
}

void FilterCascade::reset() noexcept
{
    sections = {};
}

void FilterCascade::setSettings (const Settings& settings) noexcept
{
    const auto rate = (float) sampleRate;
    // The second limit stays below half the sample rate, where the tangent has its pole: at 32 kHz
    // a cutoff of 20000 becomes 15968.
    const float cutoff = std::min (std::clamp (settings.cutoff, lowestCutoff, highestCutoff), highestCutoffInRate * rate);
    const float g = std::tan (std::numbers::pi_v<float> * cutoff / rate);

    flat = { g, 2.0f };
    // Resonance lowers the damping from 2, which has no peak: 0.5 gives 1, and the limit of 0.99
    // leaves 0.02.
    resonant = { g, 2.0f - 2.0f * std::clamp (settings.resonance, 0.0f, highestResonance) };
    mode = settings.mode;
    numSections = std::clamp (settings.numSections, 1, maxSections);
}

void FilterCascade::process (float* left, float* right, int numSamples) noexcept
{
    // The mode is chosen once a block, so the loop over samples is compiled for each mode without
    // a test inside.
    if (mode == Mode::lowPass)
        processAs<Mode::lowPass> (left, right, numSamples);
    else
        processAs<Mode::highPass> (left, right, numSamples);
}

template <FilterCascade::Mode mode>
void FilterCascade::processAs (float* left, float* right, int numSamples) noexcept
{
    for (int i = 0; i < numSamples; ++i)
    {
        float l = left[i], r = right[i];

        for (int s = 0; s < numSections; ++s)
        {
            // Only the last section resonates, so the peak isn't multiplied along the chain. A
            // single section is also the last and gets the resonance.
            const auto& coefficients = s == numSections - 1 ? resonant : flat;
            l = sections[(size_t) s][0].process<mode> (l, coefficients);
            r = sections[(size_t) s][1].process<mode> (r, coefficients);
        }

        left[i] = l;
        right[i] = r;
    }
}

} // namespace halcyne
