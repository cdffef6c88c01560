// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/compressor/CompressorCore.h"

#include <numbers>

namespace halcyne
{

namespace
{
// Turns the louder of two channels into one gain reduction in dB and applies it to both, so the
// stereo image keeps its balance. For each sample the static curve gives a target, a follower
// smooths it over attack and release, and the make-up gain joins in before the sum becomes a
// linear gain. Peaks gather alongside and reach the display's histories once per interval. The
// prepare method sets the rate for all of this and ends in a reset.
constexpr double glideSeconds = 0.005;
constexpr float nepersPerDecibel = std::numbers::ln10_v<float> / 20.0f;
} // namespace

// With threshold -18, ratio 4 and knee 6, a level of -18 is 3 dB into the knee and gives 0.75 * 9
// / 12 = 0.56 dB. At -15 both branches give 2.25 dB, so the curve has no step.
float CompressorCore::Settings::reductionAt (float level) const noexcept
{
    const float slope = 1.0f - 1.0f / ratio;
    const float intoKnee = level - threshold + 0.5f * knee;

    if (intoKnee <= 0.0f)
        return 0.0f;

    // A knee of 0 never reaches the division, as intoKnee is above 0 here.
    return slope * (intoKnee < knee ? intoKnee * intoKnee / (2.0f * knee) : level - threshold);
}

void CompressorCore::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate > 1.0 ? newSampleRate : 44100.0;
    makeUp.prepare (glideSeconds, sampleRate);
    meterInterval.prepare (Display::intervalSeconds, sampleRate);
    reset();
}

void CompressorCore::reset() noexcept
{
    reduction.reset();
    start.reset();
    makeUp.reset();
    meterInterval.reset();
    peaks = {};
    display.reduction.clear();
    display.inputPeak.clear();
    display.outputPeak.clear();
}

void CompressorCore::joinSound() noexcept
{
    start.begin();
}

void CompressorCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    reduction.setTimes (settings.attack, settings.release, sampleRate);
    // Comparing linear levels with this spares quiet samples the logarithm, and silence never
    // reaches log (0).
    const float kneeStart = std::exp (nepersPerDecibel * (settings.threshold - 0.5f * settings.knee));

    for (int i = 0; i < numSamples; ++i)
    {
        const float l = left[i], r = right[i];
        const float level = std::max (std::abs (l), std::abs (r));

        if (start.isHurrying())
        {
            const double share = start.next (level, settings.attack, sampleRate);
            reduction.setTimes (share * settings.attack, share * settings.release, sampleRate);
        }

        const float decibels = reduction.process (level > kneeStart ? settings.reductionAt (std::log (level) / nepersPerDecibel) : 0.0f);
        const float gain = std::exp (nepersPerDecibel * (makeUp.next (settings.makeUp) - decibels));

        left[i] = gain * l;
        right[i] = gain * r;
        meter ({ decibels, level, gain * level });
    }
}

inline void CompressorCore::meter (const Peaks& now) noexcept
{
    peaks = { std::max (peaks.reduction, now.reduction), std::max (peaks.input, now.input), std::max (peaks.output, now.output) };

    if (meterInterval.endsNow())
    {
        display.reduction.push (peaks.reduction);
        display.inputPeak.push (peaks.input);
        display.outputPeak.push (peaks.output);
        peaks = {};
    }
}

} // namespace halcyne
