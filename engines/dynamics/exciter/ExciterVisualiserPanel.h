// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/exciter/ExciterSpectrum.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class ExciterTransformer;

/** The spectrum before and after the exciter, with the difference in the colour of the section that makes it, and the
    stereo width of each band above. */
class ExciterVisualiserPanel final : public EngineVisualiser
{
public:
    ExciterVisualiserPanel (DesignSystem&, const ExciterTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;
    void paintGrid (juce::Graphics&, juce::Rectangle<float> plot) const;
    void paintDifferences (juce::Graphics&, juce::Rectangle<float> plot) const;
    void paintMarkers (juce::Graphics&, juce::Rectangle<float> plot) const;
    void paintWidth (juce::Graphics&, juce::Rectangle<float> lane) const;

    const ExciterTransformer& engine;
    const juce::Colour ink;
    ExciterSpectrum spectrum;
    ShownValues shown { 0.01f };
};

} // namespace halcyne
