// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/GlidingDelayLine.h"
#include "dsp/runs/RunExchange.h"
#include "dsp/SharedValue.h"
#include "dsp/SparkleEq.h"
#include "engines/delays/delay/SupComCompressor.h"

namespace halcyne
{

/** One to four recirculating lines of the mono input, placed left and right in turn. Synced, they divide the delay time
    evenly; free, their lengths are primes in odd ratios, so their echoes never fall on a common grid. */
class DelayCore
{
public:
    static constexpr int maxTaps = 4;

    struct Settings
    {
        double seconds = 0.5; // of the last tap
        bool isSynced = false;
        int numTaps = 2;
        float feedback = 0.4f; // 0..1, like the next three
        float smear = 0.2f;    // how much each tap feeds the others
        float panorama = 0.3f; // draws the taps from the sides to the middle
        float sparkle = 0.0f;
        SupCom supCom {};
    };

    /** What a visualiser shows of a tap; for any thread. */
    struct TapDisplay
    {
        SharedValue<float> hitLevel; // at the end of its last period; 0 when it was quiet
        SharedValue<unsigned> numHits;
    };

    void prepare (double newSampleRate);
    void reset() noexcept;

    /** Replaces both channels with their echoes. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    /** How long a tap is, before a free one is made a prime. For any thread. */
    double getTapSeconds (const Settings&, int tap) const noexcept;

    const std::array<TapDisplay, maxTaps>& getDisplay() const noexcept { return display; }

private:
    /** One value for each tap. */
    using Taps = juce::dsp::SIMDRegister<float>;
    using TapsRun = std::array<Taps, runLength>;

    struct Line
    {
        GlidingDelayLine samples;
        double target = 1.0;
        int askedFor = 0, prime = 2; // the search is too slow to repeat for nothing
        int sincePeriod = 0;
    };

    /** Of the loudest tap and of the input. */
    struct Levels
    {
        MonoRun loop, input;
    };

    void findTargets (const Settings&) noexcept;
    void aimGains (const Settings&) noexcept;
    void updateDisplay (size_t tap) noexcept;
    WideRun play (const Settings&) noexcept;
    void readLines (int numTaps) noexcept;
    WideRun polish (WideRun wet, const Settings&) noexcept;
    void record (const WideRun& input) noexcept;
    Levels followLevels (const MonoRun& input) noexcept;
    MonoRun limitLoop (MonoRun loopLevels) noexcept;
    TapsRun mixRepeats (const Levels&) noexcept;
    Taps tone (Taps) noexcept;

    SharedValue<double> sampleRate { 48000.0 };
    RunExchange runs;

    std::array<Line, maxTaps> lines;
    size_t numRunning = 0; // those in use and those that are still fading; the others keep what they hold
    TapsRun echoes {};

    RampedGlideOf<Taps> presence, leftGains, rightGains;
    RampedGlide feedback, crossFeed, suppressionDepth;
    std::pair<int, float> panned; // the taps and the panorama that the next two are for
    Taps leftPan {}, rightPan {};

    LevelFollower inputLevel, loopLevel, limiterGain;
    float limiterBias = 1.0f;
    Taps toneShare {}, offsetDecay {};
    Taps lows {}, lastToned {}, withoutOffset {};

    SupComCompressor compressor { { .threshold = 0.05f, .ratio = 8.0f, .makeUp = 1.778f, .lowestGain = 0.2f } };
    SparkleEq sparkle;
    std::array<TapDisplay, maxTaps> display;
};

} // namespace halcyne
