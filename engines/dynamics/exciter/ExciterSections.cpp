// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterSections.h"

namespace halcyne
{

namespace
{
constexpr double pi = juce::MathConstants<double>::pi;
constexpr double glideSeconds = ExciterSettings::glideSeconds;
constexpr double butterworthQ = BiquadCoefficients::butterworthQ;

ExciterSample delayThrough (LongStereoDelayLine& line, ExciterSample input) noexcept
{
    line.write (toSingle (input));
    return toPrecise (line.at (line.getMaximumDelay()));
}

/** What to add of a band so that it rises by half of the decibels that it lies below a level, but by no more than a gain. */
double findBoost (double level, double unboostedFrom, double highestGain) noexcept
{
    return std::clamp (std::sqrt (unboostedFrom / level), 1.0, highestGain) - 1.0;
}
} // namespace

void ExciterHighSection::prepare (double newSampleRate, int latency)
{
    constexpr double sibilanceFrom = 5000.0, sibilanceTo = 9000.0, offsetCutoff = 20.0;
    sampleRate = newSampleRate;
    tuning.prepare (sampleRate);
    driveDecibels.prepare (glideSeconds, sampleRate, ControlClock::interval);

    for (auto* glide : { &level, &character, &evenWeight })
        glide->prepare (glideSeconds, sampleRate);

    for (auto* follower : { &bandLevel, &airLevel, &sibilanceLevel, &fullLevel })
        follower->prepare (sampleRate);

    const double centre = std::sqrt (sibilanceFrom * sibilanceTo);
    sibilanceBand.setCoefficients (BiquadCoefficients::bandPass (centre, centre / (sibilanceTo - sibilanceFrom), sampleRate));
    offsetBlocker.setCoefficients ({ .b1 = -1.0, .a1 = -std::exp (-2.0 * pi * offsetCutoff / sampleRate) });
    oversampler.prepare (sampleRate);
    harmonicsLine.setMaximumDelay (latency - oversampler.getLatencySamples());
}

void ExciterHighSection::reset() noexcept
{
    for (auto* glide : { &level, &character, &evenWeight })
        glide->reset();

    for (auto* filter : { &split, &band, &airBand, &sibilanceBand, &offsetBlocker })
        filter->reset();

    for (auto* follower : { &bandLevel, &airLevel, &sibilanceLevel, &fullLevel })
        follower->reset();

    tuning.reset();
    driveDecibels.reset();
    drive = {};
    oversampler.reset();
    harmonicsLine.reset();
    cleanUp.reset();
}

void ExciterHighSection::aim (const ExciterSettings& settings) noexcept
{
    level.aim (settings.amount * settings.highAmount);
    character.aim (settings.character);
    evenWeight.aim (std::min (1.0f, 2.0f - 2.0f * settings.character));
    drive.aim (juce::Decibels::decibelsToGain (driveDecibels.next (settings.drive)));

    if (! tuning.glideTo (settings.highTune))
        return;

    state.tune = tuning.get();
    state.airFrequency = std::min (3.0f * state.tune, 0.45f * (float) sampleRate);

    const auto highPass = BiquadCoefficients::highPass (state.tune, butterworthQ, sampleRate);
    split.setCoefficients (highPass);
    band.setCoefficients (highPass);
    airBand.setCoefficients (BiquadCoefficients::highPass (state.airFrequency, butterworthQ, sampleRate));
    cleanUp.tune (state.tune, sampleRate);
}

/** The band itself, with its second and third harmonics. */
inline ExciterSample ExciterHighSection::makeHarmonics (ExciterSample input) noexcept
{
    const float gain = drive.next(), even = evenWeight.next();
    const float square = 2.0f * even * gain, cube = 4.0f * (1.0f - even) * gain * gain;
    const auto shaped = oversampler.process (split.process (input), [=] (float x) { return x * (1.0f + x * (square + x * cube)); });
    return delayThrough (harmonicsLine, offsetBlocker.process (shaped));
}

/** Goes from 1 to a quarter as the sibilant band's share of the level goes from 30 to 70 %. */
inline double ExciterHighSection::findSibilanceFactor (ExciterSample dry) noexcept
{
    const double sibilant = sibilanceLevel.process (sibilanceBand.process (dry)), full = fullLevel.process (dry);
    return full > ExciterLevelFollower::floor ? std::clamp (juce::jmap (sibilant / full, 0.3, 0.7, 1.0, 0.25), 0.25, 1.0) : 1.0;
}

ExciterSample ExciterHighSection::process (ExciterSample input, ExciterSample dry) noexcept
{
    const auto highs = band.process (dry), air = airBand.process (dry);
    state.bandGain = (float) findBoost (bandLevel.process (highs), 0.1, 1.0 + fullBoost);   // from -20 dB down, by up to 10 dB
    state.airGain = (float) findBoost (airLevel.process (air), 0.0316227766, 1.7782794100); // from -30 dB down, by up to 5 dB
    state.sibilanceFactor = (float) findSibilanceFactor (dry);
    state.harmonicMix = std::min (2.0f * character.next(), 1.0f);
    state.level = level.next();

    const auto clean = highs * state.bandGain + air * state.airGain;
    const auto harmonic = (highs + cleanUp.process (makeHarmonics (input) - highs)) * fullBoost;
    return (clean + (harmonic - clean) * state.harmonicMix) * (state.level * state.sibilanceFactor);
}

//==============================================================================
void ExciterLowSection::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    tuning.prepare (sampleRate);
    wantedGain.prepare (glideSeconds, sampleRate);
    shape.prepare (glideSeconds, sampleRate, ControlClock::interval);
    bandLevel.prepare (sampleRate);
}

