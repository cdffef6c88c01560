// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DCBlocker.h"
#include "dsp/SharedValue.h"
#include "engines/filters/chorus/ChorusHaze.h"
#include "engines/filters/chorus/ChorusVoices.h"
#include "engines/filters/chorus/ChorusWidener.h"

namespace halcyne
{

/** The chorus: its voices, and behind them two stages that widen what they make. Every setting glides. */
class ChorusCore
{
public:
    struct Settings
    {
        float rate = 0.5f;  // Hz
        float depth = 0.5f; // 0..1, like all that follow
        float width = 0.7f;
        float tone = 0.7f;
        float wide = 0.0f;
        float hyper = 0.0f;
        int numVoices = 3;
    };

    /** What a visualiser shows; for any thread. */
    struct Display
    {
        SharedValue<float> level { 0.0f };
        SharedValue<int> numVoices { 3 };
        std::array<SharedValue<float>, ChorusVoices::maxVoices> phases {}; // 0..1
    };

    void prepare (double newSampleRate);
    void reset() noexcept;
    void restartLfo() noexcept { voices.restartLfo(); }

    /** Processes both channels in place. Values outside the chorus's range count as the nearest one inside. Until the
        chorus is prepared it leaves the channels alone. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    const Display& getDisplay() const noexcept { return display; }

private:
    void startRun (const Settings&) noexcept;
    void updateDisplay() noexcept;
    void processRun (std::span<StereoSample>) noexcept;

    static constexpr float startingWet = 0.5f; // A new chorus starts with some dry signal, while its delay line fills.

    double sampleRate = 48000.0;
    bool isPrepared = false;
    ControlClock clock;
    Settings smoothed;
    float wet = startingWet;
    float mixedWet = 0.0f;
    std::array<float, 2> mixGains {}; // dry and wet, by equal power
    float glideShare = 0.0f;          // of the way in one run

    ChorusVoices voices;
    ChorusWidener widener;
    ChorusHaze haze;
    DCBlocker dcBlocker;

    Ramp dryGain, wetGain, widenerAmount, hazeAmount;
    bool isWide = false, isHyper = false;
    StereoSample lastWet;

    Display display;
};

} // namespace halcyne
