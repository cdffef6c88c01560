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

// Half of a StereoSample is free, so two of them can share one calculation.

forcedinline StereoSample joinHalves (StereoSample lower, StereoSample upper) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return { _mm_movelh_ps (lower.value, upper.value) };
#else
    lower.set (2, leftOf (upper));
    lower.set (3, rightOf (upper));
    return lower;
#endif
}

forcedinline StereoSample upperHalfOf (StereoSample x) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return { _mm_movehl_ps (x.value, x.value) };
#else
    return makeStereo (x.get (2), x.get (3));
#endif
}

forcedinline StereoSample bothHalvesDivided (StereoSample dividend, StereoSample divisor) noexcept
{
#if JUCE_USE_SSE_INTRINSICS
    return divided (dividend, divisor);
#else
    return joinHalves (divided (dividend, divisor), divided (upperHalfOf (dividend), upperHalfOf (divisor)));
#endif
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
    return bothHalvesDivided (choose (isNear, evaluate (langevinFraction.first, u), StereoSample::abs (x) - 1.0f),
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

forcedinline JilesAthertonRK4::Tangent JilesAthertonRK4::Tangent::upperHalf() const noexcept
{
    return { upperHalfOf (lag), upperHalfOf (lagPerM), upperHalfOf (reversible), upperHalfOf (reversiblePerM), upperHalfOf (pullGain) };
}

forcedinline JilesAthertonRK4::Tangent JilesAthertonRK4::findTangent (StereoSample h, StereoSample m) const noexcept
{
    constexpr float reversibleScale = reversibility / widthPerSaturation;
    constexpr float nearZero = 1.0e-4f; // keeps L'' from being 0 / 0
    const StereoSample one (1.0f);
    const float xPerM = coupling * inverseWidth;

    const auto x = h * inverseWidth + m * xPerM;
    const auto ratio = langevinRatio (x);
    const auto langevin = ratio * x;
    const auto slope = one - langevin * langevin - ratio * 2.0f;                                              // L'
    const auto bend = (langevin * slope + (slope - ratio) * bothHalvesDivided (x, x * x + nearZero)) * -2.0f; // L''

    // The equation divides by 1 - feedback, which is below 0.0015: the series ends early.
    const auto feedback = slope * (reversibleScale * coupling);
    const auto gain = one + feedback + feedback * feedback;
    const auto curvePerM = slope * (coupling / widthPerSaturation);
    const auto reversiblePerM = bend * gain * (reversibleScale * xPerM);

    return { .lag = langevin * saturation - curvePerM * m,
             .lagPerM = curvePerM - one,
             .reversible = slope * gain * reversibleScale - reversiblePerM * m,
             .reversiblePerM = reversiblePerM,
             .pullGain = gain * ((1.0f - reversibility) / coupling) };
}

void JilesAthertonRK4::reset() noexcept
{
    field = magnetisation = formerMagnetisation = 0.0f;
    atField = findTangent (0.0f, 0.0f); // the same at all settings
}

StereoSample JilesAthertonRK4::processSample (StereoSample input) noexcept
{
    // With a lag this large the equation would divide by 0, and beyond it drive M away from its curve for good.
    const float largestLag = (1.0f - reversibility) / coupling * pinning, leastResistance = 0.25f * largestLag;

    const auto newField = input * inputGain;
    const auto step = newField - field, halfStep = step * 0.5f;
    const auto direction = signOf (step);

    const auto dMdH = [&] (const Tangent& at, StereoSample m) {
        // Domain walls only ever move towards the curve that the tape would follow without hysteresis.
        const auto lag = at.lag * direction + (at.lagPerM * direction) * m;
        const auto pull = divided (StereoSample::max (lag, 0.0f) * at.pullGain,
                                   StereoSample::max (StereoSample (largestLag) - lag, leastResistance));
        return at.reversible + at.reversiblePerM * m + pull;
    };

    const auto midway = findTangent (joinHalves (field + halfStep, newField), joinHalves (formerMagnetisation, formerMagnetisation));
    const auto k1 = dMdH (atField, magnetisation);
    atField = midway.upperHalf();
    const auto k2 = dMdH (midway, magnetisation + k1 * halfStep);
    const auto k3 = dMdH (midway, magnetisation + k2 * halfStep);
    const auto k4 = dMdH (atField, magnetisation + k3 * step);
    const auto moved = magnetisation + (k1 + (k2 + k3) * 2.0f + k4) * (step * (1.0f / 6.0f));

    formerMagnetisation = magnetisation;

    // In this order of arguments a NaN comes through, and the layer resets the engine.
    magnetisation = StereoSample::min (2.0f * saturation, StereoSample::max (-2.0f * saturation, moved));
    field = newField;
    return magnetisation * outputGain;
}

} // namespace halcyne
