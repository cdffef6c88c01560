// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/LongDelayLine.h"

namespace halcyne
{

/** Schroeder's all-pass, which smears a sound in time and leaves its spectrum alone: the diffuser of every reverb.

    With d the delayed sample, v = input + gain * d goes into the line and d - gain * v comes out. The gain lies between
    -1 and 1; the other textbook form is this one with the gain negated.
*/
template <typename Sample>
class AllpassOf
{
public:
    void setMaximumDelay (int numSamples) { line.setMaximumDelay (numSamples); }

    /** Takes no time, however long the delay is. */
    void reset() noexcept { line.reset(); }

    /** With a delay of whole samples, from 1 on. */
    forcedinline Sample process (Sample input, int delay, float gain) noexcept { return pass (input, line.at (delay - 1), gain); }

    /** With a delay that may move, from 2 samples on. */
    forcedinline Sample process (Sample input, float delay, float gain) noexcept
    {
        return pass (input, line.read (delay - 1.0f), gain);
    }

private:
    forcedinline Sample pass (Sample input, Sample delayed, float gain) noexcept
    {
        const auto inner = input + delayed * gain;
        line.write (inner);
        return delayed - inner * gain;
    }

    LongDelayLineOf<Sample> line;
};

using Allpass = AllpassOf<float>;
using StereoAllpass = AllpassOf<StereoSample>;

/** An all-pass whose delay glides to its length and swings around it, which keeps a reverb's tail from ringing.

    It belongs to an engine with a ControlClock: aim() at the start of each run, process() for each sample.
*/
template <typename Sample>
class ModulatedAllpassOf
{
public:
    struct Motion
    {
        float delay = 100.0f; // samples
        float depth = 0.0f;   // samples to either side
        float rate = 0.0f;    // Hz; at 0 the swing holds still where it is
    };

    /** The longest delay includes the depth. The swing starts at a phase of 0..1 after every reset. */
    void prepare (double newSampleRate, int longestDelay, float newStartPhase = 0.0f, double glideSeconds = 1.0 / 48.0)
    {
        sampleRate = (float) newSampleRate;
        startPhase = newStartPhase;
        allpass.setMaximumDelay (longestDelay);
        centre.prepare (glideSeconds, newSampleRate, ControlClock::interval);
        depth.prepare (glideSeconds, newSampleRate, ControlClock::interval);
        reset();
    }

    void reset() noexcept
    {
        allpass.reset();
        centre.reset();
        depth.reset();
        delay = {};
        phase = startPhase;
    }

    void aim (const Motion& motion) noexcept
    {
        phase = ControlClock::movePhase (phase, motion.rate, sampleRate);
        const float swing = -juce::dsp::FastMathApproximations::sin (juce::MathConstants<float>::twoPi * (phase - 0.5f));
        delay.aim (centre.next (motion.delay) + depth.next (motion.depth) * swing);
    }

    forcedinline Sample process (Sample input, float gain) noexcept { return allpass.process (input, delay.next(), gain); }

private:
    AllpassOf<Sample> allpass;
    Glide centre, depth;
    Ramp delay;
    float sampleRate = 48000.0f;
    float startPhase = 0.0f, phase = 0.0f;
};

/** One channel, or two that swing together. */
using ModulatedAllpass = ModulatedAllpassOf<float>;
using StereoModulatedAllpass = ModulatedAllpassOf<StereoSample>;

} // namespace halcyne
