// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterCore.h"

namespace halcyne
{

namespace
{
// Adds high, low and clarity content to a delayed dry signal, takes away a band of mud, and
// matches loudness before the output gain. The clock splits each block into runs: startRun aims
// the sections and glides at the settings, then render computes the samples. What is added stays
// apart from the dry signal to the end, so it can be heard alone. After each block the sections'
// states go to the meters.
constexpr double mudQ = 0.8;
constexpr float deepestMudCut = 0.75f; // 12 dB

void show (ExciterCore::Display::Channels& histories, ExciterSample sample) noexcept
{
    histories[0].push ((float) leftOf (sample));
    histories[1].push ((float) rightOf (sample));
}
} // namespace

void ExciterCore::prepare (double newSampleRate)
{
    const double sampleRate = newSampleRate > 1.0 ? newSampleRate : 44100.0;
    // Comes first because its latency sets the length of the dry line and is passed to the high
    // section.
    clarity.prepare (sampleRate);
    latency = clarity.getLatencySamples();

    dryLine.setMaximumDelay (latency);
    high.prepare (sampleRate, latency);
    low.prepare (sampleRate);
    mudBand.setCoefficients (BiquadCoefficients::bandPass (mudFrequency, mudQ, sampleRate));
    loudness.prepare (sampleRate);
    mudCut.prepare (ExciterSettings::glideSeconds, sampleRate);
    dryShare.prepare (ExciterSettings::glideSeconds, sampleRate);
    // Prepared with the clock's interval because it advances once per run, not once per sample.
    outputDecibels.prepare (ExciterSettings::glideSeconds, sampleRate, ControlClock::interval);
    display.sampleRate = (float) sampleRate;
    reset();
}

void ExciterCore::reset() noexcept
{
    clock.reset();
    dryLine.reset();
    high.reset();
    low.reset();
    clarity.reset();
    mudBand.reset();
    loudness.reset();
    mudCut.reset();
    dryShare.reset();
    outputDecibels.reset();
    outputGain = {};
}

void ExciterCore::startRun (const ExciterSettings& settings) noexcept
{
    high.aim (settings);
    low.aim (settings);
    clarity.aim (settings);
    // The glide holds the share of the band to take away: amount 1 and demud 0.5 give 0.375, which
    // leaves 0.625 or about -4 dB at the centre.
    mudCut.aim (deepestMudCut * settings.amount * settings.demud);
    dryShare.aim (settings.playsOnlyAdded ? 0.0f : 1.0f);
    // The level glides in decibels from run to run, and outputGain then carries the linear gain
    // from sample to sample between those steps.
    outputGain.aim (juce::Decibels::decibelsToGain (outputDecibels.next (settings.output)));
}

void ExciterCore::render (const ExciterSettings& settings, float* left, float* right, size_t length) noexcept
{
    // Added must start at zero, since it passes through the sections in turn; mud and wet are
    // filled before they are read. The length must fit into an ExciterRun.
    ExciterRun input {}, added {}, mud, wet;

    for (size_t i = 0; i < length; ++i)
        input[i] = makePreciseStereo (left[i], right[i]);

    // Delayed by the clarity section's latency, so that dry and added line up when they are
    // summed.
    const auto dry = dryLine.delay (input, length);
    high.process (input, dry, added, length);
    low.process (dry, added, length);
    clarity.process (input, added, length);
    mudBand.process (dry, mud, length);

    for (size_t i = 0; i < length; ++i)
    {
        // The cut goes into added, not dry, so it is also heard when only the added part plays.
        added[i] -= mud[i] * mudCut.next();
        wet[i] = dry[i] + added[i];
    }

    for (size_t i = 0; i < length && settings.isWatched; ++i)
    {
        show (display.dry, dry[i]);
        show (display.wet, wet[i]);
    }

    // Compares against the full mix even when the dry signal is muted below, so listening to the
    // added part alone leaves the matching gain as it was.
    const auto gains = loudness.process (dry, wet, length, settings.matchesLoudness);

    for (size_t i = 0; i < length; ++i)
    {
        const auto output = (dry[i] * dryShare.next() + added[i]) * (gains[i] * outputGain.next());
        left[i] = (float) leftOf (output);
        right[i] = (float) rightOf (output);
    }
}

void ExciterCore::process (const ExciterSettings& settings, float* left, float* right, int numSamples) noexcept
{
    if (latency == 0) // not prepared
        return;

    // Each run starts with fresh targets and works on its own stretch of the buffers, hence the
    // offset by start.
    clock.run (
        numSamples,
        [&] { startRun (settings); },
        [&] (int start, int count) { render (settings, left + start, right + start, (size_t) count); });
    publishMeters();
}

void ExciterCore::publishMeters() noexcept
{
    const auto& highs = high.getState();
    const auto& lows = low.getState();

    // Clarity's level is an addition to a gain of 1 and the mud cut a subtraction from it: a cut
    // of 0.75 shows as about -12 dB.
    display.meters = { .highTune = highs.tune,
                       .airFrequency = highs.airFrequency,
                       .highLevel = highs.level,
                       .harmonicMix = highs.harmonicMix,
                       .adaptiveHighGain = highs.bandGain,
                       .airGain = highs.airGain,
                       .sibilanceFactor = highs.sibilanceFactor,
                       .lowTune = lows.tune,
                       .lowGain = lows.gain,
                       .lowShape = lows.shape,
                       .clarityDecibels = juce::Decibels::gainToDecibels (1.0f + clarity.getLevel()),
                       .demudDecibels = juce::Decibels::gainToDecibels (1.0f - mudCut.get()),
                       .autoGainDecibels = juce::Decibels::gainToDecibels ((float) loudness.getGain()) };
}

} // namespace halcyne
