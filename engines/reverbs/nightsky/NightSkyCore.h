// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Allpass.h"
#include "dsp/DCBlocker.h"
#include "dsp/runs/RunExchange.h"
#include "engines/reverbs/shared/RecentPeak.h"
#include "engines/reverbs/shared/ShimmerLimiter.h"
#include "engines/reverbs/shared/Tank.h"
#include "engines/reverbs/shared/TankShelves.h"

namespace halcyne
{

/** A dense, slowly moving reverb: four diffusers, then eight lines around a Householder matrix, into which grains of
    their own sound return backwards. Every tail ends, whatever is boosted. */
class NightSkyCore
{
public:
    struct Settings
    {
        float decay = 0.5f, size = 0.5f, shimmer = 0.0f, tone = 0.5f, texture = 0.5f; // 0..1
        float modDepth = 0.3f, modRate = 0.3f;                                        // 0..1
        float low = 0.0f, high = 0.0f;                                                // dB
    };

    static constexpr float modRateInHz (float modRate) noexcept { return 0.05f + 3.95f * modRate; }

    void prepare (double newSampleRate);
    void reset() noexcept;

    /** Replaces both channels with their reverberation. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    /** For any thread. */
    float getOutputPeak() const noexcept { return outputPeak.get(); }

private:
    static constexpr size_t numLines = 8;

    void findGains (const Settings&) noexcept;
    void aim (const Settings&) noexcept;

    // At the start of a run, from the tank to the output.
    WideRun listen (const Settings&) noexcept;
    void readTank (const Settings&) noexcept;

    // At its end, from the input to the tank.
    void feed (const WideRun& input) noexcept;
    WideRun diffuse (WideRun) noexcept;
    WideRun playBackwards (const WideRun& tankSound) noexcept;
    StereoSample nextGrains (StereoSample tankSound, float amount) noexcept;

    double sampleRate = 48000.0;
    RunExchange runs;

    std::array<StereoAllpass, 4> diffusers;
    std::array<int, 4> diffuserDelays {};

    Tank<numLines> tank;
    LineRuns<numLines> taps {};
    WideRun meanOfTaps {};
    TankShelves<LineSamples<numLines>> shelves;
    float lowGain = 1.0f, highGain = 1.0f, loopTarget = 0.0f, largestBoost = 1.0f;
    float modPhase = 0.0f;
    Glide modDepth; // in samples
    RunGlide diffusion, loopGain, shimmer;

    ShimmerLimiter shimmerLimiter;
    LongStereoDelayLine grainLine;
    std::array<float, 2> grainAges {}; // in samples
    float grainSpan = 1.0f;

    StereoAllpass outputAllpass;
    std::array<int, 2> outputDelays {};
    TankShelves<StereoSample> outputShelves;
    DCBlocker dcBlocker;
    RecentPeak outputPeak;
};

} // namespace halcyne
