// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/FilterCascade.h"

namespace halcyne
{

namespace
{
constexpr float lowestCutoff = 20.0f;
constexpr float highestCutoff = 20000.0f;
constexpr float highestCutoffInRate = 0.499f; // as a share of the sample rate
constexpr float highestResonance = 0.99f;     // just before the filter would sing by itself
constexpr float criticalDamping = 2.0f;
} // namespace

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
    band = 2.0f * bandOutput - band;
    low = 2.0f * lowOutput - low;

    if constexpr (mode == Mode::lowPass)
        return lowOutput;
    else
        return input - c.k * bandOutput - lowOutput;
}

//==============================================================================
void FilterCascade::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    reset();
}

void FilterCascade::reset() noexcept
{
    sections = {};
    isStarting = true;
}

void FilterCascade::setStructure (const Structure& newStructure) noexcept
{
    const int numUsed = std::exchange (structure, newStructure).numSections;

    for (int s = numUsed; s < structure.numSections; ++s)
        sections[(size_t) s] = {}; // what they remember is old
}

void FilterCascade::moveTo (float cutoff, float resonance, int numSamples) noexcept
{
    const auto rate = (float) sampleRate;
    cutoff = juce::jmin (juce::jlimit (lowestCutoff, highestCutoff, cutoff), highestCutoffInRate * rate);
    resonance = juce::jlimit (0.0f, highestResonance, resonance);

    const int numSteps = std::exchange (isStarting, false) ? 0 : numSamples;
    tuning.reset (numSteps);
    lastDamping.reset (numSteps);
    tuning.setTargetValue (std::tan (juce::MathConstants<float>::pi * cutoff / rate));
    lastDamping.setTargetValue (criticalDamping * (1.0f - resonance));
    updateCoefficients (tuning.getCurrentValue(), lastDamping.getCurrentValue());
}

void FilterCascade::updateCoefficients (float tunedGain, float damping) noexcept
{
    plain = { tunedGain, criticalDamping };
    resonant = { tunedGain, damping };
}

//==============================================================================
void FilterCascade::process (float* left, float* right, int numSamples) noexcept
{
    if (structure.mode == Mode::lowPass)
        processAs<Mode::lowPass> (left, right, numSamples);
    else
        processAs<Mode::highPass> (left, right, numSamples);
}

template <FilterCascade::Mode mode>
void FilterCascade::processAs (float* left, float* right, int numSamples) noexcept
{
    const bool isMoving = tuning.isSmoothing() || lastDamping.isSmoothing();
    const int last = structure.numSections - 1;

    for (int i = 0; i < numSamples; ++i)
    {
        if (isMoving)
            updateCoefficients (tuning.getNextValue(), lastDamping.getNextValue());

        float l = left[i], r = right[i];

        for (int s = 0; s <= last; ++s)
        {
            const auto& coefficients = s == last ? resonant : plain;
            l = sections[(size_t) s][0].process<mode> (l, coefficients);
            r = sections[(size_t) s][1].process<mode> (r, coefficients);
        }

        left[i] = l;
        right[i] = r;
    }
}

} // namespace halcyne
