// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/RunExchange.h"
#include "dsp/runs/RunReading.h"
#include "dsp/SharedValue.h"
#include "engines/delays/nimbral/HeadShifter.h"

namespace halcyne
{

/** A tape echo with three heads, each with a pitch shifter behind it. The left and the right head sound on their own
    sides; the centre one sounds on both and is the only one that feeds back. */
class NimbralDelayCore
{
public:
    enum Head
    {
        leftHead,
        centreHead,
        rightHead,
        numHeads
    };

    struct Settings
    {
        std::array<double, numHeads> seconds { 0.375, 0.5, 0.75 };
        std::array<float, numHeads> semitones {};
        float centreLevel = 0.7f; // 0..1, like the next three
        float sideLevel = 0.6f;
        float feedback = 0.35f;
        float wow = 0.0f;                           // off at 0, and faster from there on
        float highPass = 80.0f, lowPass = 18000.0f; // Hz, in the loop
        bool shiftsInLoop = false;
    };

    /** A head that was sounding at the end of its period. */
    struct Event
    {
        std::uint8_t head, level;
    };

    /** What a visualiser shows; for any thread. */
    struct Display
    {
        std::array<SharedValue<Event>, 256> events; // a ring
        std::atomic<unsigned> numEvents { 0 };      // of all time
        SharedValue<float> sway;                    // -1..1, with the wow
    };

    void prepare (double newSampleRate);
    void reset() noexcept;

    /** Replaces both channels with their echoes. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    const Display& getDisplay() const noexcept { return display; }

private:
    struct HeadState
    {
        RampedGlideOf<double> time;     // samples from the input to the echo
        double first = 0.0, last = 0.0; // the same with the wow, at either end of the run
        float ratio = 1.0f;
        float level = 0.0f;
        int sincePeriod = 0;
    };

    struct Side
    {
        LongDelayLine tape;
        HeadShifter outerShifter, centreShifter;
    };

    void aimGains (const Settings&) noexcept;
    void moveHeads (const Settings&) noexcept;
    void tellOf (Head) noexcept;
    void followLevel (Head, const MonoRun&) noexcept;
    WideRun play() noexcept;
    void record (const WideRun& input) noexcept;
    void feedShifters() noexcept;

    double sampleRate = 48000.0;
    RunExchange runs;

    std::array<HeadState, numHeads> heads;
    std::array<Side, 2> sides;
    RunGlide centreLevel, sideLevel;
    RampedGlide feedback, shiftedShare, highPassShare, lowPassShare;
    float highPassTarget = 0.0f, lowPassTarget = 0.0f, levelShare = 0.0f;
    WideRun shiftedCentre {};
    StereoSample lows {}, repeat {};

    float wowPhase = 0.0f, wowRate = 0.0f;
    Glide wowDepth; // 0..1
    Ramp wow;       // samples

    Display display;
};

} // namespace halcyne
