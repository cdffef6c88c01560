// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"
#include "plugin/Framework.h"

/** The audio processor of both editions. */
class TransformerProcessor final : public juce::AudioProcessor,
                                   private juce::VST3ClientExtensions
{
public:
    explicit TransformerProcessor (Edition);

    Edition getEdition() const { return edition; }

    const juce::String getName() const override;
    bool isBusesLayoutSupported (const BusesLayout&) const override;

    void prepareToPlay (double sampleRate, int blockSize) override;
    void releaseResources() override;
    void processBlock (juce::AudioBuffer<float>&, juce::MidiBuffer&) override;
    using juce::AudioProcessor::processBlock;

    bool hasEditor() const override { return true; }
    juce::AudioProcessorEditor* createEditor() override;

    // Only the instrument asks the host for MIDI.
    bool acceptsMidi() const override { return edition == Edition::instrument; }
    bool producesMidi() const override { return false; }
    // The output depends on the current block alone, so nothing rings on after the input ends.
    double getTailLengthSeconds() const override { return 0.0; }

    // One nameless program, because some hosts cope badly with a count of 0. Attempts to select or
    // rename it do nothing.
    int getNumPrograms() override { return 1; }
    int getCurrentProgram() override { return 0; }
    void setCurrentProgram (int) override {}
    const juce::String getProgramName (int) override { return {}; }
    void changeProgramName (int, const juce::String&) override {}

    void getStateInformation (juce::MemoryBlock&) override;
    void setStateInformation (const void* data, int size) override;

    // The framework's default is null, and then the wrapper would never ask
    // getPluginHasMainInput(). The private base converts here because this is inside the class.
    juce::VST3ClientExtensions* getVST3ClientExtensions() override { return this; }

private:
    // Static, since it runs to supply the base class's argument, before the member edition exists.
    // That is why the edition is passed in.
    static BusesProperties busesOf (Edition);

    /** The instrument's only input is the sidechain, which hosts must not take for a main input. */
    bool getPluginHasMainInput() const override { return edition == Edition::effect; }

    const Edition edition;
    // Registers its parameter with this processor while it is built, which needs the base class to
    // be complete.
    juce::AudioProcessorValueTreeState parameters;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (TransformerProcessor)
};
