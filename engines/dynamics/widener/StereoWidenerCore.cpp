// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/widener/StereoWidenerCore.h"

namespace halcyne
{

namespace
{
// Makes a delayed, smeared copy of the mid or side and adds it to the left and subtracts it from
// the right. Each sample passes through decorrelate, which splits the source at the crossover and
// sends each half through its own Band, and the result goes on to meter. Control steps retune the
// crossover, while widths and the mid/side choice fade by the sample. prepare must precede
// process, as it sizes the delays.
constexpr double fadeSeconds = 0.005, meterSeconds = 0.01;
constexpr double lowDelaySeconds = 0.025, highDelaySeconds = 0.015;
constexpr std::array allpassSeconds { 0.0012, 0.0029, 0.0045, 0.006 };
constexpr int longestAllpass = 512; // samples
constexpr float allpassGain = 0.6f;
} // namespace

void StereoWidenerCore::Band::prepare (double delaySeconds, double rate)
{
    line.setMaximumDelay ((int) (delaySeconds * rate));
    width.prepare (fadeSeconds, rate);

    for (size_t i = 0; i < allpasses.size(); ++i)
    {
        // The clamp keeps to the longest length at high rates: 6 ms at 96 kHz would be 576 samples
        // and becomes 512. The lower end avoids a delay of zero.
        allpassDelays[i] = std::clamp ((int) (allpassSeconds[i] * rate), 1, longestAllpass);
        allpasses[i].setMaximumDelay (allpassDelays[i]);
    }
}

void StereoWidenerCore::Band::reset() noexcept
{
    line.reset();
    width.reset();
    width.aim (0.0f); // the widening fades in

    for (auto& allpass : allpasses)
        allpass.reset();
}

inline float StereoWidenerCore::Band::process (float input) noexcept
{
    line.write (input);
    float sound = line.at (line.getMaximumDelay());

    // The all-passes in series spread the sound in time while leaving the balance of its
    // frequencies alone.
    for (size_t i = 0; i < allpasses.size(); ++i)
        sound = allpasses[i].process (sound, allpassDelays[i], allpassGain);

    return sound * width.next();
}

//==============================================================================
void StereoWidenerCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    // No real crossover is 0, so the next control step has to tune the low-passes, whose tuning
    // depends on the sample rate too.
    tunedCrossover = 0.0f;
    crossover.prepare (fadeSeconds, sampleRate, ControlClock::interval);
    low.prepare (lowDelaySeconds, sampleRate);
    high.prepare (highDelaySeconds, sampleRate);
    rightSign.prepare (fadeSeconds, sampleRate);
    meterInterval.prepare (meterSeconds, sampleRate);
    reset();
}

void StereoWidenerCore::reset() noexcept
{
    for (auto& lowPass : lowPasses)
        lowPass.reset();

    clock.reset();
    crossover.reset();
    low.reset();
    high.reset();
    rightSign.reset();
    leftEnergy = rightEnergy = sharedEnergy = 0.0f;
    display = {};
}

void StereoWidenerCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    low.width.aim (settings.lowWidth);
    high.width.aim (settings.highWidth);
    rightSign.aim (settings.widensSide ? -1.0f : 1.0f);

    const auto render = [&] (int start, int count) {
        for (int i = start; i < start + count; ++i)
        {
            // The copy is worked out before either channel changes. With 0.5 and 0.3 and a copy of
            // 0.1 the outputs are 0.6 and 0.2, and the sum stays 0.8.
            const float copy = decorrelate (left[i], right[i]);
            left[i] += copy;
            right[i] -= copy;
            meter (left[i], right[i]);
        }
    };

    clock.run (
        numSamples, [&] { tuneCrossover (crossover.next (settings.crossover)); }, render);
}

void StereoWidenerCore::tuneCrossover (float frequency) noexcept
{
    // The low-passes are tuned again only when the gliding frequency has changed.
    if (std::exchange (tunedCrossover, frequency) != frequency)
        for (auto& lowPass : lowPasses)
            lowPass.prepare (frequency, sampleRate);
}

inline float StereoWidenerCore::decorrelate (float left, float right) noexcept
{
    // While the sign fades from 1 to -1 it passes 0, where the source is half the left channel
    // alone.
    const float source = 0.5f * (left + rightSign.next() * right);
    float lows = source;

    for (auto& lowPass : lowPasses)
        lows = lowPass.process (lows);

    // The highs are what the low-passes leave over, so the two bands add up to the source before
    // their delays.
    return low.process (lows) + high.process (source - lows);
}

inline void StereoWidenerCore::meter (float left, float right) noexcept
{
    constexpr float silence = 1.0e-10f, correlationShare = 0.15f;
    leftEnergy += left * left;
    rightEnergy += right * right;
    sharedEnergy += left * right;

    if (! meterInterval.endsNow())
        return;

    // A sum that is infinite or not a number leaves the display as it was; the sums are cleared
    // either way, so the next interval starts afresh.
    if (const float energy = std::sqrt (leftEnergy * rightEnergy); std::isfinite (energy))
    {
        display.leftRms = std::sqrt (leftEnergy / (float) meterInterval.getLength());
        display.rightRms = std::sqrt (rightEnergy / (float) meterInterval.getLength());
        // Silence has no correlation of its own and counts as 1. The display moves 15% of the way
        // each interval: from 1 towards 0 it shows 0.85, then 0.7225.
        display.correlation = std::lerp ((float) display.correlation, energy > silence ? sharedEnergy / energy : 1.0f, correlationShare);
    }

    leftEnergy = rightEnergy = sharedEnergy = 0.0f;
}

} // namespace halcyne
