// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Allpass.h"
#include "dsp/DCBlocker.h"
#include "dsp/runs/RunExchange.h"
#include "dsp/SparkleEq.h"
#include "engines/reverbs/lustre/LustreBloom.h"
#include "engines/reverbs/lustre/LustreMotion.h"
#include "engines/reverbs/lustre/LustreTank.h"
#include "engines/reverbs/shared/PreDelay.h"
#include "engines/reverbs/shared/ShimmerLimiter.h"
#include "engines/reverbs/shared/StereoShimmer.h"

namespace halcyne
{

/** A bright plate of eight lines for each channel. The two never meet: they differ only in how their lines move. */
class LustreCore
{
public:
    static constexpr double longestPreDelay = 8.0; // seconds

    struct Settings
    {
        double preDelay = 0.01;                                       // seconds
        float size = 0.5f, decay = 0.5f, damp = 0.1f, density = 0.6f; // 0..1
        float width = 0.8f, boost = 0.3f, bloom = 0.0f;               // 0..1
        float highPass = 30.0f, lowPass = 22000.0f;                   // Hz
        LustreMotion::Settings motion {};
        ShimmerFeed::Settings shimmer {};
        bool freeze = false;
    };

    void prepare (double newSampleRate);
    void reset() noexcept;

    /** Replaces both channels with their reverberation. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

private:
    using Taps = LustreTank::Taps;

    void aim (const Settings&) noexcept;

    // At the start of a run, from the tank to the output.
    WideRun listen (const Settings&) noexcept;
    void readTank (const Settings&) noexcept;
    WideRun mixDown (const Taps&) const noexcept;
    WideRun polish (const WideRun&) noexcept;

    // At its end, from the input to the tank.
    void feed (const WideRun& input) noexcept;
    WideRun filterInput (const WideRun&) noexcept;
    WideRun swell (const WideRun&) noexcept;
    WideRun diffuse (WideRun) noexcept;
    WideRun shimmer (const WideRun& input) noexcept;

    /** A one-pole high-pass and a one-pole low-pass. */
    struct InputStage
    {
        StereoSample lastInput {}, highPassed {}, output {};
    };

    double sampleRate = 48000.0;
    RunExchange runs;

    PreDelay preDelay;
    std::array<InputStage, 4> inputStages;
    std::array<LustreBloom, 2> blooms;
    std::array<StereoAllpass, 4> diffusers;

    LustreTank tank;
    std::array<LustreMotion, 2> motions;
    Taps taps {};
    LineSamples<LustreTank::numLines> damped {};
    std::array<StereoAllpass, LustreTank::numLines> tankAllpasses;
    StereoShimmer shimmerFeeds;
    ShimmerLimiter shimmerLimiter;

    SparkleEq sparkle;
    DCBlocker dcBlocker;
    RunGlide highPassGain, lowPassShare, bloomShare, density, allpassShare, dampShare, feedback, width;
};

} // namespace halcyne
