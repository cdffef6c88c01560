// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/phaser/PhaserCore.h"

#include "dsp/Glide.h"
#include "dsp/SoftClip.h"

namespace halcyne
{

namespace
{
// Sends a stereo signal through a chain of all-passes and mixes in part of the input, so that
// notches form and sweep. process() works in runs set by the ControlClock: each run first aims the
// loop gain, moves the LFO and aims the sections, then renders its samples while ramps lead to the
// new values. Settings are clamped and turned into places in the bank beforehand. prepare() has to
// come before process(), and setStructure() before setSettings(), since the places depend on the
// number of sections.
constexpr float pi = juce::MathConstants<float>::pi;

constexpr float lowestRate = 0.01f, highestRate = 20.0f;
// The rate strays by at most 0.05 percent: 1 Hz runs between 0.9995 and 1.0005 Hz.
constexpr float rateJitter = 0.0005f;
constexpr float risingPart = 0.65f;      // of the LFO's cycle
constexpr float secondBankAhead = 0.15f; // of a cycle

// The resistor follows more light faster than less.
constexpr double riseSeconds = 0.012, fallSeconds = 0.025;
constexpr double coefficientGlideSeconds = 0.003, feedbackGlideSeconds = 0.01;

constexpr float lowestNotch = 40.0f, highestNotch = 12000.0f; // Hz
constexpr float widestSpread = 4.0f;                          // octaves from a bank's first notch to its last
constexpr float widestStereo = 0.8f;                          // octaves from a notch on the left to its right twin
// Stays below half the sample rate. With shares between 0 and 0.45 the coefficient lies between
// about -0.73 and 1, inside the range in which the all-pass is stable.
constexpr float highestInRate = 0.45f;                        // as a share of the sample rate

constexpr float strongestFeedback = 0.95f;
constexpr float dryShare = 0.5f;
constexpr float mixLevel = 1.0f / 1.2f;

/** A cosine wave that takes its time on the way up. */
float lfoShape (float phase) noexcept
{
    // Both parts of the cycle are stretched to half a cosine. Phase 0.325 is halfway up and 0.825
    // halfway down, and both give 0.5; the peak is at 0.65.
    const float rising = phase < risingPart ? phase / risingPart : 1.0f - (phase - risingPart) / (1.0f - risingPart);
    return 0.5f - 0.5f * std::cos (pi * rising);
}
} // namespace

//==============================================================================
void PhaserCore::Section::aim (float left, float right, float glideShare) noexcept
{
    const auto coefficientFor = [] (float frequency) { return juce::dsp::FastMathApproximations::tan (pi * (0.25f - frequency)); };

    // Goes a share of the remaining way in each run. The products below come from squaring (c - z)
    // / (1 - c z), with z as one sample of delay, so both must be made from the same coefficient.
    coefficient += (makeStereo (coefficientFor (left), coefficientFor (right)) - coefficient) * glideShare;
    a1.aim (coefficient * -2.0f);
    a2.aim (coefficient * coefficient);
}

inline StereoSample PhaserCore::Section::process (StereoSample input) noexcept
{
    // Kept in a variable because the input and y2 need the same value, while next() is to be
    // called once per sample.
    const auto a = a2.next();

    // The input comes in last: the feedback has to wait for it in every section.
    const auto output = a * input + (a1.next() * (x1 - y1) + x2 - a * y2);
    x2 = std::exchange (x1, input);
    y2 = std::exchange (y1, output);
    return output;
}

//==============================================================================
void PhaserCore::prepare (double newSampleRate) noexcept
{
    sampleRate = (float) newSampleRate;
    jitter.setSeed (1);
    // These shares count per run, not per sample, because moveLfo() and aimSections() are called
    // once in a run.
    riseShare = shareOfWay (riseSeconds, newSampleRate, ControlClock::interval);
    fallShare = shareOfWay (fallSeconds, newSampleRate, ControlClock::interval);
    glideShare = shareOfWay (coefficientGlideSeconds, newSampleRate, ControlClock::interval);
    loopGain.prepare (feedbackGlideSeconds, newSampleRate);
    dcBlocker.prepare (newSampleRate);
    reset();
    isPrepared = true;
}

void PhaserCore::reset() noexcept
{
    clock.reset();
    phase = 0.0f;
    restart = {};
    light.fill (0.5f);
    sections = {};
    fedBack = 0.0f;
    loopGain.reset();
    dcBlocker.reset();
}

void PhaserCore::setSettings (const Settings& newSettings) noexcept
{
    settings = { .rate = juce::jlimit (lowestRate, highestRate, newSettings.rate),
                 .depth = juce::jlimit (0.0f, 1.0f, newSettings.depth),
                 .feedback = juce::jlimit (-1.0f, 1.0f, newSettings.feedback),
                 .spread = juce::jlimit (0.0f, 1.0f, newSettings.spread),
                 .stereo = juce::jlimit (0.0f, 1.0f, newSettings.stereo) };

    const int bankSize = numSections / 2;

    for (int i = 0; i < numSections; ++i)
    {
        // Spaces the bank evenly from -0.5 to 0.5. With two sections and spread 0.5 the places are
        // one octave down and up, so the ratios are 0.5 and 2. A bank of one sits in the middle,
        // which avoids a division by zero.
        const float place = bankSize > 1 ? (float) (i % bankSize) / (float) (bankSize - 1) - 0.5f : 0.0f;
        places[(size_t) i] = std::exp2 (place * widestSpread * settings.spread);
    }
}

void PhaserCore::process (float* left, float* right, int numSamples) noexcept
{
    if (! isPrepared)
        return;

    const auto startRun = [this] {
        loopGain.aim (strongestFeedback * settings.feedback);
        moveLfo();
        aimSections();
    };

    const auto render = [&] (int start, int count) {
        processStereo (left + start, right + start, count, [this] (StereoSample input) { return processSample (input); });
    };

    clock.run (numSamples, startRun, render);
}

void PhaserCore::moveLfo() noexcept
{
    const float unevenness = 1.0f + rateJitter * (2.0f * jitter.nextFloat() - 1.0f);
    // The restart's contribution is added to the regular step, so the sum has to be wrapped back
    // into one cycle.
    phase = wrapPhase (ControlClock::movePhase (phase, settings.rate * unevenness, sampleRate) + restart.next());

    for (size_t bank = 0; bank < light.size(); ++bank)
    {
        const float target = lfoShape (wrapPhase (phase + (float) bank * secondBankAhead));
        // Each bank has its own light, which trails the LFO. The share depends on the direction,
        // so it follows a rise more quickly than a fall.
        light[bank] += (target - light[bank]) * (target > light[bank] ? riseShare : fallShare);
    }
}

void PhaserCore::aimSections() noexcept
{
    const float apart = std::exp2 (widestStereo * settings.stereo);

    for (int bank = 0; bank < 2; ++bank)
    {
        const float sweep = (light[(size_t) bank] - 0.5f) * settings.depth; // of the whole range, from its middle
        // Sweeps evenly in octaves about the geometric mean, some 693 Hz. Full light at depth 0.5
        // makes the sweep 0.25, so the middle is 693 * 300^0.25, about 2880 Hz.
        const float middle = std::sqrt (lowestNotch * highestNotch) * std::pow (highestNotch / lowestNotch, sweep);

        for (int i = bank * numSections / 2; i < (bank + 1) * numSections / 2; ++i)
        {
            const float left = juce::jlimit (lowestNotch, highestNotch, middle * places[(size_t) i]);
            // Neighbours move in opposite directions on the right, so the channels differ without
            // the whole right side shifting up or down.
            const float right = i % 2 == 0 ? left * apart : left / apart;
            // The right frequency can exceed highestNotch: 12000 Hz at full stereo becomes about
            // 20900 Hz, which at a sample rate of 44100 is held at 19845 Hz.
            sections[(size_t) i].aim (std::min (left / sampleRate, highestInRate),
                                      std::min (right / sampleRate, highestInRate),
                                      glideShare);
            notches[(size_t) i] = left;
        }
    }

    for (int i = numSections; i < maxSections; ++i)
        notches[(size_t) i] = 0.0f;
}

inline StereoSample PhaserCore::processSample (StereoSample input) noexcept
{
    // Uses the chain's output from the sample before, as the loop needs a delay. The soft clip
    // bounds what is fed back, however loud the chain gets.
    auto signal = input + fastTanh (fedBack * loopGain.next());

    for (int i = 0; i < numSections; ++i)
        signal = sections[(size_t) i].process (signal);

    fedBack = signal;

    return dcBlocker.process ((fedBack + input * dryShare) * mixLevel);
}

} // namespace halcyne
