// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationSources.h"
#include "plugin/parameters/ParameterBinding.h"
#include "plugin/parameters/ParameterOwner.h"

namespace halcyne
{

class DesignSystem;
class ModulatorPanel;
class ModulatorVisualiserPanel;

/** What a modulator reads in one block. */
struct ModulatorBlockContext
{
    double tempoBpm = 0.0; // 0 when the host gives none
    double sampleRate = 48000.0;
    int numSamples = 0;
    bool isPlaying = false;
    double ppqPosition = 0.0;

    const float* inputLeft = nullptr;
    const float* inputRight = nullptr;
    int inputSamples = 0;

    /** The layers' outputs of the previous block. */
    std::array<const float*, 8> layerLeft {};
    std::array<const float*, 8> layerRight {};
    std::array<int, 8> layerSamples {};
    int numLayers = 0;

    const float* sidechainLeft = nullptr;
    const float* sidechainRight = nullptr;
    int sidechainSamples = 0;
};

/** One of the patch's global modulation sources.

    advance() runs once per block on the audio thread; the values may be read from any thread.
*/
class AudioModulator : public ParameterOwner
{
public:
    virtual juce::String getId() const = 0;
    virtual juce::String getName() const = 0;
    virtual juce::String getDescription() const = 0;
    virtual juce::Colour getColour() const = 0;

    virtual void prepare (double sampleRate, int maxBlockSize) = 0;
    virtual void advance (const ModulatorBlockContext&) = 0;
    virtual void reset() = 0;

    /** The output that routes use. */
    virtual float getValue() const = 0;

    /** The output over the whole block. */
    virtual float getDisplayValue() const { return getValue(); }

    /** A second readout for panels and visualisers. */
    virtual float getMonitorValue() const = 0;

    /** nullptr where the modulator has none. */
    virtual std::unique_ptr<ModulatorPanel> createPanel (DesignSystem&,
                                                         juce::AudioProcessorValueTreeState&,
                                                         const ParameterBindings&);
    virtual std::unique_ptr<ModulatorVisualiserPanel> createVisualiser (DesignSystem&);

protected:
    using ParameterOwner::ParameterOwner;

private:
    /** Choices drop the fraction that automation gives them on its way from one to the next. */
    void parameterChanged (int index) noexcept final;
};

} // namespace halcyne
