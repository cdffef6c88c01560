// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/particles/ParticleDisplay.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

/** A particle layer in a gently swaying box: pan runs across, pitch upwards, and age from the back to the front. */
class ParticleCloudVisualiser final : public TransformerVisualiserPanel
{
public:
    explicit ParticleCloudVisualiser (const SourceViewContext&);

    void paint (juce::Graphics&) override;

private:
    class Camera;

    struct LiveDot
    {
        float progress;
        const ParticleDisplay::Dot* dot;
    };

    bool advanceFrame() override;
    void collectDots();
    void drawFloor (juce::Graphics&, const Camera&) const;
    void drawEmitter (juce::Graphics&, const Camera&) const;
    void drawParticle (juce::Graphics&, const Camera&, LiveDot) const;
    void drawTexts (juce::Graphics&, juce::Rectangle<float> area) const;

    const ParticleDisplay& display;
    int frame = 0;
    std::vector<LiveDot> dots; // the youngest first
};

} // namespace halcyne