void ExciterLowSection::reset() noexcept
{
    tuning.reset();
    wantedGain.reset();
    shape.reset();
    directShare = turnedShare = {};
    band.reset();
    allpass.reset();
    bandLevel.reset();
}

void ExciterLowSection::aim (const ExciterSettings& settings) noexcept
{
    constexpr float highestGain = 3.0f;
    wantedGain.aim (highestGain * settings.amount * settings.lowAmount);
    state.shape = shape.next (settings.lowShape);
    directShare.aim (std::cos ((float) pi * state.shape));
    turnedShare.aim (-std::sin ((float) pi * state.shape));

    if (! tuning.glideTo (settings.lowTune))
        return;

    state.tune = tuning.get();
    band.setCoefficients (BiquadCoefficients::lowPass (state.tune, butterworthQ, sampleRate));

    // Of the first order: a quarter turn at the tune.
    const double g = std::tan (pi * state.tune / sampleRate), c = (g - 1.0) / (g + 1.0);
    allpass.setCoefficients ({ .b0 = c, .b1 = 1.0, .a1 = c });
}

ExciterSample ExciterLowSection::process (ExciterSample dry) noexcept
{
    constexpr double loudest = 0.70794578;
    const auto lows = band.process (dry);
    state.gain = std::min (wantedGain.next(), (float) (loudest / bandLevel.process (lows)));
    return (lows * directShare.next() + allpass.process (lows) * turnedShare.next()) * state.gain;
}

//==============================================================================
void ExciterClaritySection::prepare (double sampleRate)
{
    const auto taps = designClarityFilter (sampleRate);
    level.prepare (glideSeconds, sampleRate);
    oversampler.prepare (sampleRate);
    sideFilter.setTaps (taps);
    sideLine.setMaximumDelay (oversampler.getLatencySamples());
    sparkleLine.setMaximumDelay ((int) taps.size() / 2);

    for (auto& highPass : highPasses)
        highPass.tune (frequency, sampleRate);
}

void ExciterClaritySection::reset() noexcept
{
    for (auto& highPass : highPasses)
        highPass.reset();

    level.reset();
    oversampler.reset();
    sparkleLine.reset();
    sideLine.reset();
    sideFilter.reset();
}

ExciterSample ExciterClaritySection::process (ExciterSample input) noexcept
{
    constexpr float sparkleShare = 0.25f;
    const auto sideOf = [] (ExciterSample sample) { return (float) (0.5 * (leftOf (sample) - rightOf (sample))); };
    const float amount = level.next();

    const auto highs = highPasses[1].process (highPasses[0].process (input));
    const auto sparkle = highPasses[2].process (oversampler.process (highs, [] (float x) { return x * x * (1.0f + 2.0f * x); }));

    sideLine.write (sideOf (input));
    const float side = sideFilter.process (sideLine.at (sideLine.getMaximumDelay()) + sparkleShare * amount * sideOf (sparkle));
    return (delayThrough (sparkleLine, sparkle) * sparkleShare + makePreciseStereo (side, -side)) * amount;
}

} // namespace halcyne
