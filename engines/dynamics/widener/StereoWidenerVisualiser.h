// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class StereoWidenerTransformer;

/** How alike the widener's two outputs are, how loud each is, and the widths of its two bands. */
class StereoWidenerVisualiser final : public EngineVisualiser
{
public:
    StereoWidenerVisualiser (DesignSystem&, const StereoWidenerTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;
    void paintCorrelation (juce::Graphics&, juce::Rectangle<float> track) const;
    void paintWidths (juce::Graphics&, juce::Rectangle<float> area) const;
    void paintLevels (juce::Graphics&, juce::Rectangle<float> area) const;

    const StereoWidenerTransformer& engine;
    const std::array<juce::Colour, 4> accents;
    ShownValues shown;
};

} // namespace halcyne
