// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DCBlocker.h"
#include "dsp/ModulatedAllpass.h"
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
    void findGains (const Settings&) noexcept;
    void startRun (const Settings&) noexcept;
    StereoSample diffuse (StereoSample) noexcept;
    StereoSample ring (StereoSample) noexcept;
    StereoSample finish (StereoSample) noexcept;
    StereoSample playBackwards (StereoSample tankSound) noexcept;

    double sampleRate = 48000.0;
    ControlClock clock;

    std::array<StereoAllpass, 4> diffusers;

    Tank<8> tank;
    TankShelves<8> shelves;
    float lowGain = 1.0f, highGain = 1.0f, loopTarget = 0.0f, largestBoost = 1.0f;
    float modPhase = 0.0f;
    Glide modDepth; // in samples
    RampedGlide diffusion, loopGain, shimmer;

    ShimmerLimiter shimmerLimiter;
    LongStereoDelayLine grainLine;
    std::array<float, 2> grainAges {}; // in samples
    float grainSpan = 1.0f;

    std::array<Allpass, 2> outputAllpasses;
    std::array<int, 2> outputDelays {};
    TankShelves<1> outputShelves;
    DCBlocker dcBlocker;
    RecentPeak outputPeak;
};

} // namespace halcyne
