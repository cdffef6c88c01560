// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/backdrop/StarField.h"

#include "dsp/TwisterRandom.h"
#include "theme/DrawingBasics.h"

namespace halcyne
{

namespace
{
// Scatters stars in three shells around the origin and draws them in perspective from a wandering
// camera. advance() is meant to run once per frame: it keeps the level and moves two clocks,
// flightTime for the Camera and twinkleTime for the brightness. paint() changes no state; it
// projects the stars and passes those that touch the clip region to paintStar().
constexpr int numStars = 280;
constexpr unsigned seed = 42;
constexpr float fullCircle = 6.2832f;
constexpr float secondsPerFrame = 0.05f;
// Drops what is behind the camera, and keeps the division by the distance away from zero.
constexpr float nearestVisible = 0.5f;
// Must cover the longest spike in paintStar(), which is 8 times the size at level 1, or stars
// would be cut off at the clip's edge.
constexpr float lightPerSize = 8.0f; // how far a star's light reaches at most

juce::Colour starColour (float draw)
{
    return juce::Colour (draw < 0.6f   ? 0xffdce1ff
                         : draw < 0.8f ? 0xfffff8f0
                         : draw < 0.9f ? 0xffb4c8ff
                                       : 0xffffdcb4);
}

void fillDisc (juce::Graphics& g, juce::Point<float> centre, float diameter)
{
    g.fillEllipse (circleAround (centre, diameter));
}
} // namespace

StarField::StarField()
{
    // The order of the draws is part of the picture: one draw more per star would change all the
    // stars after it.
    TwisterRandom random (seed);
    stars.reserve (numStars);

    for (int i = 0; i < numStars; ++i)
    {
        const float theta = fullCircle * random.nextUnit();
        // An even height together with an even angle spreads the stars evenly over a sphere,
        // without crowding at the poles.
        const float height = random.nextBipolar();
        const float kind = random.nextUnit();
        const float spread = random.nextUnit();
        // Two fifths are far, two fifths in the middle and one fifth near; their shells run from 8
        // to 15, 4 to 8 and 2 to 4.
        const auto depth = kind < 0.4f   ? Depth::far
                           : kind < 0.8f ? Depth::middle
                                         : Depth::near;
        const float radius = depth == Depth::far      ? 8.0f + 7.0f * spread
                             : depth == Depth::middle ? 4.0f + 4.0f * spread
                                                      : 2.0f + 2.0f * spread;
        // Puts the star exactly at its radius: with radius 10 and height 0.6 the ring is 8 and z
        // is 6.
        const float ring = radius * std::sqrt (1.0f - height * height);

        Star star { std::cos (theta) * ring, std::sin (theta) * ring, radius * height, 0.0f, 0.0f, depth, {} };
        star.phase = fullCircle * random.nextUnit();
        star.twinkleSpeed = 0.3f + 0.9f * random.nextUnit();
        star.colour = starColour (random.nextUnit());
        stars.push_back (star);
    }
}

void StarField::advance (float newLevel) noexcept
{
    level = newLevel;
    // 0.0012 per frame in silence and 0.0072 at level 1, six times as fast.
    flightTime += (5.0f * level + 1.0f) * 0.0012f;
    twinkleTime += secondsPerFrame;
}

// The swings add up to at most 0.95, 0.775 and 0.7 on the three axes, so the camera stays within
// about 1.41 of the origin and never reaches the innermost stars at 2. Larger swings here need
// larger shells.
StarField::Camera::Camera (float t) noexcept
    : x (0.75f * std::sin (0.41f * t) + 0.2f * std::sin (1.13f * t)),
      y (0.15f * std::cos (1.47f * t) + 0.625f * std::cos (0.37f * t)),
      z (0.5f * std::sin (0.29f * t) + 0.2f * std::cos (0.83f * t))
{
    const float yaw = 0.4f * std::sin (2.7f * t) + 1.2f * std::sin (t);
    const float pitch = 0.3f * std::cos (2.1f * t) + 0.8f * std::cos (0.7f * t);
    sinYaw = std::sin (yaw);
    cosYaw = std::cos (yaw);
    sinPitch = std::sin (pitch);
    cosPitch = std::cos (pitch);
}

void StarField::paint (juce::Graphics& g, juce::Rectangle<float> area) const
{
    const Camera camera (flightTime);
    const float focalLength = 0.6f * juce::jmin (area.getWidth(), area.getHeight());

    for (const auto& star : stars)
    {
        const float dx = star.x - camera.x;
        const float dy = star.y - camera.y;
        const float dz = star.z - camera.z;
        // Yaw is applied first, then pitch. The distance that results is the depth along the view,
        // not the straight line to the star.
        const float ahead = dz * camera.cosYaw - dx * camera.sinYaw;
        const float distance = dy * camera.sinPitch + ahead * camera.cosPitch;

        if (distance < nearestVisible)
            continue;

        // With a focal length of 300, a star 2 to the side at distance 4 lands 150 pixels from the
        // centre.
        const juce::Point<float> position (
            (dz * camera.sinYaw + dx * camera.cosYaw) * focalLength / distance + area.getCentreX(),
            (dy * camera.cosPitch - ahead * camera.sinPitch) * focalLength / distance + area.getCentreY());
        const float reach = lightPerSize * getSize (star.depth, distance);

        if (g.clipRegionIntersects (juce::Rectangle (position, position).expanded (reach).getSmallestIntegerContainer()))
            paintStar (g, star, position, distance);
    }
}

float StarField::getSize (Depth depth, float distance) noexcept
{
    if (depth == Depth::far)
        return 1.0f;

    // A near star at distance 1 gets size 3.5; at 0.5 it would get 7 and is held at 6.
    return depth == Depth::middle ? juce::jlimit (0.8f, 3.0f, 2.5f / distance) : juce::jlimit (1.0f, 6.0f, 3.5f / distance);
}

void StarField::paintStar (juce::Graphics& g, const Star& star, juce::Point<float> position, float distance) const
{
    const bool isFar = star.depth == Depth::far;
    const float size = getSize (star.depth, distance);
    const float twinkle = 0.3f * std::sin (twinkleTime * star.twinkleSpeed + star.phase) + 0.7f;
    const float base = juce::jmin (1.0f, (isFar ? 2.5f : 1.0f) * 8.0f / (distance * distance));
    // The lower limit comes last, so twinkling can't put a star out: a far one at distance 10 has
    // a base of 0.2, but still shines with 0.28.
    const float light = juce::jlimit (isFar ? 0.28f : 0.12f, 1.0f, base * twinkle * (1.5f * level + 0.8f));
    const auto setLight = [&] (float share) { g.setColour (star.colour.withAlpha (juce::jmin (1.0f, light * share))); };

    switch (star.depth)
    {
        case Depth::far:
            setLight (1.0f);
            g.fillRect (position.x, position.y, 1.0f, 1.0f);
            break;

        // The faint halo goes first, so that the bright core lies on top of it.
        case Depth::middle:
            setLight (0.15f);
            fillDisc (g, position, 3.0f * size);
            setLight (1.0f);
            fillDisc (g, position, size);
            break;

        case Depth::near:
        {
            const float spike = size * (5.0f * level + 3.0f);
            setLight (0.12f);
            fillDisc (g, position, 8.0f * size);
            setLight (0.85f);
            g.fillRect (position.x - spike, position.y - 0.5f, 2.0f * spike, 1.0f);
            g.fillRect (position.x - 0.5f, position.y - spike, 1.0f, 2.0f * spike);
            setLight (0.5f);
            fillDisc (g, position, 2.0f * size);
            g.setColour (juce::Colours::white.withAlpha (0.4f * light));
            fillDisc (g, position, 0.8f * size);
            break;
        }
    }
}

} // namespace halcyne
