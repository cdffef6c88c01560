// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/delay/DelayCore.h"

#include "dsp/Primes.h"
#include "engines/shared/CoreTools.h"
#include "plugin/parameters/TempoSync.h"

namespace halcyne
{

namespace
{
// Plays the input back from up to four delay lines that feed themselves and each other. process()
// sets the lengths of the lines in use, then hands over two callbacks for whole runs: play() aims
// the glides, reads the lines into echoes and makes the stereo output; record() limits, ducks and
// filters those echoes, adds the input and writes the sum back. record() relies on the echoes,
// numRunning and glide targets that play() left, so a run has to be played before it is recorded.
constexpr double twoPi = juce::MathConstants<double>::twoPi;

constexpr int longestDelay = 1199997; // samples
constexpr double shortestSeconds = 0.01, longestSeconds = 25.0;

/** Of each tap to the delay time, for one to four taps that run free. */
constexpr double freeRatios[DelayCore::maxTaps][DelayCore::maxTaps] {
    { 1.0 },
    { 0.618, 1.0 },
    { 0.429, 0.714, 1.0 },
    { 0.304, 0.522, 0.739, 1.0 },
};

constexpr float strongestNarrowing = 0.85f, strongestCrossFeed = 0.85f;
constexpr float deepestDuck = 0.95f, fullDuckLevel = 0.125f;
constexpr float limiterThreshold = 0.45f, lowestLimiterGain = 0.05f, limiterBiasPerTap = 0.3f;
constexpr double toneFrequency = 4000.0, offsetFrequency = 5.0;
constexpr float toneBoost = 0.0407f;
constexpr float outputGain = 1.4142f; // makes up for the pan law
constexpr float quietestHit = 0.005f, faded = 1.0e-5f;

forcedinline auto makeTaps (float first, float second, float third, float fourth) noexcept
{
    using Taps = juce::dsp::SIMDRegister<float>;
    return Taps (Taps::vSIMDType { first, second, third, fourth });
}
} // namespace

void DelayCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;

    for (auto& line : lines)
        line.samples.prepare (longestDelay, glideSeconds, sampleRate);

    prepareGlides (sampleRate, presence, leftGains, rightGains, feedback, crossFeed, suppressionDepth);

    inputLevel.setTimes (SupComCompressor::attackSeconds, SupComCompressor::releaseSeconds, sampleRate);
    loopLevel.setTimes (0.000128, 0.069, sampleRate);
    limiterGain.setTimes (0.002073, 0.000406, sampleRate);

    // tan() has its pole at a quarter of the sample rate, which the limit of 0.24 stays below. At
    // 48 kHz the tuning is tan (0.524) = 0.577 and the share 0.37.
    const double tuning = std::tan (twoPi * std::min (toneFrequency / sampleRate, 0.24));
    toneShare = (float) (tuning / (1.0 + tuning));
    offsetDecay = (float) std::clamp (1.0 - twoPi * offsetFrequency / sampleRate, 0.9, 0.9999);

    compressor.prepare (sampleRate);
    sparkle.prepare (sampleRate);
    reset();
}

void DelayCore::reset() noexcept
{
    for (size_t tap = 0; tap < lines.size(); ++tap)
    {
        lines[tap].samples.reset();
        lines[tap].sincePeriod = 0;
        display[tap].hitLevel = 0.0f;
    }

    resetAll (runs, presence, leftGains, rightGains, feedback, crossFeed, suppressionDepth);
    resetAll (inputLevel, loopLevel, compressor, sparkle);
    // This one follows a gain, which rests at 1; from 0 the repeats would start out muted.
    limiterGain.reset (1.0f);
    echoes = {};
    lows = lastToned = withoutOffset = 0.0f;
}

void DelayCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    findTargets (settings);
    runs.process (
        left, right, numSamples, [&] { return play (settings); }, [this] (const WideRun& input) { record (input); });
}

// numTaps must be from 1 to maxTaps, and tap below it. At 1 second and 48 kHz, three free taps
// take 0.429, 0.714 and 1 second, and three synced ones a third, two thirds and the whole.
double DelayCore::getTapSeconds (const Settings& settings, int tap) const noexcept
{
    const double ratio = settings.isSynced ? (tap + 1.0) / settings.numTaps : freeRatios[settings.numTaps - 1][tap];
    const double lineSeconds = longestDelay / sampleRate;
    const double seconds = settings.isSynced ? halvedToFit (settings.seconds, std::min (longestSeconds, lineSeconds)) : settings.seconds;
    return std::min (std::clamp (seconds, shortestSeconds, longestSeconds) * ratio, lineSeconds);
}

