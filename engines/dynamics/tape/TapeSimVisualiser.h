// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/shared/TrailCanvas.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class TapeSimTransformer;

/** The loop that the tape's saturation draws, with trails that wobble with its wow and flutter, and specks of hiss. */
class TapeSimVisualiser final : public EngineVisualiser
{
public:
    TapeSimVisualiser (DesignSystem&, const TapeSimTransformer&);

    void paint (juce::Graphics&) override;

private:
    static constexpr int numPoints = 2048;

    bool advanceFrame() override;
    juce::Point<float> placeOf (int point) const noexcept;
    void paintAxes (juce::Graphics&, bool isNeural) const;
    void paintTrails (juce::Graphics&, juce::Colour);
    void paintHiss (juce::Graphics&, juce::Colour) const;
    juce::Rectangle<float> getArea() const { return getLocalBounds().toFloat().reduced (4.0f); }

    const TapeSimTransformer& engine;
    std::array<float, numPoints> xs {}, ys {}; // oldest first, scaled so that the newer ones fill -1..1
    float animationPhase = 0.0f;
    juce::String modelName;
    ShownValues shown;
    TrailCanvas canvas;
};

} // namespace halcyne
