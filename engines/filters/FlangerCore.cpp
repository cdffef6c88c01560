// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/FlangerCore.h"

#include "dsp/SoftClip.h"

namespace halcyne
{

namespace
{
// A stereo flanger whose delayed signal is filtered, saturated and fed back into the delay line.
// process() lets the control clock split a block into runs: startRun() turns the settings into new
// targets for delay, polarity and feedback, and processSample() moves towards them sample by
// sample. The output is the delayed signal alone, without the input. prepare() must come first,
// since it sizes the line and derives the shares that depend on the sample rate.
constexpr float lowestRate = 0.02f, highestRate = 12.0f;
constexpr float shortestDelay = 0.3f, longestDelay = 14.0f; // milliseconds
constexpr double glideSeconds = 0.02, levelSeconds = 0.01;

constexpr float lowCutFrequency = 120.0f, highCutFrequency = 7000.0f;
constexpr float toneRate = 48000.0f; // the sample rate at which the tone was tuned

constexpr float strongestFeedback = 0.98f;
constexpr float loopLevel = 0.8f, loopDrive = 1.25f;

/** How far a one-pole filter follows its input in one sample. */
float onePoleShare (float cutoff, float sampleRate) noexcept
{
    // At 48 kHz, a cutoff of 7000 Hz gives 1 - exp (-0.916), or about 0.6.
    return 1.0f - std::exp (-juce::MathConstants<float>::twoPi * cutoff / sampleRate);
}

float unit (float value) noexcept
{
    return juce::jlimit (0.0f, 1.0f, value);
}

float triangle (float phase) noexcept
{
    // Expects a phase from 0 to 1: 0.25 gives 0.5, 0.5 gives the peak of 1, and 0.75 gives 0.5
    // again.
    return phase < 0.5f ? 2.0f * phase : 2.0f - 2.0f * phase;
}
} // namespace

void FlangerCore::prepare (double newSampleRate)
{
    sampleRate = (float) newSampleRate;
    lowCut = onePoleShare (lowCutFrequency, sampleRate);

    glideShare = ControlClock::shareIn (glideSeconds, newSampleRate);
    levelShare = ControlClock::shareIn (levelSeconds, newSampleRate);
    // Rounded up so that the longest delay fits: 14 ms at 44.1 kHz is 617.4 samples, which makes
    // 618.
    line.setMaximumDelay ((int) std::ceil (0.001f * longestDelay * sampleRate));
    reset();
}

void FlangerCore::reset() noexcept
{
    clock.reset();
    phase = 0.0f;
    // Makes the next run jump to its targets instead of gliding from the delays and polarity left
    // over from before.
    isSettled = false;
    delays = {};
    loopGain = outputGain = {};
    lows = mids = delayed = StereoSample();
    level = 0.0f;
    line.clear();
}

void FlangerCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    // The tone is a share of the way the filter goes in a sample, so other rates need another share for the same sound.
    const float toneShare = onePoleShare (highCutFrequency, toneRate) * (0.35f + 0.65f * unit (settings.tone));
    // At 96 kHz the exponent is 0.5, so a share of 0.6 becomes 1 - sqrt (0.4), about 0.37; two
    // such steps go as far as one at 48 kHz.
    highCut = 1.0f - std::pow (1.0f - toneShare, toneRate / sampleRate);

    clock.run (
        numSamples,
        [&] { startRun (settings); },
        [&] (int start, int count)
        {
            for (int i = start; i < start + count; ++i)
            {
                const auto output = processSample (makeStereo (left[i], right[i]));
                left[i] = leftOf (output);
                right[i] = rightOf (output);
            }
        });
}

void FlangerCore::startRun (const Settings& settings) noexcept
{
    if (! settings.isFrozen)
        phase = ControlClock::movePhase (phase, juce::jlimit (lowestRate, highestRate, settings.rate), sampleRate);

    // The sweep is even in the logarithm of the delay.
    const float lowest = std::log (shortestDelay), highest = std::log (longestDelay), span = highest - lowest;
    // Manual at 0.5 centres the sweep at sqrt (0.3 * 14), about 2.05 ms.
    const float centre = lowest + span * (0.15f + 0.7f * unit (settings.manual));
    const float reach = 0.5f * span * unit (settings.range);
    // Each end is clipped by itself, so an off-centre sweep gets narrower but stays within the
    // shortest and longest delay.
    const float from = std::max (centre - reach, lowest), to = std::min (centre + reach, highest);

    for (size_t channel = 0; channel < delays.size(); ++channel)
    {
        // The right channel runs up to a quarter of a cycle ahead of the left.
        const float ahead = channel == 0 ? 0.0f : 0.25f * unit (settings.width);
        const float position = triangle (wrapPhase (phase + ahead));
        const float target = std::exp (from + (to - from) * position);
        auto& delay = milliseconds[channel];
        delay = isSettled ? delay + (target - delay) * glideShare : target;

        delays[channel].aim (0.001f * delay * sampleRate);
    }

    const float target = settings.isInverted ? -1.0f : 1.0f;
    // Gliding through zero spares the output a jump when the polarity flips.
    polarity = isSettled ? polarity + (target - polarity) * glideShare : target;
    outputGain.aim (polarity);

    feedback = strongestFeedback * std::pow (unit (settings.colour), 0.75f);
    // The drive times loopLevel is 1, so a quiet signal goes round at about the feedback gain,
    // which stays below 1, while the saturation limits loud ones.
    loopGain.aim (loopDrive * feedback);

    isSettled = true;
    updateDisplay();
}

void FlangerCore::updateDisplay() noexcept
{
    const float loudness = std::abs (leftOf (delayed)) + std::abs (rightOf (delayed));
    level += (loudness - level) * levelShare;

    display.level = level;
    display.phase = phase;
    display.feedback = feedback;
    display.polarity = polarity;

    for (size_t channel = 0; channel < delays.size(); ++channel)
        display.milliseconds[channel] = milliseconds[channel];
}

inline StereoSample FlangerCore::processSample (StereoSample input) noexcept
{
    // What was written last is one sample old by now.
    delayed = line.read (delays[0].next() - 1.0f, delays[1].next() - 1.0f);

    // Taking away the lows and then smoothing the rest leaves a band for the loop, so neither
    // rumble nor harsh highs build up.
    lows += (delayed - lows) * lowCut;
    mids += (delayed - lows - mids) * highCut;
    const auto driven = mids * loopGain.next();
    line.write (input + makeStereo (fastTanh (leftOf (driven)), fastTanh (rightOf (driven))) * loopLevel);

    // The polarity is applied outside the loop, so inverting the output leaves the feedback as it
    // is.
    return delayed * outputGain.next();
}

} // namespace halcyne
