// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/delays/granular/GranularTransformer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** The granular delay's recording, newest at the right, with the grains that sound laid over it by place and pitch. */
class GranularVisualiserPanel final : public EngineVisualiser
{
public:
    GranularVisualiserPanel (DesignSystem&, const GranularTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;
    int countGrains() const;

    void paintBeats (juce::Graphics&, juce::Rectangle<float> area, float seconds) const;
    void paintRecording (juce::Graphics&, juce::Rectangle<float> area) const;
    void paintGrain (juce::Graphics&, juce::Rectangle<float> area, float filled, const GrainDisplayRecord&, juce::Colour) const;
    juce::Path makeGrainShape (juce::Rectangle<float>, float seconds) const;

    const GranularTransformer& engine;
    ShownValues shown;
};

} // namespace halcyne
