// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/AudioModulator.h"
#include "plugin/services/Watchers.h"

namespace halcyne
{

/** Follows the level of the plug-in's input, of a layer or of the sidechain. */
class EnvelopeFollower final : public AudioModulator
{
public:
    enum class Parameter
    {
        source,
        sensitivity,
        attack,
        release,
        gate
    };

    /** Values of the source parameter; the layers stand between the two. */
    static constexpr int inputSource = 0;
    static constexpr int sidechainSource = 9;

    EnvelopeFollower();

    juce::String getId() const override { return "envfollower"; }
    juce::String getName() const override { return "Env Follower"; }
    juce::String getDescription() const override { return "Audio envelope follower"; }
    juce::Colour getColour() const override { return modulationSourceColour (ModulationKind::envelopeFollower); }

    std::unique_ptr<ModulatorPanel> createPanel (DesignSystem&,
                                                 juce::AudioProcessorValueTreeState&,
                                                 const ParameterBindings&) override;
    std::unique_ptr<ModulatorVisualiserPanel> createVisualiser (DesignSystem&) override;

    void prepare (double newSampleRate, int) override { sampleRate = newSampleRate; }
    void advance (const ModulatorBlockContext&) override;
    void reset() override;

    /** The envelope as -1..1. */
    float getValue() const override { return 2.0f * getMonitorValue() - 1.0f; }

    /** The envelope as 0..1. */
    float getMonitorValue() const override { return envelope.load (std::memory_order_relaxed); }

    /** The highest level of the last block, before the gate and the sensitivity. */
    float getInputPeak() const noexcept { return inputPeak.load (std::memory_order_relaxed); }
    float getGateLevel() const noexcept;

    /** True while a visualiser shows it. */
    bool isWatched() const noexcept { return watchers.any(); }

    void setLayers (int numLayers, bool hasSidechain) noexcept;
    int getNumLayers() const noexcept { return layerCount.load (std::memory_order_relaxed); }
    bool isSidechainAvailable() const noexcept { return sidechainAvailable.load (std::memory_order_relaxed); }

private:
    struct Audio
    {
        const float* left = nullptr;
        const float* right = nullptr;
        int numSamples = 0;
    };

    Audio findAudio (const ModulatorBlockContext&) const noexcept;
    float stepFor (float milliseconds) const noexcept;

    Watchers watchers;
    double sampleRate = 44100.0;
    std::atomic<float> envelope { 0.0f };
    std::atomic<float> inputPeak { 0.0f };
    std::atomic<int> layerCount { 1 };
    std::atomic<bool> sidechainAvailable { false };
};

} // namespace halcyne
