// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DCBlocker.h"
#include "dsp/ModulatedAllpass.h"
#include "dsp/pitch/ShimmerFeed.h"
#include "engines/reverbs/fdn/ReverseGrains.h"
#include "engines/reverbs/fdn/TankLimiter.h"
#include "engines/reverbs/shared/RecentPeak.h"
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
        std::array<float, 2> loopGains {};
        StereoSample shimmerGain {};
        float lowGain = 1.0f, highGain = 1.0f;
        StereoSample weave {}, pan {}, crossMix {}; // each a cosine and a sine
    };

    void tune (const Settings&) noexcept;
    void tuneLengths (const Settings&) noexcept;
    void tuneGains (const Settings&) noexcept;
    void startRun (const Settings&) noexcept;
    StereoSample diffuse (StereoSample) noexcept;
    StereoSample ring (StereoSample) noexcept;
    StereoSample limit (const std::array<StereoSample, numLines>& taps) noexcept;
    StereoSample shimmer (StereoSample input, StereoSample tankSound) noexcept;
    StereoSample mixDown (const std::array<StereoSample, numLines>& taps) noexcept;

    struct Line
    {
        GlideOf<double> length;
        float modPhase = 0.0f;
        RampedGlideOf<StereoSample> gain;
        DCBlocker dcBlocker;
    };

    double sampleRate = 48000.0;
    ControlClock clock;
    std::optional<Settings> tunedTo;
    Tuning tuning;

    ReverseGrains grains;
    std::array<StereoAllpass, 4> diffusers;
    Tank<numLines> tank;
    std::array<Line, numLines> lines;
    TankShelves<numLines> shelves;
    std::array<TankLimiter, 2> limiters;
    std::array<ShimmerFeed, 2> shimmerFeeds;
    Glide modDepth; // in samples
    RampedGlide diffusion;
    RampedGlideOf<StereoSample> shimmerGain, weave, pan, crossMix;

    float level = 0.0f; // of the left network
    SharedValue<float> shownLevel;
    RecentPeak inputPeak;
};

} // namespace halcyne
