// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class BinauralTransformer;

/** A head of wire and the sound beside it, seen by a camera that the mouse turns. */
class BinauralVisualiserPanel final : public EngineVisualiser
{
public:
    BinauralVisualiserPanel (DesignSystem&, const BinauralTransformer&);

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;

private:
    /** To the listener's right, up, and forward. The head is 1 wide to each side. */
    struct Place
    {
        float x, y, z;
    };

    struct Camera
    {
        float yaw = 0.3f, pitch = -0.2f; // radians
    };

    struct Projection
    {
        juce::Point<float> point;
        float depth;
    };

    bool advanceFrame() override { return false; }
    Projection project (Place) const noexcept;
    void paintWire (juce::Graphics&, int numSegments, juce::Colour, const std::function<Place (float share)>&) const;
    void paintHead (juce::Graphics&) const;
    void paintSource (juce::Graphics&) const;
    juce::Rectangle<float> getArea() const { return getLocalBounds().toFloat().reduced (4.0f); }

    const BinauralTransformer& engine;
    Camera camera, cameraAtPress;
    juce::Point<float> mouseAtPress;
};

} // namespace halcyne
