// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/AudioModulator.h"
#include "plugin/parameters/ParameterSet.h"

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
    juce::Colour getColour() const override { return juce::Colour (0xffe24b4a); }

    std::vector<ParameterDescriptor> getParameterDescriptors() const override { return parameters.getDescriptors(); }
    void setParameter (const juce::String& id, float value) override { parameters.set (id, value); }
    float getParameter (const juce::String& id) const override { return parameters.get (id); }

    void prepare (double sampleRate, int maxBlockSize) override;
    void advance (const ModulatorBlockContext&) override;
    void reset() override;

    float getValue() const override { return outputValue.load (std::memory_order_relaxed); }

    /** The highest value of the last block. */
    float getDisplayValue() const override { return blockPeak.load (std::memory_order_relaxed); }

    /** The phase, 0..1. */
    float getMonitorValue() const override { return phaseMonitor.load (std::memory_order_relaxed); }

    float getCurrentFrequency() const noexcept { return currentFrequency.load (std::memory_order_relaxed); }
    int getShape() const noexcept { return (int) parameters[Parameter::shape]; }
    bool isRetriggered() const noexcept { return parameters.isOn (Parameter::retrigger); }

    std::unique_ptr<ModulatorPanel> createPanel (DesignSystem&,
                                                 juce::AudioProcessorValueTreeState&,
                                                 const ParameterBindings&) override;
    std::unique_ptr<ModulatorVisualiserPanel> createVisualiser (DesignSystem&) override;

private:
    double movePhase (const ModulatorBlockContext&) noexcept;
    float drawRandom() noexcept;
    float valueAt (int shape, float atPhase) const noexcept;

    ParameterSet parameters;

    double phase = 0.0;
    double lastPhase = 0.0;
    float smoothedOutput = 0.0f;
    float heldValue = 0.0f;
    float randomFrom = 0.0f;
    float randomTo = 0.0f;
    juce::Random generator;

    std::atomic<float> outputValue { 0.0f };
    std::atomic<float> blockPeak { 0.0f };
    std::atomic<float> phaseMonitor { 0.0f };
    std::atomic<float> currentFrequency { 1.0f };
};

/** The waveform's value at a phase of 0..1; 0 for the shapes that are drawn at random. */
float lfoShapeValue (int shape, float phase) noexcept;

} // namespace halcyne
