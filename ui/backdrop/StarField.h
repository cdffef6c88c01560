// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

#include <vector>

namespace halcyne
{

/** Stars that a camera flies through. They are the same at every start, and shine with the music. */
class StarField
{
public:
    StarField();

    /** Moves the camera on by one frame; the level, 0..1, speeds it up. */
    void advance (float level) noexcept;

    void paint (juce::Graphics&, juce::Rectangle<float> area) const;

private:
    enum class Depth
    {
        far,
        middle,
        near
    };

    struct Star
    {
        float x, y, z;
        float phase, twinkleSpeed;
        Depth depth;
        juce::Colour colour;
    };

    struct Camera
    {
        explicit Camera (float time) noexcept;

        float x, y, z;
        float sinYaw, cosYaw, sinPitch, cosPitch;
    };

    static float getSize (Depth, float distance) noexcept;
    void paintStar (juce::Graphics&, const Star&, juce::Point<float> position, float distance) const;

    std::vector<Star> stars;
    float flightTime = 0.0f;
    float twinkleTime = 0.0f;
    float level = 0.0f;
};

} // namespace halcyne
