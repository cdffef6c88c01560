// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/granular/Grain.h"

#include <numbers>

namespace halcyne
{

namespace
{
constexpr float pi = std::numbers::pi_v<float>;
constexpr float deepestWobble = 0.15f, wobbleHalfCycles = 3.0f;

/** From 0 to 1 on half a cosine. */
float ease (float share) noexcept
{
    return 0.5f - 0.5f * std::cos (pi * share);
}
} // namespace

void Grain::startLeg (const Shape& shape, std::int64_t now) noexcept
{
    nature.distance = getDistance (ControlClock::interval - 1);
    level = getLevel (ControlClock::interval - 1);
    legStart = now;

    const float bend = deepestWobble * shape.smear * nature.wobble * std::sin (wobbleHalfCycles * pi * getProgress (now + 1));
    distanceStep = 1.0 - nature.speed * (1.0 + bend); // the recording moves on too

    // No edge is so steep that it clicks, even with only one of attack and release, or when they are turned meanwhile.
    const auto time = (float) std::min ((int) (now - birth) + ControlClock::interval, nature.length);
    const float steepest = 1.0f / shape.shortestEdge;
    const float target = std::min (envelopeAt (time, shape), ((float) nature.length - time) * steepest);
    levelStep = std::clamp ((target - level) / ControlClock::interval, -steepest, steepest);
}

float Grain::envelopeAt (float time, const Shape& shape) const noexcept
{
    const auto length = (float) nature.length;

    if (shape.attack < 1.0f && shape.release < 1.0f)
        return ease (2.0f * time / length);

    const float fit = std::min (length / (shape.attack + shape.release), 1.0f);
    const float attack = shape.attack * fit, release = shape.release * fit;

    if (time < attack)
        return ease (time / attack);

    return length - time < release ? ease ((length - time) / release) : 1.0f;
}

} // namespace halcyne
