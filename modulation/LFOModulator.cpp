// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/LFOModulator.h"

#include "modulation/ui/LFOPanel.h"
#include "modulation/ui/LFOVisualiser.h"
#include "plugin/parameters/TempoDivisions.h"

namespace halcyne
{

namespace
{
// Produces one oscillator value per block. advance() first lets movePhase() set the new phase,
// then draws random numbers if a cycle has ended, and only then reads the waveform through
// valueAt() and smooths it, so the value belongs to the phase just reached. The phase, the last
// distance and the two random numbers are plain members that carry over between blocks, while the
// output, phase and frequency are published through atomics for other readers.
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
} // namespace

// Expects a phase already within 0..1. The triangle starts at -1, crosses 0 at 0.25 and peaks at
// 0.5, whereas the sine starts at 0.
float lfoShapeValue (int shape, float phase) noexcept
{
    switch (shape)
    {
        case LFOModulator::sine: return std::sin (juce::MathConstants<float>::twoPi * phase);
        case LFOModulator::triangle: return 1.0f - 4.0f * std::abs (phase - 0.5f);
        case LFOModulator::square: return phase < 0.5f ? 1.0f : -1.0f;
        case LFOModulator::saw: return 2.0f * phase - 1.0f;
        case LFOModulator::ramp: return 1.0f - 2.0f * phase;
        default: return 0.0f;
    }
}

LFOModulator::LFOModulator() : AudioModulator (makeDescriptors()) {}

std::unique_ptr<ModulatorPanel> LFOModulator::createPanel (DesignSystem& theme,
                                                           juce::AudioProcessorValueTreeState& tree,
                                                           const ParameterBindings& bindings)
{
    return std::make_unique<LFOPanel> (theme, tree, bindings, getColour());
}

std::unique_ptr<ModulatorVisualiserPanel> LFOModulator::createVisualiser (DesignSystem& theme)
{
    return std::make_unique<LFOVisualiser> (theme, *this);
}

//==============================================================================
void LFOModulator::reset()
{
    phase = 0.0;
    smoothedOutput = lastRandom = nextRandom = 0.0f;
    outputValue = 0.0f;
    lastDistance = 0.0;
    phaseMonitor = 0.0f;
}

void LFOModulator::advance (const ModulatorBlockContext& context)
{
    const double oldPhase = phase;
    const double distance = movePhase (context);
    // A smaller phase alone would miss long steps: 500 Hz over 512 samples at 48 kHz is 5.33
    // cycles, which takes a phase of 0.1 to 0.43. A host that jumps backwards can also count as a
    // wrap.
    const bool hasWrapped = phase < oldPhase || distance >= 1.0;

    // Noise draws for each block, the others once per wrap. The old target becomes the new start,
    // so the random shape joins up from cycle to cycle.
    if (hasWrapped || getShape() == noise)
        lastRandom = std::exchange (nextRandom, 2.0f * generator.nextFloat() - 1.0f);

    smoothedOutput = smooth (valueAt (phase), context);
    outputValue.store (smoothedOutput, std::memory_order_relaxed);
    phaseMonitor.store ((float) phase, std::memory_order_relaxed);
    lastDistance = distance;
}

/** Returns how far the phase goes in this block, in cycles. */
double LFOModulator::movePhase (const ModulatorBlockContext& context) noexcept
{
    double frequency = parameters[Parameter::rate];
    bool isLocked = false;

    if (parameters.isOn (Parameter::sync) && context.tempoBpm > 0.0)
    {
        constexpr double shortestCycle = 0.001;
        const double beats = tempoDivisionBeats (tempoDivisionFromValue (parameters[Parameter::beatDivision]));

        // One beat at 120 bpm lasts 0.5 s and gives 2 Hz. The limits keep the divisor above zero
        // and the frequency at 1000 Hz or less.
        frequency = 1.0 / juce::jmax (shortestCycle, beats * 60.0 / juce::jmax (1.0, context.tempoBpm));
        isLocked = context.isPlaying;

        // While the host plays, the phase comes from its position and not from adding up steps, so
        // it cannot drift: position 6.5 with a division of 4 beats is 1.625 cycles, or phase
        // 0.625. When stopped, the oscillator runs on at the synced rate.
        if (isLocked)
            phase = context.ppqPosition / beats;
    }

    // Needed even when locked, for the wrap test and for getDisplayValue().
    const double distance = frequency / context.sampleRate * context.numSamples;

    if (! isLocked)
        phase += distance;

    // Using floor also brings negative positions into range: -0.25 becomes 0.75.
    phase -= std::floor (phase);
    currentFrequency.store ((float) frequency, std::memory_order_relaxed);
    return distance;
}

float LFOModulator::valueAt (double atPhase) const noexcept
{
    // getDisplayValue() may ask for phases before 0, so -0.2 is read as 0.8.
    const auto p = (float) (atPhase - std::floor (atPhase));

    switch (getShape())
    {
        case sampleAndHold:
        case noise: return nextRandom;
        // Half a cosine eases from the last number at 0 through their midpoint at 0.5 to the next
        // at 1.
        case random: return std::lerp (lastRandom, nextRandom, 0.5f - 0.5f * std::cos (juce::MathConstants<float>::pi * p));
        default: return lfoShapeValue (getShape(), p);
    }
}

// Tests the present phase and eight points back over the last step, without smoothing. A sine that
// went from 0.1 to 0.6 ends below zero, yet this finds about 0.99 near its crest.
float LFOModulator::getDisplayValue() const
{
    constexpr int numSteps = 8;
    float peak = valueAt (phase);

    for (int i = 1; i <= numSteps; ++i)
        peak = juce::jmax (peak, valueAt (phase - lastDistance * i / numSteps));

    return peak;
}

float LFOModulator::smooth (float value, const ModulatorBlockContext& context) const noexcept
{
    constexpr float shortestMilliseconds = 0.01f;
    const float milliseconds = parameters[Parameter::smooth];

    if (milliseconds <= shortestMilliseconds)
        return value;

    const double samples = juce::jmax (1.0, milliseconds * 0.001 * context.sampleRate);
    // The share of the old output that remains depends on the block's length, so the smoothing
    // time holds for different block sizes: 100 ms at 48 kHz are 4800 samples, and a block of 480
    // keeps exp (-0.1), about 90 % of the gap.
    return value + (smoothedOutput - value) * (float) std::exp (-context.numSamples / samples);
}

} // namespace halcyne
