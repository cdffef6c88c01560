// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/compressor/CompressorMeters.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class CompressorTransformer;

/** The compressor's curve with the point at which it works, its meters, and its last four seconds of gain reduction. */
class CompressorVisualiserPanel final : public EngineVisualiser
{
public:
    CompressorVisualiserPanel (DesignSystem&, const CompressorTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;
    void paintScales (juce::Graphics&, juce::Rectangle<float> graph) const;
    void paintCurve (juce::Graphics&, juce::Rectangle<float> graph) const;
    void paintMeters (juce::Graphics&, juce::Rectangle<float> column) const;
    void paintHistory (juce::Graphics&, juce::Rectangle<float> strip) const;

    const CompressorTransformer& engine;
    CompressorMeters meters;
    std::array<float, 1024> history {};
    ShownValues shownMeters { 0.01f }, shownHistory { 0.01f };
};

} // namespace halcyne
