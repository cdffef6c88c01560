// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/nimbral/NimbralDelayCore.h"

#include "dsp/pitch/Pitches.h"
#include "engines/shared/CoreTools.h"
#include "plugin/parameters/TempoSync.h"

#include <numeric>

namespace halcyne
{

namespace
{
// Plays three tape heads through pitch shifters and feeds the centre one back into the loop. The
// work goes in runs: startRun aims the glides, moves the heads and returns the shifters' output,
// then record() takes the run's input, mixes in the repeats, writes the tapes and feeds the
// shifters for later runs. Playing must come before recording, since record() needs the shifted
// centre that play() has kept. Head positions are in samples, and the display tells a visualiser
// of sounding heads and the wow.
constexpr double longestSeconds = 12.0;
constexpr double nearestHead = 2.0; // samples

constexpr float leastWow = 0.0001f, slowestWow = 0.3f, wowRateSpan = 20.0f;
constexpr double wowSeconds = 0.003, wowGlideSeconds = 0.05;

constexpr float quietestEvent = 0.0008f, loudestEvent = 0.25f;
} // namespace

void NimbralDelayCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;

    // A head at the full 12 s may still sway 3 ms further back, so the tape holds both.
    for (auto& side : sides)
        side.tape.setMaximumDelay ((int) std::ceil ((longestSeconds + wowSeconds) * sampleRate));

    sides[1].centreShifter.follow (sides[0].centreShifter);

    for (auto& head : heads)
        head.time.prepare (headGlideSeconds, sampleRate);

    prepareGlides (sampleRate, centreLevel, sideLevel, feedback, shiftedShare, highPassShare, lowPassShare);

    // These two move once per run rather than once per sample, so they are told the length of a
    // run as their step.
    wowDepth.prepare (wowGlideSeconds, sampleRate, ControlClock::interval);
    levelShare = shareOfWay (glideSeconds, sampleRate, ControlClock::interval);
    reset();
}

// The display stays as it is, for its events are counted over all time. The heads' first and last
// need no clearing either, as moveHeads() sets them before a run reads them.
void NimbralDelayCore::reset() noexcept
{
    resetAll (runs, centreLevel, sideLevel, feedback, shiftedShare, highPassShare, lowPassShare, wowDepth);

    for (auto& side : sides)
        resetAll (side.tape, side.outerShifter, side.centreShifter);

    for (auto& head : heads)
    {
        head.time.reset();
        head.level = 0.0f;
        head.sincePeriod = 0;
    }

    lows = repeat = 0.0f;
    wowPhase = 0.0f;
    wow = {};
}

void NimbralDelayCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    for (size_t head = 0; head < heads.size(); ++head)
        heads[head].ratio = ratioOfSemitones (settings.semitones[head]);

    highPassTarget = shareAtCutoff (settings.highPass, sampleRate);
    lowPassTarget = shareAtCutoff (settings.lowPass, sampleRate);
    // The rate grows by equal factors: 0.3 Hz just above 0, about 1.3 Hz at 0.5 and 6 Hz at 1.
    wowRate = slowestWow * std::pow (wowRateSpan, settings.wow);

    const auto startRun = [&] {
        aimGains (settings);
        moveHeads (settings);
        return play();
    };

    runs.process (left, right, numSamples, startRun, [this] (const WideRun& input) { record (input); });
}

void NimbralDelayCore::aimGains (const Settings& settings) noexcept
{
    centreLevel.aim (settings.centreLevel);
    sideLevel.aim (settings.sideLevel);
    feedback.aim (settings.feedback);
    // The switch becomes a share that glides, so record() fades between the plain and the shifted
    // repeats instead of jumping.
    shiftedShare.aim (settings.shiftsInLoop ? 1.0f : 0.0f);
    highPassShare.aim (highPassTarget);
    lowPassShare.aim (lowPassTarget);
}

void NimbralDelayCore::moveHeads (const Settings& settings) noexcept
{
    const bool wobbles = settings.wow > leastWow;
    wowPhase = ControlClock::movePhase (wowPhase, wobbles ? wowRate : 0.0f, (float) sampleRate);
    // When the wow is turned off, the phase stops but the depth glides to 0, so the heads ease
    // back to their places.
    const float sway = wowDepth.next (wobbles ? 1.0f : 0.0f) * std::sin (juce::MathConstants<float>::twoPi * wowPhase);
    const float lastOffset = sway * (float) (wowSeconds * sampleRate);
    wow.aim (lastOffset);
    const float firstOffset = wow.next();
    display.sway = sway;

    for (const auto which : { leftHead, centreHead, rightHead })
    {
        auto& head = heads[which];
        // The limit is the one that prepare() sized the tapes for.
        head.time.aim (halvedToFit (settings.seconds[which], longestSeconds) * sampleRate);
        head.first = head.time.next() + firstOffset;
        head.last = head.time.get() + lastOffset;
        tellOf (which);
    }
}

