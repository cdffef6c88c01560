// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/fdn/FDNParticles.h"
#include "engines/reverbs/fdn/FDNReverbTransformer.h"
#include "engines/shared/GlowLayer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** The eight lines as the spokes of a turning ring, along which the sound travels. It reddens as the lines separate. */
class FDNReverbVisualiser final : public EngineVisualiser
{
public:
    FDNReverbVisualiser (DesignSystem&, const FDNReverbTransformer&);

    void paint (juce::Graphics&) override;

private:
    struct Look
    {
        juce::Point<float> place;
        juce::Colour colour;
        float alpha, diameter;
    };

    bool advanceFrame() override;
    juce::Rectangle<float> getPlot() const { return getLocalBounds().toFloat().reduced (2.0f); }
    juce::Point<float> placeOn (size_t line, float position, float angleOffset = 0.0f) const;
    Look lookOf (const FDNParticles::Particle&) const;

    void paintSpokes (juce::Graphics&) const;
    void paintParticles (juce::Graphics&);
    void paintWavefronts (juce::Graphics&) const;
    void paintCentre (juce::Graphics&) const;

    const FDNReverbTransformer& engine;
    FDNParticles swarm;
    GlowLayer lights { GlowLayer::fineCells };

    // Of the frame being painted.
    FDNReverbCore::Settings settings;
    juce::Colour spokeColour, youngColour, oldColour;
};

} // namespace halcyne
