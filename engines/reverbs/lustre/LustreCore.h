// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DCBlocker.h"
#include "dsp/ModulatedAllpass.h"
#include "dsp/pitch/ShimmerFeed.h"
#include "dsp/SparkleEq.h"
#include "engines/reverbs/lustre/LustreBloom.h"
#include "engines/reverbs/lustre/LustreMotion.h"
#include "engines/reverbs/lustre/LustreTank.h"
#include "engines/reverbs/shared/PreDelay.h"
#include "engines/reverbs/shared/ShimmerLimiter.h"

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

    void startRun (const Settings&) noexcept;
    StereoSample filterInput (StereoSample) noexcept;
    StereoSample swell (StereoSample) noexcept;
    StereoSample diffuse (StereoSample) noexcept;
    StereoSample ring (StereoSample) noexcept;
    Taps readTank() noexcept;
    StereoSample shimmer (StereoSample input, StereoSample tankSound, float loopGain) noexcept;
    StereoSample mixDown (const Taps&) noexcept;

    /** A one-pole high-pass and a one-pole low-pass. */
    struct InputStage
    {
        StereoSample lastInput {}, highPassed {}, output {};
    };

    double sampleRate = 48000.0;
    ControlClock clock;

    PreDelay preDelay;
    std::array<InputStage, 4> inputStages;
    std::array<LustreBloom, 2> blooms;
    std::array<StereoAllpass, 4> diffusers;

    LustreTank tank;
    std::array<LustreMotion, 2> motions;
    Taps damped {};
    std::array<StereoAllpass, LustreTank::numLines> tankAllpasses;
    std::array<ShimmerFeed, 2> shimmerFeeds;
    ShimmerLimiter shimmerLimiter;

    SparkleEq sparkle;
    DCBlocker dcBlocker;
    RampedGlide highPassGain, lowPassShare, bloomShare, inputDensity, tankDensity, allpassShare, dampShare, feedback, width;
};

} // namespace halcyne
