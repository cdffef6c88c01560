// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/flanger/FlangerCore.h"

#include "dsp/Glide.h"
#include "dsp/SoftClip.h"

#include <span>

namespace halcyne
{

namespace
{
// Reads two short delays, one for each channel, along a common triangle and feeds them back
// through filters and saturation into the line they came from. The settings become a Sweep once
// for each call of process(). The control clock then calls startRun(), which moves the phase and
// aims the ramps, and render(), which spends those ramps sample by sample. prepare() has to come
// first, as it sets the sample rate and the length of the line.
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

// Rises from 0 at phase 0 to 1 at 0.5 and falls back, so 0.25 and 0.75 both give 0.5.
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

// Leaves frozenPhase and stoodStill alone, so a frozen sweep finds its place again in the next
// run.
void FlangerCore::reset() noexcept
{
    clock.reset();
    phase = 0.0f;
    restart = {};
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
    // What remains of the way is raised to a power: at 96 kHz the exponent is 0.5, so a share of
    // 0.5 becomes 0.293, and two samples go as far as one did at 48 kHz.
    highCut = 1.0f - std::pow (1.0f - toneShare, toneRate / sampleRate);

    const auto sweep = makeSweep (settings);
    const auto renderRun = [&] (int start, int count) {
        for (const int end = start + count; start < end; start += readAhead)
            render (left + start, right + start, std::min (readAhead, end - start));
    };

    clock.run (
        numSamples, [&] { startRun (sweep); }, renderRun);
}

FlangerCore::Sweep FlangerCore::makeSweep (const Settings& settings) noexcept
{
    // With manual at 0.5 and range at 0.7 the centre is about 2.05 ms and the sweep goes from 0.53
    // to 7.9 ms. Near the ends of the span it is cut off on one side.
    const float lowest = std::log (shortestDelay), highest = std::log (longestDelay), span = highest - lowest;
    const float centre = lowest + span * (0.15f + 0.7f * unit (settings.manual));
    const float reach = 0.5f * span * unit (settings.range);

    // Only a frozen sweep has the rate 0, since lowestRate is above it; movePhase() tells the two
    // apart by that.
    return { .rate = settings.isFrozen ? 0.0f : juce::jlimit (lowestRate, highestRate, settings.rate),
             .from = std::max (centre - reach, lowest),
             .to = std::min (centre + reach, highest),
             .rightAhead = 0.25f * unit (settings.width),
             .feedback = strongestFeedback * std::pow (unit (settings.colour), 0.75f),
             .polarity = settings.isInverted ? -1.0f : 1.0f };
}

void FlangerCore::movePhase (float rate) noexcept
{
    const bool standsStill = rate <= 0.0f;

    // Taken up anew in each run, so that a phase loaded from a patch counts even if the sweep
    // already stands still. Without one the sweep stops where it is.
    if (standsStill)
        phase = std::optional<float> (frozenPhase).value_or (phase);

    phase = wrapPhase (ControlClock::movePhase (phase, rate, sampleRate) + restart.next());

    if (standsStill)
        frozenPhase = phase;
    else if (stoodStill)
        frozenPhase = std::nullopt; // but one that was only just loaded waits for the switch to follow

    stoodStill = standsStill;
}

void FlangerCore::startRun (const Sweep& sweep) noexcept
{
    movePhase (sweep.rate);

    const auto getShortest = [this] { return 0.001f * sampleRate * std::min (milliseconds[0].get(), milliseconds[1].get()); };
    // Has to be measured before the glides move on below: the delays ramp from here to the new
    // values, and the shorter end limits the run.
    const float before = getShortest();

    for (size_t channel = 0; channel < delays.size(); ++channel)
    {
        const float position = triangle (wrapPhase (phase + (float) channel * sweep.rightAhead));
        const float target = std::exp (sweep.from + (sweep.to - sweep.from) * position);
        delays[channel].aim (0.001f * sampleRate * milliseconds[channel].next (target));
    }

    // At 48 kHz the shortest delay of 0.3 ms is 14.4 samples, which allows 12 at once. At least 1
    // is needed, or the loop in process() would never advance.
    readAhead = std::max ((int) std::min (before, getShortest()) - 2, 1);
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

/** Reads first and feeds back afterwards: a processor works on several samples of a short loop at once. */
void FlangerCore::render (float* left, float* right, int numSamples) noexcept
{
    std::array<StereoSample, ControlClock::interval> space;
    const auto samples = std::span (space).first ((size_t) numSamples);

    // What was written last is one sample old at the first sample, and older at the next ones.
    for (float age = 1.0f; auto& sample : samples)
    {
        // Nothing is written during this loop, so the delay must shrink by the age: one of 20
        // samples is read at 19, 18, 17 and so on.
        sample = line.read (delays[0].next() - age, delays[1].next() - age);
        age += 1.0f;
    }

    // Needs at least one sample, which the loop in process() ensures.
    delayed = samples.back();

    for (size_t i = 0; i < samples.size(); ++i)
    {
        const auto input = makeStereo (left[i], right[i]);
        const auto sample = samples[i];
        lows += (sample - lows) * lowCut;
        // The sample less its lows is the high-passed signal; following that at the rate of
        // highCut takes off the highs too.
        mids += (sample - lows - mids) * highCut;
        // Quiet signals pass the loop with a gain of 1.25 * 0.8 = 1 times the feedback, so 0.98 at
        // most; louder ones are held down by the saturation.
        line.write (input + fastTanh (mids * (loopDrive * feedback.next())) * loopLevel);
        // Applied after the write, so inverting the output leaves the loop as it is.
        const auto output = sample * polarity.next();
        left[i] = leftOf (output);
        right[i] = rightOf (output);
    }
}

} // namespace halcyne
