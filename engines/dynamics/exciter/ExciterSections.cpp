// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterSections.h"

namespace halcyne
{

namespace
{
// Works out what three sections add to the dry signal, a run at a time. For each run, aim moves
// the glides and recomputes filters whose tune has changed, and process then adds the result to
// the sum. The high section takes its clean boost from the late dry signal but its harmonics from
// the early input, which has time to pass the oversampler. The low section uses the dry signal
// alone, and clarity the input alone. Delay lines bring the early paths into step with the dry
// signal.
constexpr double pi = juce::MathConstants<double>::pi;
constexpr double glideSeconds = ExciterSettings::glideSeconds;
constexpr double butterworthQ = BiquadCoefficients::butterworthQ;

/** What to add of a band so that it rises by half of the decibels that it lies below a level, but by no more than a gain. */
RunValues findBoosts (RunValues levels, float unboostedFrom, float highestGain) noexcept
{
    // With unboostedFrom at 0.1, a level of 0.0316 lies 10 dB below it and gets a factor of 1.778,
    // or 5 dB. The result is 0.778, because the dry signal already holds the band once. The
    // followers' floor keeps the division finite.
    for (auto& level : levels)
        level = std::min (std::max (std::sqrt (unboostedFrom / level), 1.0f), highestGain) - 1.0f;

    return levels;
}
} // namespace

void ExciterHighSection::prepare (double newSampleRate, int latency)
{
    constexpr double sibilanceFrom = 5000.0, sibilanceTo = 9000.0, offsetCutoff = 20.0;
    sampleRate = newSampleRate;
    tuning.prepare (sampleRate);
    // The drive advances once a run in aim, so it is prepared with the interval. The glides below
    // advance with each sample.
    driveDecibels.prepare (glideSeconds, sampleRate, ControlClock::interval);

    for (auto* glide : { &level, &character, &evenWeight })
        glide->prepare (glideSeconds, sampleRate);

    for (auto* follower : { &bandLevel, &airLevel, &sibilanceLevel, &fullLevel })
        follower->prepare (sampleRate);

    // The geometric mean is 6708 Hz, and divided by the width of 4000 Hz it gives a Q of about
    // 1.68.
    const double centre = std::sqrt (sibilanceFrom * sibilanceTo);
    sibilanceBand.setCoefficients (BiquadCoefficients::bandPass (centre, centre / (sibilanceTo - sibilanceFrom), sampleRate));
    // Squaring a wave leaves a constant offset, which this filter takes out again.
    offsetBlocker.setCoefficients ({ .b1 = -1.0, .a1 = -std::exp (-2.0 * pi * offsetCutoff / sampleRate) });
    oversampler.prepare (sampleRate);
    // The oversampler has used up part of the latency, and the line adds the rest. The latency
    // passed in must therefore be at least the oversampler's.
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

    // This sets the tuning's frequency to 0, so the next aim sees a move and sets the filters that
    // follow it.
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
    // Up to the middle the harmonics are purely even, while process fades them in over the clean
    // boost. Beyond it they turn odd: a character of 0.75 gives an even weight of 0.5, and 1 gives
    // 0.
    evenWeight.aim (std::min (1.0f, 2.0f - 2.0f * settings.character));
    drive.aim (juce::Decibels::decibelsToGain (driveDecibels.next (settings.drive)));

    if (! tuning.glideTo (settings.highTune))
        return;

    state.tune = tuning.get();
    // Three times a tune of 8000 Hz would be 24000 Hz. At 44.1 kHz the cap holds it at 19845 Hz,
    // below half the sample rate.
    state.airFrequency = std::min (3.0f * state.tune, 0.45f * (float) sampleRate);

    const auto highPass = BiquadCoefficients::highPass (state.tune, butterworthQ, sampleRate);
    // The same coefficients serve two filters, as split hears the early input and band the late
    // dry signal, and each needs a past of its own.
    split.setCoefficients (highPass);
    band.setCoefficients (highPass);
    airBand.setCoefficients (BiquadCoefficients::highPass (state.airFrequency, butterworthQ, sampleRate));
    cleanUp.tune (state.tune, sampleRate);
}

/** The band itself, with its second and third harmonics. They stop growing where the driven band reaches full scale, or a
    loud drum would come out twenty decibels above it. */
inline ExciterRun ExciterHighSection::makeHarmonics (const ExciterRun& input, size_t length) noexcept
{
    const auto gains = nextValues (drive, length), evens = nextValues (evenWeight, length);
    InterleavedRun squares, cubes, limits;

    for (size_t i = 0; i < gains.size(); ++i)
    {
        // A drive gain of 2 sets the limit at 0.5. Past the length the gains are 0, the division
        // gives infinity, and the limit is 1.
        limits[2 * i] = limits[2 * i + 1] = std::min (1.0f, 1.0f / gains[i]);
        squares[2 * i] = squares[2 * i + 1] = 2.0f * evens[i] * gains[i];
        cubes[2 * i] = cubes[2 * i + 1] = 4.0f * (1.0f - evens[i]) * gains[i] * gains[i];
    }

    // Each phase holds one raised sample per sample of the run, so the same factors fit all
    // phases.
    const auto shape = [&] (InterleavedRun& x) {
        for (size_t i = 0; i < x.size(); ++i)
        {
            const float limited = std::min (std::max (x[i], -limits[i]), limits[i]);
            // The excess over the limit passes straight through. With a gain of 2 and even
            // harmonics alone, 0.8 becomes 0.5 * (1 + 0.5 * 4) + 0.3 = 1.8.
            x[i] = limited * (1.0f + limited * (squares[i] + limited * cubes[i])) + (x[i] - limited);
        }
    };

    auto run = input;
    split.process (run, run, length);
    oversampler.process (run, length, shape);
    offsetBlocker.process (run, run, length);
    return harmonicsLine.delay (run, length);
}

/** They go from 1 to a quarter as the sibilant band's share of the level goes from 30 to 70 %. */
inline RunValues ExciterHighSection::findSibilanceFactors (const ExciterRun& dry, size_t length) noexcept
{
    ExciterRun sibilants;
    sibilanceBand.process (dry, sibilants, length);

    const auto sibilant = sibilanceLevel.process (sibilants, length), full = fullLevel.process (dry, length);
    RunValues factors;

    for (size_t i = 0; i < factors.size(); ++i)
    {
        // A share of 0.5 lies halfway and gives a factor of 0.625.
        const float factor = std::min (std::max (juce::jmap (sibilant[i] / full[i], 0.3f, 0.7f, 1.0f, 0.25f), 0.25f), 1.0f);
        // In silence both levels rest on the floor and their ratio is 1, which would look like
        // pure sibilance and duck fully.
        factors[i] = full[i] > ExciterLevelFollower::floor ? factor : 1.0f;
    }

    return factors;
}

void ExciterHighSection::process (const ExciterRun& input, const ExciterRun& dry, ExciterRun& sum, size_t length) noexcept
{
    ExciterRun highs, air;
    band.process (dry, highs, length);
    airBand.process (dry, air, length);

    const auto bandGains =
        findBoosts (bandLevel.process (highs, length), 0.1f, 1.0f + (float) fullBoost); // from -20 dB down, by up to 10 dB
    const auto airGains =
        findBoosts (airLevel.process (air, length), 0.0316227766f, 1.7782794100f); // from -30 dB down, by up to 5 dB
    const auto sibilanceFactors = findSibilanceFactors (dry, length);
    const auto characters = nextValues (character, length), levels = nextValues (level, length);
    const auto harmonicMixAt = [&] (size_t i) { return std::min (2.0f * characters[i], 1.0f); };

    auto overtones = makeHarmonics (input, length);

    // The shaper's output still contains the band. Taking it away leaves the harmonics, so the
    // clean-up filter can remove what falls below the tune without turning the phase of the band,
    // which is added back afterwards.
    for (size_t i = 0; i < length; ++i)
        overtones[i] -= highs[i];

    cleanUp.process (overtones, length);

    for (size_t i = 0; i < length; ++i)
    {
        const auto clean = highs[i] * bandGains[i] + air[i] * airGains[i];
        const auto harmonic = (highs[i] + overtones[i]) * fullBoost;
        sum[i] += (clean + (harmonic - clean) * harmonicMixAt (i)) * (levels[i] * sibilanceFactors[i]);
    }

    // The state shows the run's last sample, so a run must hold at least one.
    const size_t last = length - 1;
    state.bandGain = bandGains[last];
    state.airGain = airGains[last];
    state.sibilanceFactor = sibilanceFactors[last];
    state.harmonicMix = harmonicMixAt (last);
    state.level = levels[last];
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
    // Shape 0 adds the band as it is, 0.5 adds it a quarter turn away at the tune, and 1 adds it
    // inverted. The squares of the two shares sum to 1, which keeps the level at the tune the same
    // for these shapes.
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

void ExciterLowSection::process (const ExciterRun& dry, ExciterRun& sum, size_t length) noexcept
{
    constexpr float loudest = 0.70794578f;

    ExciterRun lows, turned;
    band.process (dry, lows, length);
    allpass.process (lows, turned, length);

    const auto levels = bandLevel.process (lows, length);
    const auto directShares = nextValues (directShare, length), turnedShares = nextValues (turnedShare, length);
    auto gains = nextValues (wantedGain, length);

    // At a level of 0.5 the gain stops at 1.416, even if 3 is wanted. One level serves both
    // channels, so the stereo balance holds.
    for (size_t i = 0; i < gains.size(); ++i)
        gains[i] = std::min (gains[i], loudest / levels[i]);

    for (size_t i = 0; i < length; ++i)
        sum[i] += (lows[i] * directShares[i] + turned[i] * turnedShares[i]) * gains[i];

    state.gain = gains[length - 1];
}

//==============================================================================
void ExciterClaritySection::prepare (double sampleRate)
{
    const auto taps = designClarityFilter (sampleRate);
    level.prepare (glideSeconds, sampleRate);
    oversampler.prepare (sampleRate);
    sideTaps.assign (taps.begin(), taps.end());
    // The filter reaches back one sample less than it has taps, and addFiltered asserts that the
    // history is long enough.
    sideHistory.setMaximumDelay ((int) taps.size() - 1);
    // The sides wait here for the sparkle to come through the oversampler. Later the sparkle waits
    // for the side filter, whose delay is half its order. At 48 kHz that is 39 and then 97
    // samples, 136 in all.
    sideLine.setMaximumDelay (oversampler.getLatencySamples());
    sparkleLine.setMaximumDelay ((int) taps.size() / 2);

    for (auto& highPass : highPasses)
        highPass.tune (frequency, sampleRate);
}

void ExciterClaritySection::reset() noexcept
{
    level.reset();
    isAsleep = hasPlayed = false;
    runsToSettle = 0;
    clearFilters();
}

void ExciterClaritySection::clearFilters() noexcept
{
    for (auto& highPass : highPasses)
        highPass.reset();

    for (auto* history : { &sparkleLine, &sideLine, &sideHistory })
        history->reset();

    oversampler.reset();
}

void ExciterClaritySection::aim (const ExciterSettings& settings) noexcept
{
    const float wanted = settings.amount * settings.clarity;
    // Sleep waits until the level has glided down to 0, so that switching off fades out. On the
    // first aim after a reset there is nothing to fade, and the level is not consulted.
    const bool wasAsleep = std::exchange (isAsleep, wanted <= 0.0f && (! hasPlayed || level.get() <= 0.0f));

    if (wasAsleep && ! isAsleep)
    {
        // Nothing was written during sleep, so the histories still hold sound from before it.
        clearFilters();
        // At 48 kHz this is 272 samples' worth of runs, rounded down. The side path remembers 39 +
        // 194 = 233 samples, so it has filled by then.
        runsToSettle = 2 * getLatencySamples() / ControlClock::interval;
    }

    level.aim (runsToSettle > 0 ? 0.0f : wanted);
    runsToSettle = std::max (runsToSettle - 1, 0);
    hasPlayed = true;
}

void ExciterClaritySection::process (const ExciterRun& input, ExciterRun& sum, size_t length) noexcept
{
    constexpr double sparkleShare = 0.25;

    if (isAsleep)
        return;

    const auto shape = [] (InterleavedRun& run) {
        // There is no plain x here, so harmonics come out without the band itself: 0.5 gives 0.5,
        // and -0.5 gives 0.
        for (auto& x : run)
            x = x * x * (1.0f + 2.0f * x);
    };

    auto sparkle = input;
    highPasses[0].process (sparkle, length);
    highPasses[1].process (sparkle, length);
    oversampler.process (sparkle, length, shape);
    // Squaring also makes an offset and low difference tones, which this last high-pass removes.
    highPasses[2].process (sparkle, length);

    const auto amounts = nextValues (level, length);
    auto sides = sideLine.delay (input, length);

    for (size_t i = 0; i < length; ++i)
    {
        const auto both = sides[i] + sparkle[i] * (sparkleShare * amounts[i]);
        // Half the difference from the swapped channels is the side signal: 0.6 and 0.2 become 0.2
        // and -0.2. Equal channels give 0, so a mono input gains no width.
        sides[i] = (both - makePreciseStereo (rightOf (both), leftOf (both))) * 0.5;
    }

    InterleavedRun highSides {};
    sideHistory.write (toInterleaved (sides), length);
    sideHistory.addFiltered (sideTaps, highSides);
    sides = toPrecise (highSides);
    sparkle = sparkleLine.delay (sparkle, length);

    // The amount scales the sides here once more, so the sparkle within them follows its square,
    // while the original side signal and the direct sparkle follow it once.
    for (size_t i = 0; i < length; ++i)
        sum[i] += (sparkle[i] * sparkleShare + sides[i]) * amounts[i];
}

} // namespace halcyne
