// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** A ball between two paddles. It bounces off them and the walls, and is served anew when it gets past one. */
class BallGame
{
public:
    static constexpr float ballRadius = 3.0f;

    struct Court
    {
        juce::Rectangle<float> bounds;
        std::array<juce::Rectangle<float>, 2> paddles; // left and right
    };

    /** Moves on by a thirtieth of a second. */
    void advance (const Court&);

    juce::Point<float> getBall() const noexcept { return ball; }
    const std::array<int, 2>& getHits() const noexcept { return hits; }

private:
    void serve (const Court&);
    void aim (float angle, float direction) noexcept;
    bool crosses (juce::Point<float> next, float x, juce::Rectangle<float> paddle) const noexcept;

    juce::Point<float> ball, step;
    std::array<int, 2> hits {};
    juce::Random random;
};

} // namespace halcyne
