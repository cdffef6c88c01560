// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/convolver/KeptResponse.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class ConvolveTransformer;

/** The convolver's response as it was loaded and as it is shaped, which glows with the output. A click swaps the two. */
class ConvolveVisualiserPanel final : public EngineVisualiser
{
public:
    ConvolveVisualiserPanel (DesignSystem&, const ConvolveTransformer&);

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    using Area = juce::Rectangle<float>;

    bool advanceFrame() override;

    int getLongestLength() const noexcept;

    /** The part of the plot that a response takes. */
    Area spanOf (const ResponseEnvelope&, Area plot) const noexcept;

    void drawHeader (juce::Graphics&) const;
    void drawOriginalEnvelope (juce::Graphics&, Area plot) const;
    void drawProcessedEnvelope (juce::Graphics&, Area plot) const;
    void drawDecayCurve (juce::Graphics&, Area plot) const;
    void drawTimeAxis (juce::Graphics&, Area plot) const;

    const ConvolveTransformer& engine;
    const std::array<juce::Colour, 4> accents;

    std::shared_ptr<const KeptResponse> response;
    bool originalOnTop = false;
    float smoothedLevel = 0.0f, peak = 0.0f;
    ShownValues shown;
};

} // namespace halcyne