void DelayCore::findTargets (const Settings& settings) noexcept
{
    for (int tap = 0; tap < settings.numTaps; ++tap)
    {
        auto& line = lines[(size_t) tap];
        const double length = getTapSeconds (settings, tap) * sampleRate;

        // The search runs when the whole number of samples has changed. Synced, askedFor is left
        // alone, so that it still belongs to prime when the taps run free again.
        if (! settings.isSynced && std::exchange (line.askedFor, (int) length) != (int) length)
            line.prime = nearestPrime (line.askedFor);

        line.target = settings.isSynced ? length : line.prime;
    }
}

void DelayCore::aimGains (const Settings& settings) noexcept
{
    const auto numTaps = (float) settings.numTaps;
    const auto isUsed = Taps::lessThan (makeTaps (0.0f, 1.0f, 2.0f, 3.0f), Taps (numTaps));

    if (const std::pair now { settings.numTaps, settings.panorama }; std::exchange (panned, now) != now)
    {
        // Equal power, and the same power from any number of taps.
        const float angle = strongestNarrowing * settings.panorama * juce::MathConstants<float>::pi / 4.0f;
        // With panorama at 0 each tap is on one side alone; at 1 the angle is 38 degrees, so own
        // is 0.79 and other 0.62 of the level. Four taps have a level of 0.5, whose squares add up
        // to 1.
        const float level = 1.0f / std::sqrt (numTaps), own = level * std::cos (angle), other = level * std::sin (angle);
        leftPan = makeTaps (own, other, own, other) & isUsed;
        rightPan = makeTaps (other, own, other, own) & isUsed;
    }

    presence.aim (Taps (1.0f) & isUsed);
    leftGains.aim (leftPan);
    rightGains.aim (rightPan);
    feedback.aim (settings.feedback);
    // Shared out among the other taps, so that more taps do not feed in more altogether. One tap
    // alone would mean a division by zero.
    crossFeed.aim (settings.numTaps > 1 ? strongestCrossFeed * settings.smear / (numTaps - 1.0f) : 0.0f);
    suppressionDepth.aim (deepestDuck * settings.supCom.suppression);
    // With smear at 1 and four taps this is 1.9, so the limiter starts at 0.45 / 1.9 = 0.24.
    limiterBias = 1.0f + limiterBiasPerTap * settings.smear * (numTaps - 1.0f);
}

void DelayCore::updateDisplay (size_t tap) noexcept
{
    auto& line = lines[tap];
    auto& shown = display[tap];
    const double delay = line.samples.getDelay();
    line.sincePeriod += ControlClock::interval;

    if (line.sincePeriod < (int) delay)
        return;

    // The remainder is kept so that the periods do not drift: with a delay of 100, a count of 112
    // goes on from 12.
    line.sincePeriod %= std::max ((int) delay, 1);
    // readLines() has not refilled echoes yet, so this is the last sample of the run before.
    const float level = std::abs (echoes.back().get (tap));
    shown.hitLevel = level > quietestHit ? level : 0.0f;
    shown.numHits = shown.numHits + (level > quietestHit ? 1u : 0u);
}

forcedinline WideRun DelayCore::play (const Settings& settings) noexcept
{
    aimGains (settings);
    readLines (settings.numTaps);

    const auto wet = makeRun ([this] (size_t i) {
        return makeStereo ((echoes[i] * leftGains.next()).sum(), (echoes[i] * rightGains.next()).sum());
    });

    return polish (wet, settings);
}

forcedinline void DelayCore::readLines (int numTaps) noexcept
{
    numRunning = (size_t) numTaps;

    // After a change from four taps to two, the last two go on being read and written until their
    // presence has faded.
    while (numRunning < lines.size() && presence.get().get (numRunning) > faded)
        ++numRunning;

    std::array<MonoRun, maxTaps> read {};

    for (size_t tap = 0; tap < numRunning; ++tap)
    {
        read[tap] = lines[tap].samples.read (lines[tap].target);
        updateDisplay (tap);
    }

    for (size_t i = 0; i < echoes.size(); ++i)
        echoes[i] = makeTaps (read[0][i], read[1][i], read[2][i], read[3][i]);
}

forcedinline WideRun DelayCore::polish (WideRun wet, const Settings& settings) noexcept
{
    if (const float amount = settings.supCom.compression; ! compressor.restsAt (amount))
        wet = transformed (wet, [&] (StereoSample sample) { return compressor.process (sample, amount); });

    wet = softClipSides (wet * outputGain);
    sparkle.setAmount (settings.sparkle);

    return sparkle.isFlat() ? wet : transformed (wet, [this] (StereoSample sample) { return sparkle.process (sample); });
}

