// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/levelpan/BallGame.h"

namespace halcyne
{

namespace
{
// Plays the ball in fixed steps of 15 pixels, one for each call. A step is tested against the
// walls first and then against the paddle it is heading for; a ball that leaves the court sideways
// is served again from the centre.
constexpr float stepLength = 450.0f / 30.0f; // pixels
constexpr float steepestAngle = juce::degreesToRadians (30.0f), largestDeflection = juce::degreesToRadians (15.0f);
} // namespace

void BallGame::aim (float angle, float direction) noexcept
{
    // Within 30 degrees the cosine stays above 0.86, so the ball always moves sideways and
    // crosses() never divides by zero.
    angle = std::clamp (angle, -steepestAngle, steepestAngle);
    step = juce::Point (direction * std::cos (angle), std::sin (angle)) * stepLength;
}

void BallGame::serve (const Court& court)
{
    ball = court.bounds.getCentre();
    aim (steepestAngle * (2.0f * random.nextFloat() - 1.0f), random.nextBool() ? 1.0f : -1.0f);
}

bool BallGame::crosses (juce::Point<float> next, float x, juce::Rectangle<float> paddle) const noexcept
{
    const float share = (x - ball.x) / (next.x - ball.x);
    const float y = std::lerp (ball.y, next.y, share);
    return share >= 0.0f && share <= 1.0f && y >= paddle.getY() - ballRadius && y <= paddle.getBottom() + ballRadius;
}

void BallGame::advance (const Court& court)
{
    // The first call finds no step yet, and only serves.
    if (step.isOrigin())
        return serve (court);

    auto next = ball + step;

    if (const auto inner = court.bounds.reduced (ballRadius); next.y < inner.getY() || next.y > inner.getBottom())
    {
        // The sign is set towards the centre, not flipped, so a ball at a wall can't be turned
        // back into it.
        step.y = std::copysign (step.y, inner.getCentreY() - next.y);
        next.y = std::clamp (next.y, inner.getY(), inner.getBottom());
    }

    const size_t side = step.x < 0.0f ? 0 : 1;
    const auto paddle = court.paddles[side];
    const float face = side == 0 ? paddle.getRight() : paddle.getX(), back = side == 0 ? 1.0f : -1.0f;

    if (crosses (next, face, paddle))
    {
        // Placed just off the face, the ball starts its way back clear of the paddle.
        next.x = face + back * ballRadius;
        aim (std::atan2 (step.y, std::abs (step.x)) + largestDeflection * (2.0f * random.nextFloat() - 1.0f), back);
        ++hits[side];
    }

    ball = next;

    if (ball.x < court.bounds.getX() || ball.x > court.bounds.getRight())
        serve (court);
}

} // namespace halcyne
