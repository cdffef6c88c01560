// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/blackhole/BlackholeTransformer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** A black hole that bends the stars around it, in a disc that runs hotter and faster as the reverb sounds. */
class BlackholeVisualiser final : public EngineVisualiser
{
public:
    BlackholeVisualiser (DesignSystem&, const BlackholeTransformer&);

    void paint (juce::Graphics&) override;

private:
    struct Scene;

    bool advanceFrame() override;
    void paintStars (juce::Graphics&, const Scene&) const;
    void paintDisc (juce::Graphics&, const Scene&) const;
    static void paintHole (juce::Graphics&, const Scene&);

    const BlackholeTransformer& engine;
    float level = 0.0f;
    double time = 0.0, wobblePhase = 0.0;
    ShownValues shown;
};

} // namespace halcyne
