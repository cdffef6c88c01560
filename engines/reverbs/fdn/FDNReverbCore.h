// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Allpass.h"
#include "dsp/DCBlocker.h"
#include "dsp/runs/RunExchange.h"
#include "engines/reverbs/fdn/ReverseGrains.h"
#include "engines/reverbs/fdn/TailBoosts.h"
#include "engines/reverbs/fdn/TankLimiter.h"
#include "engines/reverbs/shared/RecentPeak.h"
#include "engines/reverbs/shared/StereoShimmer.h"
#include "engines/reverbs/shared/Tank.h"
#include "engines/reverbs/shared/TankShelves.h"

#include <optional>

namespace halcyne
{

/** A feedback delay network of eight lines whose matrix turns from eight separate echoes into a full reverb. */
class FDNReverbCore
{
public:
    static constexpr size_t numLines = 8;

    struct Settings
    {
        float smear = 0.5f, weave = 1.0f, panorama = 0.5f, size = 0.5f, decay = 0.5f; // 0..1
        float shimmer = 0.0f, wander = 0.0f;                                          // 0..1
        float skew = 0.0f;                                                            // -1..1; above 0 the left rings longer
        float low = 0.0f, high = 0.0f;                                                // dB
        bool reverse = false;

        bool operator== (const Settings&) const = default;
    };

    void prepare (double newSampleRate);
    void reset() noexcept;

    /** Replaces both channels with their reverberation. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    /** For any thread. */
    float getInputPeak() const noexcept { return inputPeak.get(); }
    float getTankLevel() const noexcept { return shownLevel; }

private:
    /** What the settings come to; too costly to work out for every run. */
    struct Tuning
    {
        std::array<int, numLines> lengths {};
        std::array<int, 4> diffuserDelays {};
        std::array<StereoSample, numLines> lineGains {};
        StereoSample loopGains {}, shimmerGain {};
        float lowGain = 1.0f, highGain = 1.0f;
        StereoSample weave {}, pan {}, crossMix {}; // each a cosine and a sine
    };

    void tune (const Settings&) noexcept;
    void tuneLengths (const Settings&) noexcept;
    void tuneGains (const Settings&) noexcept;
    void aim (const Settings&) noexcept;

    // At the start of a run, from the tank to the output.
    WideRun listen (const Settings&) noexcept;
    void readTank (const Settings&) noexcept;
    WideRun mixDown() const noexcept;

    // At its end, from the input to the tank.
    void feed (const WideRun& input) noexcept;
    WideRun diffuse (WideRun) noexcept;
    WideRun limit() noexcept;

    /** A cosine and a sine that glide. */
    struct Turn
    {
        void prepare (double seconds, double rate) noexcept;
        void reset() noexcept { resetAll (cosine, sine); }
        void aim (StereoSample cosineAndSine) noexcept;

        RunGlide cosine, sine;
    };

    double sampleRate = 48000.0;
    RunExchange runs;
    std::optional<Settings> tunedTo;
    Tuning tuning;

    ReverseGrains grains;
    std::array<StereoAllpass, 4> diffusers;

    Tank<numLines> tank;
    LineRuns<numLines> taps {};
    std::array<GlideOf<double>, numLines> lengths;
    std::array<float, numLines> modPhases {};
    std::array<RunGlide, numLines> lineGains;
    TankShelves<LineSamples<numLines>> shelves;
    TailBoosts boosts;
    DCBlockerOf<LineSamples<numLines>> dcBlocker;
    TankLimiter limiter;
    StereoShimmer shimmer;
    Glide modDepth; // in samples
    RunGlide diffusion, shimmerGain;
    Turn weave, pan, crossMix;

    SharedValue<float> shownLevel; // of the left network
    RecentPeak inputPeak;
};

} // namespace halcyne
