// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/LFOModulator.h"

#include "modulation/ModulatorPanel.h"
#include "modulation/ModulatorVisualiserPanel.h"
#include "plugin/parameters/TempoDivisions.h"

namespace halcyne
{

namespace
{
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        { .id = "shape",
          .name = "Shape",
          .description = "Waveform shape",
          .maxValue = 7.0f,
          .isChoice = true,
          .choices = { "Sine", "Tri", "Sqr", "Saw", "Ramp", "S&H", "Noise", "Rand" },
          .modulatable = false },
        { .id = "smooth", .name = "Smooth", .description = "Output smoothing time", .maxValue = 1000.0f, .unit = "ms" },
        { .id = "rate",
          .name = "Rate",
          .description = "LFO frequency",
          .minValue = 0.01f,
          .maxValue = 500.0f,
          .defaultValue = 1.0f,
          .skew = 0.3f,
          .unit = "Hz" },
        { .id = "sync",
          .name = "Sync",
          .description = "Tempo sync",
          .isChoice = true,
          .choices = { "Off", "On" },
          .modulatable = false },
        { .id = "beatdiv",
          .name = "Division",
          .description = "Beat division for tempo sync",
          .maxValue = (float) (numTempoDivisions - 1),
          .defaultValue = (float) defaultTempoDivision,
          .isChoice = true,
          .modulatable = false },
        { .id = "retrig",
          .name = "Retrig",
          .description = "Restart LFO phase on every MIDI note-on and DAW transport start",
          .isChoice = true,
          .choices = { "Off", "On" },
          .modulatable = false },
    };
}

float fractionOf (double value) noexcept
{
    return (float) (value - std::floor (value));
}
} // namespace

float lfoShapeValue (int shape, float phase) noexcept
{
    switch (shape)
    {
        case LFOModulator::sine:     return std::sin (juce::MathConstants<float>::twoPi * phase);
        case LFOModulator::triangle: return 1.0f - 4.0f * std::abs (phase - 0.5f);
        case LFOModulator::square:   return phase < 0.5f ? 1.0f : -1.0f;
        case LFOModulator::saw:      return 2.0f * phase - 1.0f;
        case LFOModulator::ramp:     return 1.0f - 2.0f * phase;
        default:                     return 0.0f;
    }
}

LFOModulator::LFOModulator() : parameters (makeDescriptors()) {}

void LFOModulator::prepare (double, int)
{
    smoothedOutput = 0.0f;
}

void LFOModulator::reset()
{
    phase = lastPhase = 0.0;
    smoothedOutput = heldValue = randomFrom = randomTo = 0.0f;
    outputValue = 0.0f;
    blockPeak = 0.0f;
    phaseMonitor = 0.0f;
}

/** Returns how far the phase goes in this block. */
double LFOModulator::movePhase (const ModulatorBlockContext& context) noexcept
{
    double frequency = parameters[Parameter::rate];
    bool isLocked = false;

    if (parameters.isOn (Parameter::sync) && context.tempoBpm > 0.0)
    {
        constexpr double shortestCycle = 0.001;
        constexpr double beatsPerBar = 4.0;
        const int division = tempoDivisionFromValue (parameters[Parameter::beatDivision]);

        frequency = 1.0 / juce::jmax (shortestCycle, tempoDivisionSeconds (division, juce::jmax (1.0, context.tempoBpm)));
        isLocked = context.isPlaying;

        if (isLocked)
            phase = context.ppqPosition / ((double) tempoDivisions[(size_t) division].bars * beatsPerBar);
    }

    const double increment = frequency / context.sampleRate * context.numSamples;

    if (! isLocked)
        phase += increment;

    phase -= std::floor (phase);
    currentFrequency = (float) frequency;
    return increment;
}

float LFOModulator::drawRandom() noexcept
{
    return 2.0f * generator.nextFloat() - 1.0f;
}

float LFOModulator::valueAt (int shape, float atPhase) const noexcept
{
    if (shape != random)
        return lfoShapeValue (shape, atPhase);

    const float glide = (1.0f - std::cos (juce::MathConstants<float>::pi * atPhase)) * 0.5f;
    return randomFrom + (randomTo - randomFrom) * glide;
}

void LFOModulator::advance (const ModulatorBlockContext& context)
{
    const int shape = getShape();
    const double increment = movePhase (context);
    const bool hasWrapped = lastPhase > phase;
    lastPhase = phase;

    if (hasWrapped && shape == sampleAndHold)
        heldValue = drawRandom();

    if (hasWrapped && shape == random)
        randomFrom = std::exchange (randomTo, drawRandom());

    const float raw = shape == sampleAndHold ? heldValue : shape == noise ? drawRandom() : valueAt (shape, (float) phase);

    constexpr float shortestSmoothing = 0.01f;
    const float smoothMs = parameters[Parameter::smooth];

    if (smoothMs > shortestSmoothing)
    {
        const double samples = juce::jmax (1.0, smoothMs * 0.001 * context.sampleRate);
        const auto keep = (float) std::exp (-context.numSamples / samples);
        smoothedOutput = raw + (smoothedOutput - raw) * keep;
    }
    else
    {
        smoothedOutput = raw;
    }

    float peak = raw;

    if (shape != sampleAndHold && shape != noise)
    {
        constexpr int numSteps = 8;

        for (int i = 0; i <= numSteps; ++i)
            peak = juce::jmax (peak, valueAt (shape, fractionOf (phase - increment + increment * i / numSteps)));
    }

    outputValue = smoothedOutput;
    blockPeak = peak;
    phaseMonitor = (float) phase;
}

std::unique_ptr<ModulatorPanel>
    LFOModulator::createPanel (DesignSystem&, juce::AudioProcessorValueTreeState&, const ParameterBindings&)
{
    return {};
}

std::unique_ptr<ModulatorVisualiserPanel> LFOModulator::createVisualiser (DesignSystem&)
{
    return {};
}

} // namespace halcyne
