// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBasics.h"

namespace halcyne
{

/** One cycle of an oscillator's wave, as the curve of another's folder: it spans the inputs -1..1. */
struct OscCycle
{
    static constexpr int length = 2048;

    /** Call when the samples have been written. */
    void integrate() noexcept;

    float read (double input) const noexcept;
    double readIntegral (double input) const noexcept;

    std::array<float, length> samples {};
    std::array<double, length + 1> integral {}; // without the mean, so that it repeats too
    double mean = 0.0;
};

enum class FoldType
{
    sine,
    triangle
};

struct WarpParams
{
    float pd = 0.0f, fold = 0.0f, symmetry = 0.0f;
    FoldType foldType = FoldType::sine;
    const OscCycle* foldCycle = nullptr; // in place of the type's curve
    float harm = 0.0f, pmDepth = 0.0f, pmAsym = 0.0f;
};

struct GritParams
{
    float drive = 0.0f, character = 0.0f, bits = 16.0f, rate = 0.0f;
};

//==============================================================================
/** Where the first half of the cycle ends when the phase is distorted. */
inline double phaseDistortKnee (double amount) noexcept { return std::clamp (0.5 * (1.0 - amount), 0.02, 0.5); }

inline double phaseDistort (double phase, double amount) noexcept
{
    if (amount <= 0.0)
        return phase;

    const double knee = phaseDistortKnee (amount), x = synthMath::fractionOf (phase);
    return x < knee ? 0.5 * x / knee : 0.5 + 0.5 * (x - knee) / (1.0 - knee);
}

/** How many times faster than its pitch the wave is read at most. */
inline float phaseDistortBandwidth (float amount) noexcept { return (float) (0.5 / phaseDistortKnee (amount)); }
inline float harmonicBandwidth (float harm) noexcept { return harm > 0.0f ? std::ceil (7.0f * harm + 1.0f) : 1.0f; }

inline double applyPhaseModulation (double phase, double modulator, const WarpParams& warp) noexcept
{
    const float side = synthMath::fractionOf (phase) < 0.5 ? 1.0f + warp.pmAsym : 1.0f - warp.pmAsym;
    return phase + modulator * (0.5f * warp.pmDepth * side);
}

/** The wave is read at two neighbouring harmonics, and faded from the lower to the higher. */
struct HarmonicPhases
{
    double lower, higher;
    float blend;
};

inline HarmonicPhases harmonicPhases (double phase, float harm) noexcept
{
    using synthMath::fractionOf;
    const float place = 7.0f * harm + 1.0f;
    const int harmonic = (int) place;
    const double x = fractionOf (phase);
    return { fractionOf (harmonic * x), fractionOf ((harmonic + 1) * x), place - (float) harmonic };
}

/** The folder's curve, as displays draw it. */
float waveFold (float sample, const WarpParams&) noexcept;

/** Saturation and bits, as displays draw them. */
float applyGrit (float sample, const GritParams&) noexcept;

inline float saturationGain (float drive) noexcept { return 9.0f * drive + 1.0f; }

/** Rounds to so many steps between 0 and 1. */
inline float reduceBits (float sample, float steps) noexcept { return std::floor (sample * steps + 0.5f) / steps; }

/** The folder as voices play it: the mean of its curve between one sample and the next, which aliases far less
    (Parker, Zavalishin and Le Bivic: antiderivative anti-aliasing). */
class AntialiasedFolder
{
public:
    void reset() noexcept { hasLast = false; }
    void process (float* samples, TickSpan, const TickRamp& fold, const TickRamp& symmetry, const WarpParams&) noexcept;

private:
    double lastInput = 0.0;
    bool hasLast = false;
};

} // namespace halcyne