forcedinline void DelayCore::record (const WideRun& input) noexcept
{
    const auto mono = sideOf ((input + input.withSidesSwapped()) * 0.5f, 0);

    // A tap that comes or goes is faded on its way into the line too, or the seam would click one delay later.
    auto presenceOfInput = presence;

    // Moves presence itself on through the run; the copy above starts at the same place, so the
    // input gets the same ramp below.
    for (auto& taps : echoes)
        taps *= presence.next();

    const auto mixed = mixRepeats (followLevels (mono));
    std::array<WideRun, maxTaps / 2> fed; // two taps in each

    for (size_t i = 0; i < mixed.size(); ++i)
    {
        const auto taps = (tone (mixed[i]) + mono[i]) * presenceOfInput.next();
        fed[0].set (i, taps);
        // set() takes the first two lanes, so the last two are moved there for the second pair.
        fed[1].set (i, makeStereo (taps.get (2), taps.get (3)));
    }

    // The taps are clipped two at a time, but numRunning may be odd: with three, the last pass
    // writes one line.
    for (size_t tap = 0; tap < numRunning; tap += 2)
    {
        const auto clipped = softClipSides (fed[tap / 2]);
        lines[tap].samples.write (sideOf (clipped, 0));

        if (tap + 1 < numRunning)
            lines[tap + 1].samples.write (sideOf (clipped, 1));
    }
}

forcedinline DelayCore::Levels DelayCore::followLevels (const MonoRun& input) noexcept
{
    Levels levels;

    for (size_t i = 0; i < input.size(); ++i)
    {
        const auto level = [&] (size_t tap) { return std::abs (echoes[i].get (tap)); };
        levels.loop[i] = std::max (std::max (level (0), level (1)), std::max (level (2), level (3))) * limiterBias;
    }

    for (size_t i = 0; i < input.size(); ++i)
    {
        levels.loop[i] = loopLevel.process (levels.loop[i]);
        levels.input[i] = inputLevel.process (std::abs (input[i]));
    }

    return levels;
}

/** The gains that keep the loudest tap from running away. */
forcedinline MonoRun DelayCore::limitLoop (MonoRun loopLevels) noexcept
{
    const auto isLoud = [] (float level) { return level > limiterThreshold; };
    MonoRun gains;
    gains.fill (1.0f);

    // Goes on while the gain is still below 1, so that it recovers gradually after the last loud
    // sample. A level of 0.9 asks for a gain of 0.5, and from 9 upwards the lowest gain holds.
    if (limiterGain.getLevel() < 1.0f || std::ranges::count_if (loopLevels, isLoud) > 0)
        std::ranges::transform (loopLevels, gains.begin(), [&] (float level) {
            return limiterGain.process (isLoud (level) ? std::max (limiterThreshold / level, lowestLimiterGain) : 1.0f);
        });

    return gains;
}

/** Each tap hears itself, which makes way for the input, and the others. */
forcedinline DelayCore::TapsRun DelayCore::mixRepeats (const Levels& levels) noexcept
{
    const auto limits = limitLoop (levels.loop);
    MonoRun ducks;
    TapsRun mixed;

    // An input level of 0.125 or more ducks fully: with suppression at 1 the gain is then 0.05,
    // and at a level of 0.0625 it is 0.525.
    for (size_t i = 0; i < ducks.size(); ++i)
        ducks[i] = 1.0f - suppressionDepth.next() * std::min (levels.input[i] * (1.0f / fullDuckLevel), 1.0f);

    for (size_t i = 0; i < mixed.size(); ++i)
    {
        // In each lane, the sum less its own echo. The duck applies to the own echo alone, while
        // feedback and limit scale both.
        const auto others = Taps (echoes[i].sum()) - echoes[i];
        mixed[i] = (echoes[i] * ducks[i] + others * crossFeed.next()) * (feedback.next() * limits[i]);
    }

    return mixed;
}

/** Lifts the highs a little, and takes away any offset. */
forcedinline DelayCore::Taps DelayCore::tone (Taps mixed) noexcept
{
    // lows is a one-pole low-pass of the mix, so what it lacks is the highs, which are raised by
    // about 4 percent.
    lows += (mixed - lows) * toneShare;
    const auto toned = mixed + (mixed - lows) * toneBoost;
    // Lets changes through while a constant decays to nothing; otherwise an offset would go round
    // with the repeats and could build up. It needs the samples in order, each once.
    withoutOffset = toned - std::exchange (lastToned, toned) + withoutOffset * offsetDecay;
    return withoutOffset;
}

} // namespace halcyne
