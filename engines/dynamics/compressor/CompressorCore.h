// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/LevelFollower.h"
#include "dsp/SharedHistory.h"
#include "engines/dynamics/HurriedStart.h"
#include "engines/dynamics/MeterInterval.h"

namespace halcyne
{

/** A feed-forward compressor with one detector for both channels, which smooths its gain in decibels (Giannoulis, Massberg
    and Reiss, "Digital Dynamic Range Compressor Design", 2012). */
class CompressorCore
{
public:
    /** Levels in dB, times in seconds. */
    struct Settings
    {
        /** By how many dB a steady level is turned down, before the make-up gain. */
        float reductionAt (float level) const noexcept;
        float outputAt (float level) const noexcept { return level - reductionAt (level) + makeUp; }

        float threshold = 0.0f, ratio = 1.0f, knee = 0.0f, attack = 0.01f, release = 0.1f, makeUp = 0.0f;
    };

    /** The most of each in every interval. */
    struct Display
    {
        static constexpr double intervalSeconds = 0.004;

        SharedHistory<1024> reduction;           // dB, positive
        SharedHistory<16> inputPeak, outputPeak; // gains
    };

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    /** Call after a reset in the middle of a sound: it hurries to where it would be. */
    void joinSound() noexcept;

    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    const Display& getDisplay() const noexcept { return display; }

private:
    struct Peaks
    {
        float reduction = 0.0f, input = 0.0f, output = 0.0f;
    };

    void meter (const Peaks&) noexcept;

    double sampleRate = 48000.0;
    LevelFollower reduction;
    HurriedStart start;
    Glide makeUp;

    MeterInterval meterInterval;
    Peaks peaks;
    Display display;
};

} // namespace halcyne
