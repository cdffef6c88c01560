// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/AudioModulator.h"

namespace halcyne
{

/** A low frequency oscillator, free or locked to the host's bars. */
class LFOModulator final : public AudioModulator
{
public:
    enum class Parameter
    {
        shape,
        smooth,
        rate,
        sync,
        beatDivision,
        retrigger
    };

    enum Shape
    {
        sine,
        triangle,
        square,
        saw,
        ramp,
        sampleAndHold,
        noise,
        random
    };

    LFOModulator();

    juce::String getId() const override { return "lfo"; }
    juce::String getName() const override { return "LFO"; }
    juce::String getDescription() const override { return "Low frequency oscillator"; }
    juce::Colour getColour() const override { return modulationSourceColour (ModulationKind::lfo); }

    std::unique_ptr<ModulatorPanel> createPanel (DesignSystem&,
                                                 juce::AudioProcessorValueTreeState&,
                                                 const ParameterBindings&) override;
    std::unique_ptr<ModulatorVisualiserPanel> createVisualiser (DesignSystem&) override;

    void prepare (double, int) override { smoothedOutput = 0.0f; }
    void advance (const ModulatorBlockContext&) override;
    void reset() override;

    float getValue() const override { return outputValue.load (std::memory_order_relaxed); }

    /** The highest value on the way that the phase has come in the last step. Audio thread. */
    float getDisplayValue() const override;

    /** The phase, 0..1. */
    float getMonitorValue() const override { return phaseMonitor.load (std::memory_order_relaxed); }

    float getCurrentFrequency() const noexcept { return currentFrequency.load (std::memory_order_relaxed); }
    int getShape() const noexcept { return parameters.getInt (Parameter::shape); }

    /** True when the phase starts anew with each note and with the host's transport. */
    bool isRetriggered() const noexcept { return parameters.isOn (Parameter::retrigger); }

private:
    double movePhase (const ModulatorBlockContext&) noexcept;
    float valueAt (double atPhase) const noexcept;
    float smooth (float value, const ModulatorBlockContext&) const noexcept;

    double phase = 0.0;
    double lastDistance = 0.0; // in cycles
    float smoothedOutput = 0.0f;
    float lastRandom = 0.0f; // the random shapes go from this one to the next in a cycle
    float nextRandom = 0.0f;
    juce::Random generator;

    std::atomic<float> outputValue { 0.0f };
    std::atomic<float> phaseMonitor { 0.0f };
    std::atomic<float> currentFrequency { 1.0f };
};

/** The waveform's value at a phase of 0..1; 0 for the shapes that are drawn at random. */
float lfoShapeValue (int shape, float phase) noexcept;

} // namespace halcyne
