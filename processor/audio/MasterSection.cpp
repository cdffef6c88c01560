// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/MasterSection.h"

#include "dsp/SampleMath.h"

namespace halcyne
{

namespace
{
constexpr double restoreFadeSeconds = 0.005;

constexpr float limiterThreshold = 16.0f; // about +24 dBFS
constexpr double limiterDownSeconds = 0.00008;
constexpr double limiterHoldSeconds = 0.25;
constexpr double limiterUpSeconds = 0.05;

constexpr float lowestCompressorRatio = 1.001f;
constexpr float compressorRatioSpan = 19.0f; // 1:1 to 20:1

int samplesFor (double seconds, double sampleRate) noexcept
{
    // At least 1, because the results are divided by. At 48000 Hz, 0.00008 s is 3.84 samples, cut
    // to 3, which makes limiterDownStep a third.
    return juce::jmax (1, (int) (seconds * sampleRate));
}

float moveTowards (float value, float target, float step) noexcept
{
    return target > value ? juce::jmin (target, value + step) : juce::jmax (target, value - step);
}

float decibelsToGain (float decibels) noexcept
{
    constexpr float octavesPerDecibel = 0.166096405f; // log2 (10) / 20
    constexpr float unheard = 1.0e-4f;                // a knob's centre comes back from 0..1 with such an error
    // The exact 1 matters to compress, which compares with it to tell whether its envelope has run
    // out.
    return std::abs (decibels) < unheard ? 1.0f : std::exp2 (decibels * octavesPerDecibel);
}
} // namespace

MasterSection::MasterSection (const HostParameters& parametersToUse) : parameters (parametersToUse) {}

void MasterSection::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    inputGain.restart();
    outputGain.restart();
    compressorEnvelope = 0.0f;
    // At 48000 Hz the fade takes 240 samples, so each one moves the gain by 1/240.
    restoreStep = (float) (1.0 / juce::jmax (1.0, sampleRate * restoreFadeSeconds));
    restoreGain = restoring.load() ? 0.0f : 1.0f; // there is no old sound to fade from

    limiterGain = limiterTarget = 1.0f;
    limiterHold = 0;
    limiterHoldLength = samplesFor (limiterHoldSeconds, sampleRate);
    limiterDownStep = 1.0f / (float) samplesFor (limiterDownSeconds, sampleRate);
    limiterUpStep = 1.0f / (float) samplesFor (limiterUpSeconds, sampleRate);
}

void MasterSection::applyInputGain (float* left, float* right, int numSamples) noexcept
{
    inputGain.aim (decibelsToGain (parameters.global (GlobalParameter::inputGain))).applyGain (left, right, numSamples);
}

void MasterSection::processOutput (float* left, float* right, int numSamples, std::atomic<float>& limiterTripped) noexcept
{
    samples::clearNonFinite (left, numSamples);
    samples::clearNonFinite (right, numSamples);

    compress (left, right, numSamples);
    outputGain.aim (decibelsToGain (parameters.global (GlobalParameter::outputLevel))).applyGain (left, right, numSamples);

    // Huge samples may have become infinite, and the limiter can't bring those down.
    samples::clearNonFinite (left, numSamples);
    samples::clearNonFinite (right, numSamples);

    // Comes after the gains, so it covers their jumps when a patch is replaced, and before the
    // limiter, which has the last word on the level.
    fadeAroundRestore (left, right, numSamples);
    limit (left, right, numSamples, limiterTripped);
}

void MasterSection::patchWasReplaced() noexcept
{
    inputGain.restart();
    outputGain.restart();
    // The next run starts from silence, whatever the gains do. compress also takes the 0 as its
    // sign that the old envelope can go.
    restoreGain = 0.0f;
}

