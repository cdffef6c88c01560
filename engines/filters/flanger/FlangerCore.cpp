// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/flanger/FlangerCore.h"

#include "dsp/Glide.h"
#include "dsp/SoftClip.h"

namespace halcyne
{

namespace
{
constexpr float lowestRate = 0.02f, highestRate = 12.0f;
constexpr float shortestDelay = 0.3f, longestDelay = 14.0f; // milliseconds
constexpr double glideSeconds = 0.02, levelSeconds = 0.01;

constexpr float lowCutFrequency = 120.0f, highCutFrequency = 7000.0f;
constexpr float toneRate = 48000.0f; // the sample rate at which the tone was tuned

constexpr float strongestFeedback = 0.98f;
constexpr float loopLevel = 0.8f, loopDrive = 1.25f;

float unit (float value) noexcept
{
    return juce::jlimit (0.0f, 1.0f, value);
}

float triangle (float phase) noexcept
{
    return phase < 0.5f ? 2.0f * phase : 2.0f - 2.0f * phase;
}
} // namespace

void FlangerCore::prepare (double newSampleRate)
{
    sampleRate = (float) newSampleRate;
    lowCut = shareAtCutoff (lowCutFrequency, sampleRate);

    for (auto& glide : milliseconds)
        glide.prepare (glideSeconds, newSampleRate, ControlClock::interval);

    feedback.prepare (glideSeconds, newSampleRate);
    polarity.prepare (glideSeconds, newSampleRate);
    levelShare = shareOfWay (levelSeconds, newSampleRate, ControlClock::interval);
    line.setMaximumDelay ((int) std::ceil (0.001f * longestDelay * sampleRate));
    reset();
}

void FlangerCore::reset() noexcept
{
    clock.reset();
    phase = 0.0f;
    delays = {};
    milliseconds[0].reset();
    milliseconds[1].reset();
    feedback.reset();
    polarity.reset();
    lows = mids = delayed = StereoSample();
    level = 0.0f;
    line.clear();
}

void FlangerCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    // The tone is a share of the way the filter goes in a sample, so other rates need another share for the same sound.
    const float toneShare = shareAtCutoff (highCutFrequency, toneRate) * (0.35f + 0.65f * unit (settings.tone));
    highCut = 1.0f - std::pow (1.0f - toneShare, toneRate / sampleRate);

    const auto sweep = makeSweep (settings);
    const auto render = [&] (int start, int count) {
        processStereo (left + start, right + start, count, [this] (StereoSample input) { return processSample (input); });
    };

    clock.run (
        numSamples, [&] { startRun (sweep); }, render);
}

FlangerCore::Sweep FlangerCore::makeSweep (const Settings& settings) noexcept
{
    const float lowest = std::log (shortestDelay), highest = std::log (longestDelay), span = highest - lowest;
    const float centre = lowest + span * (0.15f + 0.7f * unit (settings.manual));
    const float reach = 0.5f * span * unit (settings.range);

    return { .rate = settings.isFrozen ? 0.0f : juce::jlimit (lowestRate, highestRate, settings.rate),
             .from = std::max (centre - reach, lowest),
             .to = std::min (centre + reach, highest),
             .rightAhead = 0.25f * unit (settings.width),
             .feedback = strongestFeedback * std::pow (unit (settings.colour), 0.75f),
             .polarity = settings.isInverted ? -1.0f : 1.0f };
}

void FlangerCore::startRun (const Sweep& sweep) noexcept
{
    phase = ControlClock::movePhase (phase, sweep.rate, sampleRate);

    for (size_t channel = 0; channel < delays.size(); ++channel)
    {
        const float position = triangle (wrapPhase (phase + (float) channel * sweep.rightAhead));
        const float target = std::exp (sweep.from + (sweep.to - sweep.from) * position);
        delays[channel].aim (0.001f * sampleRate * milliseconds[channel].next (target));
    }

    feedback.aim (sweep.feedback);
    polarity.aim (sweep.polarity);
    updateDisplay();
}

void FlangerCore::updateDisplay() noexcept
{
    const float loudness = std::abs (leftOf (delayed)) + std::abs (rightOf (delayed));
    level += (loudness - level) * levelShare;

    display.level = level;
    display.phase = phase;
    display.feedback = feedback.get();
    display.polarity = polarity.get();

    for (size_t channel = 0; channel < delays.size(); ++channel)
        display.milliseconds[channel] = milliseconds[channel].get();
}

inline StereoSample FlangerCore::processSample (StereoSample input) noexcept
{
    // What was written last is one sample old by now.
    delayed = line.read (delays[0].next() - 1.0f, delays[1].next() - 1.0f);

    lows += (delayed - lows) * lowCut;
    mids += (delayed - lows - mids) * highCut;
    const auto driven = mids * (loopDrive * feedback.next());
    line.write (input + fastTanh (driven) * loopLevel);

    return delayed * polarity.next();
}

} // namespace halcyne
