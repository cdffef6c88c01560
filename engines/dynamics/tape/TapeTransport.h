// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/CubicDelayLine.h"
#include "dsp/Glide.h"
#include "dsp/TwisterRandom.h"

namespace halcyne
{

/** The tape's uneven way between the heads: a delay that wanders slowly (wow) and trembles (flutter) around 5 ms. */
class TapeTransport
{
public:
    void prepare (double newSampleRate);
    void reset() noexcept;

    /** The delay's centre. */
    int getLatencySamples() const noexcept { return juce::roundToInt (centreSeconds * sampleRate); }

    /** Call at the start of each run of a ControlClock, with depths of 0..1. */
    void aim (float wow, float flutter) noexcept;
    StereoSample process (StereoSample) noexcept;

private:
    static constexpr double centreSeconds = 0.005;

    float sampleRate = 48000.0f;
    SplitDelayLine line;

    float wowPhase = 0.0f, wowRate = 1.0f;
    std::array<float, 3> flutterPhases {};
    float flutterNoise = 0.0f, noiseShare = 0.0f;
    TwisterRandom random;

    Glide wowDepth, flutterDepth;
    Ramp periodicDelay, noiseDepth; // samples
};

} // namespace halcyne
