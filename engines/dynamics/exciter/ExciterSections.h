// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "engines/dynamics/exciter/ExciterFilters.h"

namespace halcyne
{

// The exciter's sections. Each adds its share to a sum, which like the dry signal is late by the latency. They
// are aimed at the start of each run of a ControlClock.

/** Percentages are 0..1 here. */
struct ExciterSettings
{
    float highTune = 3000.0f, highAmount = 0.0f, character = 0.0f, drive = 0.0f; // Hz, dB
    float lowTune = 80.0f, lowAmount = 0.0f, lowShape = 0.0f;
    float clarity = 0.0f, demud = 0.0f, amount = 0.0f;
    float output = 0.0f; // dB
    bool matchesLoudness = false, playsOnlyAdded = false;
    bool isWatched = false;

    static constexpr double glideSeconds = 0.02;
};

/** A frequency that glides in octaves and tells when its filters have to follow. */
class ExciterTuning
{
public:
    void prepare (double sampleRate) noexcept { octaves.prepare (ExciterSettings::glideSeconds, sampleRate, ControlClock::interval); }

    void reset() noexcept
    {
        octaves.reset();
        frequency = 0.0f;
    }

    /** True when it has moved. */
    bool glideTo (float target) noexcept
    {
        const float former = std::exchange (frequency, std::exp2 (octaves.next (std::log2 (target))));
        return frequency != former;
    }

    float get() const noexcept { return frequency; }

private:
    Glide octaves;
    float frequency = 0.0f;
};

/** Brightness: from a clean boost that lifts quiet highs most, over even harmonics, to odd ones. It ducks under sibilants. */
class ExciterHighSection
{
public:
    /** What lifts a band by 10 dB when it is added to the dry signal. */
    static constexpr double fullBoost = 2.16227766;

    struct State
    {
        float tune = 3000.0f, airFrequency = 9000.0f;
        float level = 0.0f, harmonicMix = 0.0f, bandGain = 0.0f, airGain = 0.0f, sibilanceFactor = 1.0f;
    };

    void prepare (double newSampleRate, int latency);
    void reset() noexcept;
    void aim (const ExciterSettings&) noexcept;
    void process (const ExciterRun& input, const ExciterRun& dry, ExciterRun& sum, size_t length) noexcept;

    const State& getState() const noexcept { return state; }

private:
    ExciterRun makeHarmonics (const ExciterRun& input, size_t length) noexcept;
    RunValues findSibilanceFactors (const ExciterRun& dry, size_t length) noexcept;

    double sampleRate = 48000.0;
    ExciterTuning tuning;
    RampedGlide level, character, evenWeight;
    Glide driveDecibels;
    Ramp drive;

    RunFilter split, band, airBand, sibilanceBand, offsetBlocker;
    ExciterOversampler oversampler;
    RunHistory harmonicsLine;
    SteepHighPass cleanUp;
    ExciterLevelFollower bandLevel, airLevel, sibilanceLevel, fullLevel;
    State state;
};

/** Bass: the band below the tune, turned in phase by the shape, and never added louder than 3 dB below full scale. */
class ExciterLowSection
{
public:
    struct State
    {
        float tune = 80.0f, gain = 0.0f, shape = 0.5f;
    };

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;
    void aim (const ExciterSettings&) noexcept;
    void process (const ExciterRun& dry, ExciterRun& sum, size_t length) noexcept;

    const State& getState() const noexcept { return state; }

private:
    double sampleRate = 48000.0;
    ExciterTuning tuning;
    RampedGlide wantedGain;
    Glide shape;
    Ramp directShare, turnedShare;

    RunFilter band, allpass;
    ExciterLevelFollower bandLevel;
    State state;
};

/** Air above 1.2 kHz: a sparkle of harmonics, and more of the side signal that is already there.

    It is the dearest section, and off in most patches, so it sleeps while it is off. When it wakes, its filters get some
    milliseconds to fill before its level rises.
*/
class ExciterClaritySection
{
public:
    static constexpr float frequency = 1200.0f;

    void prepare (double sampleRate);
    void reset() noexcept;
    void aim (const ExciterSettings&) noexcept;
    void process (const ExciterRun& input, ExciterRun& sum, size_t length) noexcept;

    /** The longest of all sections. */
    int getLatencySamples() const noexcept { return oversampler.getLatencySamples() + sparkleLine.getMaximumDelay(); }
    float getLevel() const noexcept { return level.get(); }

private:
    void clearFilters() noexcept;

    RampedGlide level;
    bool isAsleep = false, hasPlayed = false;
    int runsToSettle = 0;

    std::array<SteepHighPass, 3> highPasses; // two before the shaper and one after it
    ExciterOversampler oversampler;
    RunHistory sparkleLine, sideLine, sideHistory;
    std::vector<float> sideTaps;
};

} // namespace halcyne