void NimbralDelayCore::tellOf (Head which) noexcept
{
    auto& head = heads[which];
    // At least 1, as it divides below.
    const int period = std::max ((int) head.time.get(), 1);
    head.sincePeriod += ControlClock::interval;

    if (head.sincePeriod < period)
        return;

    // Keeps the rest, so that the events don't drift: 1010 samples into a period of 1000, the next
    // one starts at 10.
    head.sincePeriod %= period;

    if (head.level > quietestEvent)
    {
        // A level of 0.05 is a fifth of loudestEvent and becomes 51; anything from loudestEvent up
        // is 255.
        const auto level = (std::uint8_t) juce::roundToInt (255.0f * std::min (head.level / loudestEvent, 1.0f));
        // The event goes into the ring before the count rises, so a reader never sees a count that
        // includes an unwritten event.
        display.events[display.numEvents % display.events.size()] = Event { (std::uint8_t) which, level };
        ++display.numEvents;
    }
}

void NimbralDelayCore::followLevel (Head which, const MonoRun& run) noexcept
{
    const auto addMagnitude = [] (float sum, float sample) { return sum + std::abs (sample); };
    const float mean = std::accumulate (run.begin(), run.end(), 0.0f, addMagnitude) / (float) run.size();
    heads[which].level += (mean - heads[which].level) * levelShare;
}

forcedinline WideRun NimbralDelayCore::play() noexcept
{
    const auto outer = interleaved (sides[0].outerShifter.read(), sides[1].outerShifter.read());
    shiftedCentre = interleaved (sides[0].centreShifter.read(), sides[1].centreShifter.read());
    return outer * sideLevel.get() + shiftedCentre * centreLevel.get();
}

forcedinline void NimbralDelayCore::record (const WideRun& input) noexcept
{
    const auto& centre = heads[centreHead];
    // Reads at the full delay, before this run's input is on the tape. The shifted centre was read
    // earlier by the shifter's latency and comes out later by as much, so the two line up and can
    // be mixed.
    const auto readCentre = [&] (size_t side) { return readComingRun (sides[side].tape, centre.first, centre.last); };
    const auto plainLeft = readCentre (0);
    const auto plainCentre = interleaved (plainLeft, readCentre (1));
    // The left side alone stands for the centre head's level.
    followLevel (centreHead, plainLeft);

    const auto fed = makeRun ([&] (size_t i) {
        const auto plain = plainCentre.at (i), shifted = shiftedCentre.at (i) * (1.0f / VocoderSpectrum::gain);
        const auto source = plain + (shifted - plain) * shiftedShare.next();
        // lows follows what lies below the high-pass cutoff; taking it away and smoothing the rest
        // gives the band between the two cutoffs. Both carry over from sample to sample and from
        // run to run.
        lows += (source - lows) * highPassShare.next();
        repeat += (source - lows - repeat) * lowPassShare.next();
        return input.at (i) + repeat * feedback.next();
    });

    sides[0].tape.write (sideOf (fed, 0));
    sides[1].tape.write (sideOf (fed, 1));
    feedShifters();
}

/** With the run on the tape already, for a head may stand inside it. */
void NimbralDelayCore::feedShifters() noexcept
{
    // The heads stand earlier by what the shifters take, so that the echoes are on the beat.
    const auto early = [] (double delay) { return std::max (delay - HeadShifter::latency, nearestHead); };
    const auto readUnder = [&] (const HeadState& head, const LongDelayLine& tape) {
        // The run is on the tape by now, so its first sample lies interval - 1 samples deeper than
        // its last.
        return readRun (tape, early (head.first) + (ControlClock::interval - 1), early (head.last));
    };

    for (size_t s = 0; s < sides.size(); ++s)
    {
        auto& [tape, outerShifter, centreShifter] = sides[s];
        const auto outer = s == 0 ? leftHead : rightHead;
        const auto underOuter = readUnder (heads[outer], tape);
        followLevel (outer, underOuter);
        outerShifter.write (underOuter, heads[outer].ratio);
        centreShifter.write (readUnder (heads[centreHead], tape), heads[centreHead].ratio);
    }
}

} // namespace halcyne
