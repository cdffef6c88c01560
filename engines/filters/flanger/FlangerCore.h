// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/CubicDelayLine.h"
#include "dsp/Glide.h"
#include "dsp/LfoRestart.h"
#include "dsp/SharedValue.h"
#include "dsp/StereoSample.h"

#include <array>
#include <optional>

namespace halcyne
{

/** A stereo flanger in the manner of bucket-brigade circuits: a short delay, swept evenly by ear, whose feedback loses
    its lows and highs and saturates. Only the delayed signal comes out. */
class FlangerCore
{
public:
    struct Settings
    {
        float rate = 0.4f;   // Hz
        float range = 0.7f;  // 0..1, like all that follow
        float manual = 0.5f; // the centre of the sweep
        float colour = 0.5f; // the strength of the feedback
        float tone = 0.6f;   // its brightness
        float width = 0.5f;  // how far the right sweep runs ahead
        bool isFrozen = false;
        bool isInverted = false;
    };

    /** What a visualiser shows; for any thread. */
    struct Display
    {
        SharedValue<float> level { 0.0f };
        SharedValue<float> phase { 0.0f };                 // of the sweep, 0..1
        std::array<SharedValue<float>, 2> milliseconds {}; // of delay, left and right
        SharedValue<float> feedback { 0.0f };              // 0..1
        SharedValue<float> polarity { 1.0f };              // of the output, -1..1
    };

    void prepare (double newSampleRate);
    void reset() noexcept;
    void restartLfo() noexcept { restart.begin (phase, sampleRate); }

    /** Processes both channels in place. Values outside the flanger's range count as the nearest one inside. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    const Display& getDisplay() const noexcept { return display; }

    /** Where the sweep stands still. It was found by ear, so it outlives a reset and belongs to the patch. For any thread. */
    SharedValue<std::optional<float>> frozenPhase;

private:
    /** What the settings come to. */
    struct Sweep
    {
        float rate;     // Hz; 0 while it stands still
        float from, to; // the logarithm of the delay in milliseconds, in which the sweep is even
        float rightAhead, feedback, polarity;
    };

    static Sweep makeSweep (const Settings&) noexcept;
    void startRun (const Sweep&) noexcept;
    void movePhase (float rate) noexcept;
    void updateDisplay() noexcept;
    void render (float* left, float* right, int numSamples) noexcept;

    float sampleRate = 48000.0f;
    ControlClock clock;

    float phase = 0.0f;
    bool stoodStill = false;
    LfoRestart restart;
    std::array<Glide, 2> milliseconds; // of delay
    std::array<Ramp, 2> delays;        // in samples
    RampedGlide feedback;
    RampedGlide polarity; // of the output; goes through 0 when it is inverted
    SplitDelayLine line;
    int readAhead = 1; // so many samples of this run can be read before the first of them is written

    float levelShare = 0.0f;            // of the way in one run
    StereoSample lowCut {}, highCut {}; // how far the loop's filters follow in one sample
    StereoSample lows, mids;
    StereoSample delayed;
    float level = 0.0f;

    Display display;
};

} // namespace halcyne
