// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/nimbral/NimbralDelayCore.h"

#include "dsp/pitch/Pitches.h"
#include "engines/shared/CoreTools.h"

namespace halcyne
{

namespace
{
constexpr double longestSeconds = 12.0;

constexpr float leastWow = 0.0001f, slowestWow = 0.3f, wowRateSpan = 20.0f;
constexpr double wowSeconds = 0.003, wowGlideSeconds = 0.05;

constexpr float quietestEvent = 0.0008f, loudestEvent = 0.25f;
} // namespace

void NimbralDelayCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;

    for (auto& side : sides)
        side.tape.setMaximumDelay ((int) std::ceil ((longestSeconds + wowSeconds) * sampleRate));

    for (auto& head : heads)
        head.time.prepare (headGlideSeconds, sampleRate);

    prepareGlides (sampleRate, centreLevel, sideLevel, feedback, shiftedShare, highPassShare, lowPassShare);

    wowDepth.prepare (wowGlideSeconds, sampleRate, ControlClock::interval);
    levelShare = shareOfWay (glideSeconds, sampleRate);
    reset();
}

void NimbralDelayCore::reset() noexcept
{
    resetAll (clock, centreLevel, sideLevel, feedback, shiftedShare, highPassShare, lowPassShare, wowDepth);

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
        heads[head].shift.ratio = ratioOfSemitones (settings.semitones[head]);

    highPassTarget = shareAtCutoff (settings.highPass, sampleRate);
    lowPassTarget = shareAtCutoff (settings.lowPass, sampleRate);
    wowRate = slowestWow * std::pow (wowRateSpan, settings.wow);

    processInRuns (
        clock, left, right, numSamples, [&] { startRun (settings); }, [&] (StereoSample input) { return processSample (input); });
}

void NimbralDelayCore::startRun (const Settings& settings) noexcept
{
    for (const auto head : { leftHead, centreHead, rightHead })
    {
        heads[head].time.aim (std::min (settings.seconds[head], longestSeconds) * sampleRate);
        tellOf (head);
    }

    centreLevel.aim (settings.centreLevel);
    sideLevel.aim (settings.sideLevel);
    feedback.aim (settings.feedback);
    shiftedShare.aim (settings.shiftsInLoop ? 1.0f : 0.0f);
    highPassShare.aim (highPassTarget);
    lowPassShare.aim (lowPassTarget);

    const bool wobbles = settings.wow > leastWow;
    wowPhase = ControlClock::movePhase (wowPhase, wobbles ? wowRate : 0.0f, (float) sampleRate);
    const float sway = wowDepth.next (wobbles ? 1.0f : 0.0f) * std::sin (juce::MathConstants<float>::twoPi * wowPhase);
    wow.aim (sway * (float) (wowSeconds * sampleRate));
    display.sway = sway;
}

void NimbralDelayCore::tellOf (Head which) noexcept
{
    auto& head = heads[which];
    const int period = std::max ((int) head.time.get(), 1);
    head.sincePeriod += ControlClock::interval;

    if (head.sincePeriod < period)
        return;

    head.sincePeriod %= period;

    if (head.level > quietestEvent)
    {
        const auto level = (std::uint8_t) juce::roundToInt (255.0f * std::min (head.level / loudestEvent, 1.0f));
        display.events[display.numEvents % display.events.size()] = Event { (std::uint8_t) which, level };
        ++display.numEvents;
    }
}

inline StereoSample NimbralDelayCore::processSample (StereoSample input) noexcept
{
    // The heads stand earlier by what the shifters take, so that the echoes are on the beat.
    constexpr double shifterDelay = PitchVocoder::sizeAt (quality);
    const double offset = wow.next() - 1.0; // what was written last is one sample old by now
    const double centreTime = heads[centreHead].time.next() + offset;
    std::array<float, 2> outer, centre, unshifted;

    const auto follow = [this] (HeadState& head, float sample) { head.level += (std::abs (sample) - head.level) * levelShare; };

    for (size_t s = 0; s < sides.size(); ++s)
    {
        auto& [tape, outerShifter, centreShifter] = sides[s];
        auto& head = heads[s == 0 ? leftHead : rightHead];
        const float underHead = tape.read (head.time.next() + offset - shifterDelay);
        follow (head, underHead);
        outer[s] = outerShifter.process (underHead, head.shift);
        centre[s] = centreShifter.process (tape.read (centreTime - shifterDelay), heads[centreHead].shift);
        unshifted[s] = tape.read (centreTime);
    }

    follow (heads[centreHead], unshifted[0]);

    const auto plain = makeStereo (unshifted[0], unshifted[1]), shifted = makeStereo (centre[0], centre[1]);
    const auto source = plain + (shifted * (1.0f / VocoderSpectrum::gain) - plain) * shiftedShare.next();
    lows += (source - lows) * highPassShare.next();
    repeat += (source - lows - repeat) * lowPassShare.next();

    const auto fed = input + repeat * feedback.next();
    sides[0].tape.write (leftOf (fed));
    sides[1].tape.write (rightOf (fed));

    return makeStereo (outer[0], outer[1]) * sideLevel.next() + shifted * centreLevel.next();
}

} // namespace halcyne
