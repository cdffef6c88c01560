// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DCBlocker.h"
#include "dsp/runs/RunExchange.h"
#include "engines/reverbs/shared/RecentPeak.h"
#include "engines/reverbs/shared/Tank.h"

#include <optional>

namespace halcyne
{

/** A bank of long, slowly swinging delays that can be wired in five ways, from clouds of echoes to a reverb. */
class SupermassiveCore
{
public:
    static constexpr size_t maxLines = 12;
    static constexpr float shortestMilliseconds = 10.0f, longestMilliseconds = 2000.0f;

    enum class Mode
    {
        gem, // eight lines, mixed by Hadamard's matrix
        hyd, // two ladders of four that feed each other
        sag, // eight lines in one ring
        aqu, // two lines, and six more that come in with the density
        ple  // twelve lines, mixed by Householder's matrix, each with a band filter
    };

    struct Settings
    {
        Mode mode = Mode::gem;
        float delay = 200.0f;                               // milliseconds
        float warp = 0.5f, feedback = 0.5f, density = 0.5f; // 0..1
        float low = 200.0f, high = 6000.0f;                 // Hz
        float modDepth = 0.3f, modRate = 0.3f;              // 0..1
        float width = 0.5f;                                 // -1..1; below 0 the sides are swapped

        bool operator== (const Settings&) const = default;
    };

    static constexpr float modRateInHz (float modRate) noexcept { return 0.1f + 4.9f * modRate; }

    void prepare (double newSampleRate);
    void reset() noexcept;

    /** Replaces both channels with their reverberation. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    /** For any thread. */
    float getOutputLevel() const noexcept { return outputLevel.get(); }

private:
    static constexpr size_t usualLines = 8;

    /** A one-pole high cut and a one-pole low cut. */
    template <typename Sample>
    struct BandFilter
    {
        Sample process (const Sample& input, float lowCutShare, float highCutShare) noexcept;

        Sample withoutHighs {}, lows {};
    };

    void tune (const Settings&) noexcept;
    void aim (const Settings&) noexcept;

    // At the start of a run, from the lines to the output.
    WideRun listen (const Settings&) noexcept;
    template <size_t numLines>
    void readTank (const Settings&, LineRuns<numLines>&) noexcept;

    // Each turns the taps into what goes back, and returns what the left and the right loudspeaker get.
    WideRun wire (Mode) noexcept;
    WideRun wireGem() noexcept;
    WideRun wireHyd() noexcept;
    WideRun wireSag() noexcept;
    WideRun wireAqu() noexcept;
    WideRun wirePle() noexcept;

    // At the end of a run, into the lines.
    void feed (const WideRun& input) noexcept;
    void feedEight (const WideRun& input) noexcept;
    void feedTwelve (const WideRun& input) noexcept;

    double sampleRate = 48000.0;
    RunExchange runs;
    std::optional<Settings> tunedTo;
    float loopTarget = 0.0f, detourTarget = 0.0f, gemLevelTarget = 1.0f;
    float dampTarget = 0.0f, lowTarget = 0.0f, highTarget = 0.0f, smoothingShare = 1.0f;

    Tank<maxLines> tank;
    std::array<double, maxLines> lengths {}, reaches {}; // in samples
    float modPhase = 0.0f;
    Glide modDepth;
    RunGlide loopGain, density, dampShare, lowShare, highShare, width;
    RunGlide detour, gemLevel; // what else the density does to GEM

    LineRuns<usualLines> taps {};
    LineSamples<usualLines> damped {};

    LineRuns<maxLines> twelveTaps {};
    BandFilter<LineSamples<maxLines>> bands;
    LineSamples<maxLines> smoothed {};

    BandFilter<StereoSample> outputBand;
    DCBlocker dcBlocker;
    RecentPeak outputLevel;
};

} // namespace halcyne