void MasterSection::compress (float* left, float* right, int numSamples) noexcept
{
    // 0 gives a ratio of 1, 50 gives 10.5 and 100 gives 20.
    const float ratio = parameters.global (GlobalParameter::compRatio) / 100.0f * compressorRatioSpan + 1.0f;
    const bool isOff = ratio <= lowestCompressorRatio;
    const bool startsPatch = juce::exactlyEqual (restoreGain, 0.0f);

    // Switched off, it may stop only once the reduction has faded or while nothing is heard.
    // Otherwise the gain would jump back to 1.
    if (isOff && (startsPatch || juce::exactlyEqual (decibelsToGain (compressorEnvelope), 1.0f)))
    {
        compressorEnvelope = 0.0f;
        return;
    }

    const float threshold = parameters.global (GlobalParameter::compThreshold);
    const float knee = parameters.global (GlobalParameter::compKnee);
    // Negative, as it turns decibels above the threshold into a reduction: at 4:1 it is -0.75, so
    // 10 dB above gives -7.5 dB.
    const float slope = isOff ? 0.0f : 1.0f / ratio - 1.0f; // switched off, it lets go of what it still holds

    // The part of the distance that is left after one sample; after the set time about 37 %
    // remains. A time of 0 gives 0, which means at once.
    const auto coefficient = [this] (GlobalParameter time) {
        return (float) std::exp (-1.0 / (parameters.global (time) * 0.001 * sampleRate));
    };

    const float attack = coefficient (GlobalParameter::compAttack);
    const float release = coefficient (GlobalParameter::compRelease);

    // The curve inside the knee meets the straight line at its upper end. With a knee of 6 and a
    // slope of -0.75, 3 dB above the threshold gives 36 * -0.75 / 12 = -2.25 dB, the same as 3 *
    // -0.75. A knee of 0 never gets as far as the division.
    const auto reductionFor = [=] (float level) {
        if (level > threshold + knee * 0.5f)
            return (level - threshold) * slope;

        const float intoKnee = level - threshold + knee * 0.5f;
        return intoKnee > 0.0f ? intoKnee * intoKnee * slope / (2.0f * knee) : 0.0f;
    };

    for (int i = 0; i < numSamples; ++i)
    {
        // The louder channel sets the gain for both, which keeps the stereo balance. The small
        // offset keeps the logarithm finite in silence, at -200 dB.
        const float level = 20.0f * std::log10 (juce::jmax (std::abs (left[i]), std::abs (right[i])) + 1.0e-10f);
        const float reduction = reductionFor (level);
        // Reductions are negative, so a lower value means more of it and takes the attack time.
        compressorEnvelope += (reduction - compressorEnvelope) * (1.0f - (reduction < compressorEnvelope ? attack : release));

        const float gain = decibelsToGain (compressorEnvelope);
        left[i] *= gain;
        right[i] *= gain;
    }
}

void MasterSection::fadeAroundRestore (float* left, float* right, int numSamples) noexcept
{
    const float target = restoring.load() ? 0.0f : 1.0f;

    if (juce::exactlyEqual (restoreGain, 1.0f) && juce::exactlyEqual (target, 1.0f))
        return;

    for (int i = 0; i < numSamples; ++i)
    {
        restoreGain = moveTowards (restoreGain, target, restoreStep);
        left[i] *= restoreGain;
        right[i] *= restoreGain;
    }

    // True only while the sound is still on its way down. Fading in, the gain is below its target
    // or at it, which gives false.
    fadingOut.store (restoreGain > target);
}

void MasterSection::limit (float* left, float* right, int numSamples, std::atomic<float>& tripped) noexcept
{
    if (limiterGain >= 1.0f && samples::peakOf (left, right, numSamples) <= limiterThreshold)
        return;

    for (int i = 0; i < numSamples; ++i)
    {
        if (juce::jmax (std::abs (left[i]), std::abs (right[i])) > limiterThreshold)
        {
            tripped.store (1.0f);
            // The gain heads for silence, not just for the threshold. At 48000 Hz one peak takes
            // it to 0 within 3 samples, holds it for 12000 and lets it rise again over 2400. Each
            // further peak starts the hold anew.
            limiterTarget = 0.0f;
            limiterHold = limiterHoldLength;
        }
        else if (limiterHold < 1)
        {
            limiterTarget = 1.0f;
        }
        else
        {
            --limiterHold;
        }

        limiterGain = moveTowards (limiterGain, limiterTarget, limiterTarget < limiterGain ? limiterDownStep : limiterUpStep);

        if (limiterGain < 0.9999f)
        {
            left[i] *= limiterGain;
            right[i] *= limiterGain;
        }

        // A peak is over before the gain has come down.
        left[i] = juce::jlimit (-limiterThreshold, limiterThreshold, left[i]);
        right[i] = juce::jlimit (-limiterThreshold, limiterThreshold, right[i]);
    }
}

} // namespace halcyne
