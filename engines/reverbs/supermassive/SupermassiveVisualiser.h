// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/supermassive/SupermassiveTransformer.h"
#include "engines/shared/GlowLayer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** A picture that comes forward as the reverb sounds, under sparks that drift along slowly bending, unseen ribbons. */
class SupermassiveVisualiser final : public EngineVisualiser
{
public:
    SupermassiveVisualiser (DesignSystem&, const SupermassiveTransformer&);

    void paint (juce::Graphics&) override;

private:
    using Curve = std::array<juce::Point<float>, 4>; // the control points of a cubic Bezier curve

    struct Spark
    {
        float offset, size, brightness; // a share of the ribbon, pixels, 0..1
    };

    struct Ribbon
    {
        Curve anchors; // in shares of the picture
        float phase, speed;
        std::array<Spark, 12> sparks;
    };

    bool advanceFrame() override;
    void paintPicture (juce::Graphics&, float opacity);
    Curve bend (const Ribbon&, float warp) const;
    void addSpark (const Curve&, const Spark&, float along, float alpha);

    const SupermassiveTransformer& engine;
    std::array<Ribbon, 18> ribbons;
    float level = 0.0f;
    double time = 0.0;

    const juce::Image picture;
    juce::Image fittedPicture; // on the screen's own pixels
    GlowLayer lights { GlowLayer::fineCells };
};

} // namespace halcyne
