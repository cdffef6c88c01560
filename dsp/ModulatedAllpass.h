// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/RunLine.h"

#include <optional>

namespace halcyne
{

/** Schroeder's all-pass, which smears a sound in time and leaves its spectrum alone: the diffuser of every reverb.

    With d the delayed sample, v = input + gain * d goes into the line and d - gain * v comes out. The gain lies between
    -1 and 1; the other textbook form is this one with the gain negated.
*/
template <typename Sample>
forcedinline Sample passAll (auto& line, Sample input, Sample delayed, float gain) noexcept
{
    const auto inner = input + delayed * gain;
    line.write (inner);
    return delayed - inner * gain;
}

/** The all-pass of one channel. */
class Allpass
{
public:
    void setMaximumDelay (int numSamples) { line.setMaximumDelay (numSamples); }

    /** Takes no time, however long the delay is. */
    void reset() noexcept { line.reset(); }

    /** With a delay of whole samples, from 1 on. */
    forcedinline float process (float input, int delay, float gain) noexcept { return passAll (line, input, line.at (delay - 1), gain); }

private:
    LongDelayLine line;
};

/** The all-pass of two channels, for an engine with a ControlClock. */
class StereoAllpass
{
public:
    void setMaximumDelay (int numSamples) { line.setMaximumDelay (numSamples); }
    void reset() noexcept { line.reset(); }

    /** Call at the start of each run, with a delay that is at least as long as that. */
    void startRun (int delay) noexcept { line.startRun (delay); }

    forcedinline StereoSample process (StereoSample input, float gain) noexcept { return passAll (line, input, line.read(), gain); }

private:
    RunLine line;
};

/** A stereo all-pass whose delay glides to its length and swings around it, which keeps a reverb's tail from ringing.

    It belongs to an engine with a ControlClock: aim() at the start of each run, process() for each sample.
*/
class ModulatedAllpass
{
public:
    struct Motion
    {
        float delay = 100.0f; // samples, from 2 on
        float depth = 0.0f;   // samples to either side
        float rate = 0.0f;    // Hz; at 0 the swing holds still where it is
    };

    /** The longest delay includes the depth. The swing starts at a phase of 0..1 after every reset. */
    void prepare (double newSampleRate, int longestDelay, float newStartPhase = 0.0f, double glideSeconds = 1.0 / 48.0)
    {
        sampleRate = (float) newSampleRate;
        startPhase = newStartPhase;
        line.setMaximumDelay (longestDelay);
        centre.prepare (glideSeconds, newSampleRate, ControlClock::interval);
        depth.prepare (glideSeconds, newSampleRate, ControlClock::interval);
        reset();
    }

    void reset() noexcept
    {
        line.reset();
        centre.reset();
        depth.reset();
        lastTarget.reset();
        phase = startPhase;
    }

    void aim (const Motion& motion) noexcept
    {
        phase = ControlClock::movePhase (phase, motion.rate, sampleRate);
        const float swing = -juce::dsp::FastMathApproximations::sin (juce::MathConstants<float>::twoPi * (phase - 0.5f));
        const float target = centre.next (motion.delay) + depth.next (motion.depth) * swing;
        delay = std::exchange (lastTarget, target).value_or (target);
        step = (target - delay) / (float) RunLine::runLength;
        isShort = std::min (delay, target) < (float) RunLine::runLength + 1.0f;

        if (isShort)
            line.startPlainRun();
        else
            line.startCubicRun (delay, step);
    }

    forcedinline StereoSample process (StereoSample input, float gain) noexcept
    {
        if (! isShort)
            return passAll (line, input, line.read(), gain);

        auto& plain = line.getPlainLine();
        return passAll (plain, input, plain.read ((delay += step) - 1.0f), gain);
    }

private:
    RunLine line;
    Glide centre, depth;
    std::optional<float> lastTarget;
    float delay = 0.0f, step = 0.0f;
    bool isShort = true;
    float sampleRate = 48000.0f;
    float startPhase = 0.0f, phase = 0.0f;
};

} // namespace halcyne
