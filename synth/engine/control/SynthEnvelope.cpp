// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/control/SynthEnvelope.h"

namespace halcyne
{

using namespace synthMath;

namespace
{
// Runs a plain ramp through the stages of an envelope, sample by sample, and bends it into a level
// as a separate step. The settings are worked out from the parameters beforehand; start, release
// and retrigger change the stage and note where the envelope stood, and advance does the moving.
// The level stored at the end of advance is what a release, a retrigger or a continued attack sets
// out from. Bends smaller than this count as straight, since their formula nears 0 / 0.
constexpr float straightBelow = 0.001f; // of a bend

/** The factor per sample that falls by 60 dB in this time. */
double fallCoefficient (double milliseconds, double sampleRate) noexcept
{
    // After n samples the product is 0.001: 100 ms at 48 kHz are 4800 samples, which gives about
    // 0.99856 per sample. The floor of one sample keeps a time of zero from dividing by zero.
    return std::pow (0.001, 1.0 / std::max (milliseconds * 0.001 * sampleRate, 1.0));
}
} // namespace

float envelopeBendCurve (float x, float k) noexcept
{
    // A k of 5 lifts the middle of the way, 0.5, to about 0.92.
    return std::abs (k) < straightBelow ? x : (1.0f - std::exp (-k * x)) / (1.0f - std::exp (-k));
}

float envelopeDelaySamples (int choice, double beatsPerMinute, double sampleRate) noexcept
{
    static constexpr std::array envelopeDelayTable { 0.0, 0.08333, 0.125, 0.1875, 0.16667, 0.25, 0.375,
                                                     0.33333, 0.5, 0.75, 0.66667, 1.0, 1.5, 1.33333,
                                                     2.0, 3.0, 4.0, 6.0, 8.0, 12.0, 16.0 }; // in beats

    if (! juce::isPositiveAndBelow (choice, (int) envelopeDelayTable.size()))
        return 0.0f;

    // At 120 beats per minute and 48 kHz, choice 8 is half a beat: 0.25 s, or 12000 samples.
    return (float) (60.0 / beatsPerMinute * envelopeDelayTable[(size_t) choice] * sampleRate);
}

SynthEnvelopeSettings buildEnvelopeSettings (const ControlValues& values, const SynthParameters::Envelope& p, double sampleRate) noexcept
{
    constexpr double followMilliseconds = 15.0;
    // A modulation of 1 stretches a time 16-fold, 2 to the power of 4, and one of -1 shortens it
    // to a sixteenth.
    const auto milliseconds = [&] (const SynthParameter& time) { return (double) (values[time] * values.factor (time, 4.0f)); };

    return { .attackSamples = milliseconds (p.attack) * 0.001 * sampleRate,
             .decayCoeff = fallCoefficient (milliseconds (p.decay), sampleRate),
             .releaseCoeff = fallCoefficient (milliseconds (p.release), sampleRate),
             .followCoeff = fallCoefficient (followMilliseconds, sampleRate),
             .sustain = values.share (p.sustain),
             .loop = values.isOn (p.loop),
             .attackBend = envelopeBendFromPercent (values[p.attackBend]),
             .decayBend = envelopeBendFromPercent (values[p.decayBend]),
             .releaseBend = envelopeBendFromPercent (values[p.releaseBend]) };
}

//==============================================================================
void SynthEnvelope::start (float peakLevel, float delaySamples, bool continuesFromLevel) noexcept
{
    peak = peakLevel;
    stage = Stage::attack;
    // The attack's bend is not known here, so the next advance finds the ramp that matches the
    // level.
    retarget = continuesFromLevel;
    resyncDelay (delaySamples);
}

void SynthEnvelope::resyncDelay (float delaySamples) noexcept
{
    // From the decay on, a new delay would throw the note back to its beginning.
    if (stage != Stage::attack && stage != Stage::delay)
        return;

    delayLeft = delaySamples;
    stage = delaySamples > 0.0f ? Stage::delay : Stage::attack;

    if (stage == Stage::delay)
        ramp = level = 0.0f;
}

void SynthEnvelope::release() noexcept
{
    // Both are kept, because a bend may have set the level apart from the ramp.
    leftRamp = ramp;
    leftLevel = level;
    stage = Stage::release;
}

void SynthEnvelope::retrigger (double fadeSamples) noexcept
{
    if (stage != Stage::attack && stage != Stage::decay && stage != Stage::sustain)
        return;

    leftLevel = level;
    fadePosition = 1.0;
    fadeStep = 1.0 / std::max (1.0, fadeSamples);
    stage = Stage::retriggerFade;
}

void SynthEnvelope::advance (const SynthEnvelopeSettings& settings, int numSamples, float* levels) noexcept
{
    if (numSamples <= 0)
        return;

    // The request is dropped during a delay too, which has already set the ramp to zero.
    if (std::exchange (retarget, false) && stage == Stage::attack)
        continueFromLevel (settings);

    // A copy that nothing else can point to stays in registers.
    auto running = *this;

    if (running.isAtRest (settings))
    {
        if (levels != nullptr)
            std::fill_n (levels, numSamples, (float) running.ramp);
    }
    else
    {
        for (int i = 0; i < numSamples; ++i)
        {
            running.step (settings);

            if (levels != nullptr)
                levels[i] = running.computeLevel (settings);
        }
    }

    running.level = running.computeLevel (settings);
    *this = running;
}

void SynthEnvelope::continueFromLevel (const SynthEnvelopeSettings& settings) noexcept
{
    if (peak <= 1.0e-9)
        return;

    double x = std::clamp (level / peak, 0.0, 1.0);

    if (const double k = settings.attackBend; std::abs (k) >= straightBelow) // the bend's inverse
        x = std::clamp (-std::log (std::max (1.0 - (1.0 - std::exp (-k)) * x, 1.0e-12)) / k, 0.0, 1.0);

    // With a k of 5, half the peak's level belongs to a ramp at about 0.137 of the peak, so the
    // attack resumes there.
    ramp = peak * x;
}

forcedinline bool SynthEnvelope::isAtRest (const SynthEnvelopeSettings& settings) noexcept
{
    // A sustain within 1e-8 of its target snaps onto it, so that advance can skip the steps until
    // the peak or the sustain setting moves.
    if (const double target = peak * settings.sustain; stage == Stage::sustain && std::abs (ramp - target) < 1.0e-8)
    {
        ramp = target;
        return true;
    }

    return stage == Stage::idle;
}

forcedinline void SynthEnvelope::step (const SynthEnvelopeSettings& settings) noexcept
{
    const double target = peak * settings.sustain;

    const auto enter = [this] (Stage next, double startRamp) {
        stage = next;
        ramp = startRamp;
    };

    switch (stage)
    {
        case Stage::attack:
            if (settings.attackSamples <= 0.0 || (ramp += peak / settings.attackSamples) >= peak)
                enter (Stage::decay, peak);
            break;

        case Stage::decay:
            if (settings.loop)
            {
                // A loop falls towards zero instead of the sustain. From a peak of 1 it reaches
                // 0.001 after the decay time and attacks anew.
                if ((ramp *= settings.decayCoeff) < 0.001)
                    enter (Stage::attack, 0.0);
            }
            else if (ramp = (ramp - target) * settings.decayCoeff + target; std::abs (ramp - target) < 0.0001)
            {
                // The fall only nears its target, so it is cut short: from a distance of 1 it
                // comes within 0.0001 after four thirds of the decay time.
                enter (Stage::sustain, target);
            }
            break;

        case Stage::sustain:
            // A changed sustain or peak is approached over some 15 ms rather than in one step.
            ramp = (ramp - target) * settings.followCoeff + target;
            break;

        case Stage::release:
            // From 1 this takes five thirds of the release time, as 1e-5 is 100 dB down.
            if ((ramp *= settings.releaseCoeff) < 1.0e-5)
                enter (Stage::idle, 0.0);
            break;

        case Stage::retriggerFade:
            if ((fadePosition -= fadeStep) <= 0.0)
                enter (Stage::attack, 0.0);
            break;

        case Stage::delay:
            if (--delayLeft <= 0.0)
                enter (Stage::attack, 0.0);
            break;

        case Stage::idle:
            break;
    }
}

forcedinline float SynthEnvelope::computeLevel (const SynthEnvelopeSettings& settings) const noexcept
{
    const auto top = (float) peak, now = (float) ramp;

    // Bends the ramp's way between two ends.
    const auto bent = [now] (float low, float high, float k) {
        if (k == 0.0f || high - low <= 1.0e-6f)
            return std::min (std::max (now, low), high);

        return low + (high - low) * envelopeBendCurve (clamp01 ((now - low) / (high - low)), k);
    };

    switch (stage)
    {
        case Stage::attack:
            return bent (0.0f, top, settings.attackBend);
        case Stage::decay:
            return settings.sustain < 1.0f ? bent (top * settings.sustain, top, settings.decayBend) : now;
        case Stage::sustain:
            return now;
        case Stage::release:
            // Scaled so that the release begins at the level it left: a ramp of 0.6 whose bent
            // level was 0.8 starts at 0.6 * 0.8 / 0.6 = 0.8. A release out of a delay has no ramp
            // to divide by and stays silent.
            return leftRamp > 1.0e-6 ? bent (0.0f, (float) leftRamp, settings.releaseBend) * (leftLevel / (float) leftRamp) : 0.0f;
        case Stage::retriggerFade:
            return raisedCosine ((float) fadePosition) * leftLevel;
        case Stage::idle:
        case Stage::delay:
            break;
    }

    return 0.0f;
}

} // namespace halcyne
