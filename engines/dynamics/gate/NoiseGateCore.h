// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LevelFollower.h"
#include "dsp/SharedHistory.h"
#include "engines/dynamics/HurriedStart.h"
#include "engines/dynamics/MeterInterval.h"

namespace halcyne
{

/** A gate that opens at its threshold, and closes when its detector has been 3 dB below that for the whole hold time. */
class NoiseGateCore
{
public:
    struct Settings
    {
        float threshold = -40.0f;                          // dB
        double attack = 0.001, hold = 0.05, release = 0.1; // seconds
        float closedGain = 0.0f;
    };

    /** What the gate listens to. It may be the signal itself. */
    struct Detector
    {
        const float *left, *right;
    };

    /** The detector's peak in every interval, and the gain at its end. */
    struct Display
    {
        static constexpr double intervalSeconds = 0.01;

        SharedHistory<1024> level, gain;
    };

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    /** Call after a reset in the middle of a sound: it starts shut, and opens at once where it should. */
    void joinSound() noexcept;

    void process (const Settings&, Detector, float* left, float* right, int numSamples) noexcept;

    const Display& getDisplay() const noexcept { return display; }

private:
    double sampleRate = 48000.0;
    bool isOpen = true;
    int holdRemaining = 0;
    LevelFollower gain;
    HurriedStart start;

    MeterInterval meterInterval;
    float peak = 0.0f;
    Display display;
};

} // namespace halcyne
