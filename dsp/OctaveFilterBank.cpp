// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/OctaveFilterBank.h"

namespace halcyne
{

namespace
{
constexpr float highestFrequencyInRate = 0.49f; // as a share of the sample rate
constexpr float gainRange = 14.0f;              // what full resonance adds to a stage's gain
constexpr float smallestResonanceChange = 0.001f;
} // namespace

double OctaveFilterBank::frequencyAt (double proportion) noexcept
{
    const double position = juce::jlimit (0.0, 1.0, proportion) * (numBands - 1);
    const auto lower = (size_t) position;
    const double from = frequencies[lower];
    const double to = frequencies[juce::jmin (lower + 1, frequencies.size() - 1)];
    return from * std::pow (to / from, position - (double) lower);
}

//==============================================================================
/** Trapezoidal state-variable filters in a row. Their band outputs aren't scaled, so resonance adds gain. */
OctaveFilterBank::Lanes OctaveFilterBank::Group::process (Lanes signal) noexcept
{
    for (auto& stage : stages)
    {
        signal = fromBand * stage.band + fromInput * (signal - stage.low);
        stage.band = signal + signal - stage.band;
        stage.low += integration * signal;
    }

    return signal;
}

void OctaveFilterBank::Group::tune (size_t lane, float frequencyInRate, float damping) noexcept
{
    const float g = std::tan (juce::MathConstants<float>::pi * frequencyInRate);
    const float h = 1.0f / (1.0f + g * (g + damping));
    fromBand.set (lane, h);
    fromInput.set (lane, h * g);
    integration.set (lane, 2.0f * g);
}

//==============================================================================
void OctaveFilterBank::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    tune();
    reset();
}

void OctaveFilterBank::reset() noexcept
{
    for (auto& group : groups)
        group.stages = {};

    isStarting = true;
}

void OctaveFilterBank::setResonance (float newResonance) noexcept
{
    if (std::abs (newResonance - resonance) > smallestResonanceChange)
    {
        resonance = newResonance;
        tune();
    }
}

void OctaveFilterBank::tune() noexcept
{
    const float damping = 1.0f / (1.0f + gainRange * juce::square (resonance));

    for (size_t i = 0; i < 2 * frequencies.size(); ++i)
        groups[i / lanesInGroup].tune (
            i % lanesInGroup, juce::jmin (frequencies[i / 2] / (float) sampleRate, highestFrequencyInRate), damping);
}

void OctaveFilterBank::startRamp (const Weights& weights, int numSamples) noexcept
{
    const bool jumps = std::exchange (isStarting, false);

    for (size_t i = 0; i < 2 * weights.size(); ++i)
    {
        auto& group = groups[i / lanesInGroup];
        const size_t lane = i % lanesInGroup;
        const float target = weights[i / 2];

        if (jumps)
            group.weight.set (lane, target);

        group.step.set (lane, (target - group.weight.get (lane)) / (float) numSamples);
    }
}

void OctaveFilterBank::process (const Weights& weights, float* left, float* right, int numSamples) noexcept
{
    if (numSamples < 1)
        return;

    startRamp (weights, numSamples);
    Lanes leftLanes, rightLanes;

    for (size_t lane = 0; lane < lanesInGroup; ++lane)
    {
        leftLanes.set (lane, lane % 2 == 0 ? 1.0f : 0.0f);
        rightLanes.set (lane, lane % 2 == 0 ? 0.0f : 1.0f);
    }

    for (int i = 0; i < numSamples; ++i)
    {
        const auto input = leftLanes * left[i] + rightLanes * right[i];
        Lanes sum (0.0f);

        for (auto& group : groups)
        {
            group.weight += group.step;
            sum += group.weight * group.process (input);
        }

        left[i] = (sum * leftLanes).sum();
        right[i] = (sum * rightLanes).sum();
    }
}

} // namespace halcyne
