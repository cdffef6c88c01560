// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/shared/TrailCanvas.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class RingModTransformer;

/** The ring modulator's output against itself a moment earlier, as fading trails behind a glowing head. */
class RingModVisualiserPanel final : public EngineVisualiser
{
public:
    RingModVisualiserPanel (DesignSystem&, const RingModTransformer&);

    void paint (juce::Graphics&) override;

private:
    static constexpr int numShown = 1024, lag = 64;

    bool advanceFrame() override;
    juce::Rectangle<float> getPlot() const;
    float getRadius() const;
    juce::Point<float> placeOf (int age) const;
    void paintTrails (juce::Graphics&);

    const RingModTransformer& engine;
    std::array<float, lag + numShown> samples {};
    float displayLevel = 0.0f, displayScale = 100.0f;
    TrailCanvas canvas;
};

} // namespace halcyne
