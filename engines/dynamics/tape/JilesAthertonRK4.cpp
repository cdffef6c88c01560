// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/tape/JilesAthertonRK4.h"

namespace halcyne
{

namespace
{
constexpr float reversibility = 0.17f; // c
constexpr float coupling = 0.0016f;    // alpha
constexpr float widthPerSaturation = 0.063f;
constexpr float strongestPinning = 0.077f;

forcedinline StereoSample choose (StereoSample::vMaskType condition, StereoSample ifTrue, StereoSample ifFalse) noexcept
{
    return (ifTrue & condition) + (ifFalse & ~condition);
}

forcedinline StereoSample signOf (StereoSample x) noexcept
{
    return choose (StereoSample::lessThan (x, 0.0f), -1.0f, 1.0f);
}

/** The coefficients of a polynomial in u, from the constant on. */
using Polynomial = std::array<double, 7>;

/** Lambert's continued fraction L (x) / x = 1 / (3 + u / (5 + u / (7 + ...))), u = x * x, as one fraction. */
constexpr auto langevinFraction = [] {
    const auto expand = [] (Polynomial older, Polynomial old) {
        for (double term = 5.0; term <= 25.0; term += 2.0)
        {
            Polynomial next {};

            for (size_t i = 0; i < next.size(); ++i)
                next[i] = old[i] + (i > 0 ? older[i - 1] / (term * (term - 2.0)) : 0.0);

            older = std::exchange (old, next);
        }

        return old;
    };

    return std::pair { expand ({ 0.0 }, { 1.0 / 3.0 }), expand ({ 1.0 }, { 1.0 }) };
}();

/** In pairs, which the processor works on side by side (Estrin's scheme). */
forcedinline StereoSample evaluate (const Polynomial& p, StereoSample u) noexcept
{
    const auto pair = [&] (size_t i) { return u * (float) p[i + 1] + (float) p[i]; };
    const auto u2 = u * u;
    return (pair (0) + u2 * pair (2)) + (u2 * u2) * (pair (4) + u2 * (float) p[6]);
}

/** The Langevin function coth (x) - 1 / x, divided by x. That difference would cancel to noise for small x, and every
    fade would end in crackle; the fraction doesn't, and starts as the series does: 1/3 - x * x / 45. */
forcedinline StereoSample langevinRatio (StereoSample x) noexcept
{
    constexpr float flatFrom = 8.0f; // where coth is 1
    const auto u = x * x;
    const auto isNear = StereoSample::lessThan (u, flatFrom * flatFrom);
    return divided (choose (isNear, evaluate (langevinFraction.first, u), StereoSample::abs (x) - 1.0f),
                    choose (isNear, evaluate (langevinFraction.second, u), u));
}
} // namespace

void JilesAthertonRK4::setDrive (float drive) noexcept
{
    inputGain = 1.0f + 9.0f * drive;
    outputGain = 1.0f / (0.3f * inputGain + 0.7f);
}

void JilesAthertonRK4::setSaturation (float amount) noexcept
{
    saturation = 10.0f - 9.5f * amount;
    inverseWidth = 1.0f / (widthPerSaturation * saturation);
}

void JilesAthertonRK4::setBias (float bias) noexcept
{
    pinning = strongestPinning * (1.0f - 0.7f * bias);
}

forcedinline StereoSample JilesAthertonRK4::dMdH (StereoSample h, StereoSample m, StereoSample direction) const noexcept
{
    constexpr float smallestDivisor = 1.0e-10f;
    const StereoSample one (1.0f);

    const auto x = h * inverseWidth + m * (coupling * inverseWidth);
    const auto ratio = langevinRatio (x);
    const auto langevin = ratio * x;
    const auto reversible = (one - langevin * langevin - ratio * 2.0f) * (reversibility / widthPerSaturation); // L' = 1 - L^2 - 2 L / x

    // Domain walls only ever move towards the curve that the tape would follow without hysteresis.
    const auto lag = langevin * saturation - m;
    const auto pull = (lag * (1.0f - reversibility)) & StereoSample::greaterThanOrEqual (lag * direction, 0.0f);
    auto resistance = direction * ((1.0f - reversibility) * pinning) - lag * coupling;
    resistance = choose (StereoSample::equal (resistance, 0.0f), smallestDivisor, resistance);

    return divided (reversible * resistance + pull, resistance * (one - reversible * coupling));
}

StereoSample JilesAthertonRK4::processSample (StereoSample input) noexcept
{
    const auto newField = input * inputGain;
    const auto step = newField - field, halfStep = step * 0.5f;
    const auto direction = signOf (step);

    const auto k1 = dMdH (field, magnetisation, direction);
    const auto k2 = dMdH (field + halfStep, magnetisation + k1 * halfStep, direction);
    const auto k3 = dMdH (field + halfStep, magnetisation + k2 * halfStep, direction);
    const auto k4 = dMdH (newField, magnetisation + k3 * step, direction);
    const auto moved = magnetisation + (k1 + (k2 + k3) * 2.0f + k4) * (step * (1.0f / 6.0f));

    // In this order of arguments a NaN comes through, and the layer resets the engine.
    magnetisation = StereoSample::min (2.0f * saturation, StereoSample::max (-2.0f * saturation, moved));
    field = newField;
    return magnetisation * outputGain;
}

} // namespace halcyne
