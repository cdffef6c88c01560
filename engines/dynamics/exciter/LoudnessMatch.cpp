// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/LoudnessMatch.h"

#include "dsp/Glide.h"

namespace halcyne
{

namespace
{
// Measures the weighted power of the dry and the wet signal over the same sliding window and
// glides a gain towards the square root of their ratio. Each sample passes through a meter's two
// filters into a delay line and a running sum, and process() turns the two means into a target.
// prepare() sets the filters, the window and the speed of the glide, so it must come before
// process().
constexpr double windowSeconds = 0.4;
constexpr double gatePower = 1.1721023e-7, silentPower = 1.0e-20;
// 12 dB as a factor; its reciprocal is the lower limit.
constexpr double largestGain = 3.98107170553;

/** The standard gives its two filters for 48 kHz only. These are the analogue filters behind them, made digital again. */
struct Prototype
{
    Prototype (double frequency, double q, double sampleRate) noexcept
        : k (std::tan (juce::MathConstants<double>::pi * frequency / sampleRate)), kk (k * k), kq (k / q), a0 (1.0 + kq + kk)
    {
    }

    // Divides only the feedback terms by a0, so callers scale the zeros themselves. The high-pass
    // leaves its zeros unscaled; that factor is the same in both meters and cancels in their
    // ratio.
    BiquadCoefficients withZeros (double b0, double b1, double b2) const noexcept
    {
        return { b0, b1, b2, 2.0 * (kk - 1.0) / a0, (1.0 - kq + kk) / a0 };
    }

    // Members are initialised in this order, and each needs those before it.
    const double k, kk, kq, a0;
};

// The gain is 1 at 0 Hz and rises to high, about 1.585 or 4 dB, at the top.
BiquadCoefficients makeHeadShelf (double sampleRate) noexcept
{
    const Prototype p (1681.974450955533, 0.7071752369554196, sampleRate);
    const double high = std::pow (10.0, 3.999843853973347 / 20.0), band = std::pow (high, 0.4996667741545416);
    return p.withZeros ((high + band * p.kq + p.kk) / p.a0, 2.0 * (p.kk - high) / p.a0, (high - band * p.kq + p.kk) / p.a0);
}
} // namespace

void LoudnessMatch::Meter::prepare (double sampleRate)
{
    shelf.setCoefficients (makeHeadShelf (sampleRate));
    highPass.setCoefficients (Prototype (38.13547087602444, 0.5003270373238773, sampleRate).withZeros (1.0, -2.0, 1.0));
    powers.setMaximumDelay (juce::roundToInt (windowSeconds * sampleRate));
}

void LoudnessMatch::Meter::reset() noexcept
{
    shelf.reset();
    highPass.reset();
    powers.reset();
    sum = freshSum = 0.0;
    numFresh = 0;
}

inline RunValues LoudnessMatch::Meter::process (const ExciterRun& input, size_t length) noexcept
{
    const int window = powers.getMaximumDelay();
    const double perSample = 1.0 / window;

    ExciterRun weighted;
    shelf.process (input, weighted, length);
    highPass.process (weighted, weighted, length);

    RunValues means {};

    for (size_t i = 0; i < length; ++i)
    {
        const auto power = (float) (weighted[i] * weighted[i]).sum();
        powers.write (power);
        sum += (double) power - powers.at (window);
        freshSum += power;

        // Rounding would add up in the running sum for ever.
        if (++numFresh == window)
        {
            // freshSum has now added up exactly one window with nothing taken off, so it can
            // replace the running sum without a jump.
            sum = std::exchange (freshSum, 0.0);
            numFresh = 0;
        }

        means[i] = (float) (sum * perSample);
    }

    return means;
}

void LoudnessMatch::prepare (double sampleRate)
{
    dryMeter.prepare (sampleRate);
    wetMeter.prepare (sampleRate);
    share = shareOfWay (windowSeconds, sampleRate);
}

void LoudnessMatch::reset() noexcept
{
    dryMeter.reset();
    wetMeter.reset();
    gain = 1.0;
}

RunValues LoudnessMatch::process (const ExciterRun& dry, const ExciterRun& wet, size_t length, bool isOn) noexcept
{
    const auto dryPowers = dryMeter.process (dry, length), wetPowers = wetMeter.process (wet, length);
    RunValues gains {};

    for (size_t i = 0; i < length; ++i)
    {
        // With the match on and too little power, the target is the gain itself, which holds it
        // still.
        double target = isOn ? gain : 1.0;

        // Powers of 0.04 dry and 0.01 wet give a gain of 2.
        if (isOn && dryPowers[i] > gatePower && wetPowers[i] > silentPower)
            target = std::clamp ((double) std::sqrt (dryPowers[i] / wetPowers[i]), 1.0 / largestGain, largestGain);

        gain += (target - gain) * share;
        gains[i] = (float) gain;
    }

    return gains;
}

} // namespace halcyne
