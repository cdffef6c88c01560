// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterCore.h"

namespace halcyne
{

namespace
{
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
    clarity.prepare (sampleRate);
    latency = clarity.getLatencySamples();

    dryLine.setMaximumDelay (latency);
    high.prepare (sampleRate, latency);
    low.prepare (sampleRate);
    mudBand.setCoefficients (BiquadCoefficients::bandPass (mudFrequency, mudQ, sampleRate));
    loudness.prepare (sampleRate);
    mudCut.prepare (ExciterSettings::glideSeconds, sampleRate);
    dryShare.prepare (ExciterSettings::glideSeconds, sampleRate);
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
    mudCut.aim (deepestMudCut * settings.amount * settings.demud);
    dryShare.aim (settings.playsOnlyAdded ? 0.0f : 1.0f);
    outputGain.aim (juce::Decibels::decibelsToGain (outputDecibels.next (settings.output)));
}

inline StereoSample ExciterCore::processSample (const ExciterSettings& settings, StereoSample sample) noexcept
{
    dryLine.write (sample);
    const auto input = toPrecise (sample), dry = toPrecise (dryLine.at (latency));
    const auto added = high.process (input, dry) + low.process (dry) + clarity.process (input) - mudBand.process (dry) * mudCut.next();

    if (settings.isWatched)
    {
        show (display.dry, dry);
        show (display.wet, dry + added);
    }

    const double gain = loudness.process (dry, dry + added, settings.matchesLoudness) * outputGain.next();
    return toSingle ((dry * dryShare.next() + added) * gain);
}

void ExciterCore::process (const ExciterSettings& settings, float* left, float* right, int numSamples) noexcept
{
    if (latency == 0) // not prepared
        return;

    const auto render = [&] (int start, int count) {
        for (int i = start; i < start + count; ++i)
        {
            const auto output = processSample (settings, makeStereo (left[i], right[i]));
            left[i] = leftOf (output);
            right[i] = rightOf (output);
        }
    };

    clock.run (
        numSamples, [&] { startRun (settings); }, render);
    publishMeters();
}

void ExciterCore::publishMeters() noexcept
{
    const auto& highs = high.getState();
    const auto& lows = low.getState();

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
