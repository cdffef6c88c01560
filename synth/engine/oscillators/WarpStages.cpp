// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/oscillators/WarpStages.h"

#include <numeric>

namespace halcyne
{

using synthMath::fractionOf;

namespace
{
constexpr double halfPi = juce::MathConstants<double>::halfPi;

double foldInput (double sample, float fold, float symmetry) noexcept { return (5.0f * fold + 1.0f) * sample + symmetry; }
// The triangle repeats every 4: an input of -1 is at 0, where it is lowest, and 1 is at 2, where
// it is highest.
double placeInTriangle (double x) noexcept { return 4.0 * fractionOf (0.25 * (x + 1.0)); }
double placeInCycle (double x) noexcept { return fractionOf (0.5 * (x + 1.0)) * OscCycle::length; }

double foldShape (double x, const WarpParams& warp) noexcept
{
    if (warp.foldCycle != nullptr)
        return warp.foldCycle->read (x);

    if (warp.foldType == FoldType::sine)
        return std::sin (halfPi * x);

    const double v = placeInTriangle (x);
    // A sample of 0.4 with a fold of 0.5 and no symmetry becomes an input of 1.4, a place of 2.4
    // and an output of 0.6.
    return v < 2.0 ? v - 1.0 : 3.0 - v;
}

double foldShapeIntegral (double x, const WarpParams& warp) noexcept
{
    if (warp.foldCycle != nullptr)
        return warp.foldCycle->readIntegral (x);

    if (warp.foldType == FoldType::sine)
        return -std::cos (halfPi * x) / halfPi;

    const double v = placeInTriangle (x);
    // Both branches give 0 at 2, and the ends at 0 and 4 are 0 too, so the integral has no jump
    // where the triangle turns or repeats.
    return v < 2.0 ? 0.5 * v * v - v : 3.0 * v - 0.5 * v * v - 4.0;
}
} // namespace

void OscCycle::integrate() noexcept
{
    constexpr double sampleWidth = 2.0 / length;
    mean = std::accumulate (samples.begin(), samples.end(), 0.0) / length;

    // Without the mean, the sum returns to its start after one cycle, apart from rounding. The
    // extra last entry lets readIntegral look one ahead without wrapping.
    for (size_t i = 0; i < length; ++i)
        integral[i + 1] = integral[i] + (samples[i] - mean) * sampleWidth;
}

float OscCycle::read (double input) const noexcept
{
    const double place = placeInCycle (input);
    const auto i = (size_t) (int) place;
    return synthMath::mix (samples[i], samples[(i + 1) % length], (float) (place - (int) i));
}

double OscCycle::readIntegral (double input) const noexcept
{
    const double place = placeInCycle (input);
    const auto i = (size_t) (int) place;
    // The mean goes back in with the unwrapped input, so the integral keeps growing from one cycle
    // to the next.
    return integral[i] + (integral[i + 1] - integral[i]) * (place - (int) i) + mean * input;
}

float waveFold (float sample, const WarpParams& warp) noexcept
{
    return warp.fold > 0.0f ? (float) foldShape (foldInput (sample, warp.fold, warp.symmetry), warp) : sample;
}

float applyGrit (float sample, const GritParams& grit) noexcept
{
    if (grit.drive > 0.0001f)
    {
        const float gain = saturationGain (grit.drive), offset = 0.5f * grit.character;
        // Taking away the tanh of the offset keeps silence at 0.
        sample = (std::tanh (gain * sample + offset) - std::tanh (offset)) / std::tanh (gain);
    }

    // Eight bits give 128 steps between 0 and 1, as one bit is for the sign.
    return grit.bits < 16.0f ? reduceBits (sample, std::exp2 (grit.bits - 1.0f)) : sample;
}

void AntialiasedFolder::process (
    float* samples, TickSpan span, const TickRamp& fold, const TickRamp& symmetry, const WarpParams& warp) noexcept
{
    if (! fold.isAboveZero())
        return reset();

    // With no sample before it, the first one counts as its own predecessor: the distance is 0 and
    // the curve is read directly.
    if (! std::exchange (hasLast, true))
        lastInput = foldInput (samples[0], fold.at (span.start), symmetry.at (span.start));

    // Even the slightest fold has another shape than none, so the way from and to 0 is a fade.
    const TickRamp wet { fold.from > 0.0f ? 1.0f : 0.0f, fold.to > 0.0f ? 1.0f : 0.0f };
    // Computed anew and not kept from the last span, since both integrals must come from the same
    // curve and that may have changed.
    double lastIntegral = foldShapeIntegral (lastInput, warp);

    for (int i = 0; i < span.length; ++i)
    {
        const double input = foldInput (samples[i], fold.at (span.start + i), symmetry.at (span.start + i));
        const double integral = foldShapeIntegral (input, warp), distance = input - lastInput;
        // From 0.5 to 1.5 the triangle's integral goes from -0.375 to 0.375, which gives a mean of
        // 0.75, though the curve is 0.5 at both ends. Inputs that are almost equal would divide by
        // nearly 0, so the curve is read halfway between them.
        const double folded =
            std::abs (distance) > 1.0e-7 ? (integral - lastIntegral) / distance : foldShape (0.5 * (input + lastInput), warp);

        samples[i] = synthMath::mix (samples[i], (float) folded, wet.at (span.start + i));
        lastInput = input;
        lastIntegral = integral;
    }
}

} // namespace halcyne
