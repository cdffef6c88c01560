// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/nightsky/NightSkyTransformer.h"
#include "engines/shared/GlowLayer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** Twinkling stars and, while the reverb sounds, ribbons of an aurora that wave down to one point and shed rays. */
class NightSkyVisualiser final : public EngineVisualiser
{
public:
    NightSkyVisualiser (DesignSystem&, const NightSkyTransformer&);

    void paint (juce::Graphics&) override;

private:
    static constexpr size_t numSegments = 40;
    using Course = std::array<juce::Point<float>, numSegments + 1>;

    bool advanceFrame() override;
    juce::Rectangle<float> getPlot() const { return getLocalBounds().toFloat().reduced (1.0f); }
    void paintStars (juce::Graphics&, float glow) const;
    Course traceRibbon (size_t ribbon) const;
    void addRays (const Course&, float glow, float strength, float flicker);
    void addHalo (const Course&, float thickness, juce::Colour);

    const NightSkyTransformer& engine;
    float level = 0.0f;
    double clock = 0.0;
    GlowLayer lights { GlowLayer::fineCells };
};

} // namespace halcyne
