// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/chorus/ChorusCore.h"

#include "dsp/Glide.h"

namespace halcyne
{

namespace
{
// Runs the chorus in short control runs: at the start of each, the settings glide and the stages
// get new targets, then the samples pass through the voices, the dry and wet mix, the optional
// widener and haze, and a DC blocker. Blocks of any length are cut into pieces no longer than a
// control interval. Gains ramp within a run, so control steps are not heard as jumps. Prepare must
// come first, since process returns untouched audio until then.
constexpr float lowestRate = 0.01f, highestRate = 20.0f;
constexpr double glideSeconds = 0.0104;
constexpr float inaudible = 0.0001f; // amounts below this switch a stage off
} // namespace

void ChorusCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;
    // Settings move once per control interval and not per sample, so the share depends on both the
    // interval and the sample rate.
    glideShare = shareOfWay (glideSeconds, sampleRate, ControlClock::interval);

    // Unlike a reset, this also takes the LFOs and the glides back to their start.
    voices = {};
    haze = {};
    smoothed = {};
    wet = startingWet;
    dryGain = wetGain = widenerAmount = hazeAmount = {};

    voices.prepare (sampleRate);
    widener.prepare (sampleRate);
    haze.prepare (sampleRate);
    dcBlocker.prepare (sampleRate);
    reset();
    isPrepared = true;
}

void ChorusCore::reset() noexcept
{
    clock.reset();
    voices.reset();
    widener.reset();
    haze.reset();
    dcBlocker.reset();
}

void ChorusCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    if (! isPrepared)
        return;

    clock.run (
        numSamples,
        [&] { startRun (settings); },
        [&] (int start, int count) {
            // Sized for one interval, which is the longest piece the clock may hand over.
            std::array<StereoSample, ControlClock::interval> samples;

            for (int i = 0; i < count; ++i)
                samples[(size_t) i] = makeStereo (left[start + i], right[start + i]);

            processRun (std::span (samples).first ((size_t) count));

            for (int i = 0; i < count; ++i)
            {
                left[start + i] = leftOf (samples[(size_t) i]);
                right[start + i] = rightOf (samples[(size_t) i]);
            }
        });
}

void ChorusCore::startRun (const Settings& settings) noexcept
{
    const auto glide = [share = glideShare] (float& value, float target, float lowest = 0.0f, float highest = 1.0f) {
        // The target is limited first, so the value can't leave its range. With a share of 0.1, a
        // value of 0.5 and a target of 3, limited to 1, it moves to 0.55.
        value += (juce::jlimit (lowest, highest, target) - value) * share;
    };

    glide (smoothed.rate, settings.rate, lowestRate, highestRate);
    glide (smoothed.depth, settings.depth);
    glide (smoothed.width, settings.width);
    glide (smoothed.tone, settings.tone);
    glide (smoothed.wide, settings.wide);
    glide (smoothed.hyper, settings.hyper);
    // Starts at one half, where dry and wet both have a gain of about 0.71, and approaches 1,
    // where only wet is left.
    glide (wet, 1.0f);

    // A glide towards zero comes ever closer without arriving soon, so a small remainder counts as
    // off. Otherwise the stage would go on costing time unheard.
    const float wide = smoothed.wide > inaudible ? smoothed.wide : 0.0f;
    const float hyper = smoothed.hyper > inaudible ? smoothed.hyper : 0.0f;

    // A stage that comes back must not repeat what it heard last.
    if (! std::exchange (isWide, wide > 0.0f) && isWide)
        widener.reset();

    if (! std::exchange (isHyper, hyper > 0.0f) && isHyper)
        haze.reset();

    // The number of voices goes in as it is set, since a count can't glide.
    voices.startRun ({ .rate = smoothed.rate,
                       .depth = smoothed.depth,
                       .width = smoothed.width,
                       .tone = smoothed.tone,
                       .wide = wide,
                       .numVoices = settings.numVoices });
    // Called even when the haze is off, because its phases keep moving.
    haze.startRun (isHyper);
    widenerAmount.aim (wide);
    hazeAmount.aim (hyper);

    // The sine and cosine are worked out only when the mix has moved. Once the glide has settled,
    // the stored gains serve again.
    if (! juce::exactlyEqual (std::exchange (mixedWet, wet), wet))
        mixGains = { std::cos (juce::MathConstants<float>::halfPi * wet), std::sin (juce::MathConstants<float>::halfPi * wet) };

    dryGain.aim (mixGains[0]);
    wetGain.aim (mixGains[1]);
    updateDisplay();
}

void ChorusCore::processRun (std::span<StereoSample> samples) noexcept
{
    std::array<StereoSample, ControlClock::interval> dry;
    // The voices overwrite their input, so the dry signal must be kept for the mix.
    std::copy (samples.begin(), samples.end(), dry.begin());
    voices.process (samples);
    // Requires at least one sample. It is taken before the mix, so the display's level shows the
    // voices alone.
    lastWet = samples.back();

    for (size_t i = 0; i < samples.size(); ++i)
        samples[i] = dry[i] * dryGain.next() + samples[i] * wetGain.next();

    if (isWide)
        widener.process (samples, widenerAmount);

    if (isHyper)
        haze.process (samples, hazeAmount);

    auto blocker = dcBlocker; // a copy stays in the processor's registers

    for (auto& sample : samples)
        sample = blocker.process (sample);

    dcBlocker = blocker;
}

void ChorusCore::updateDisplay() noexcept
{
    const int numVoices = voices.getNumVoices();
    display.level = 0.5f * (std::abs (leftOf (lastWet)) + std::abs (rightOf (lastWet)));
    display.numVoices = numVoices;

    // Slots beyond the current voices are set to zero, so none keeps the phase of a voice that is
    // gone.
    for (int i = 0; i < ChorusVoices::maxVoices; ++i)
        display.phases[(size_t) i] = i < numVoices ? voices.getPhase (i, smoothed.wide) : 0.0f;
}

} // namespace halcyne
