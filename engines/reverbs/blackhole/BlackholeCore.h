// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DCBlocker.h"
#include "dsp/runs/RunExchange.h"
#include "engines/reverbs/blackhole/AllpassChain.h"
#include "engines/reverbs/blackhole/ResonantCutFilter.h"
#include "engines/reverbs/blackhole/SwingingDelays.h"
#include "engines/reverbs/blackhole/TailLatch.h"
#include "engines/reverbs/shared/PreDelay.h"
#include "engines/reverbs/shared/RecentPeak.h"

#include <optional>

namespace halcyne
{

/** A vast reverb of nothing but all-passes in one feedback loop: a cascade of 16, then a branch of 8 for each loudspeaker. */
class BlackholeCore
{
public:
    static constexpr size_t cascadeLength = 16, branchLength = 8, numAllpasses = cascadeLength + 2 * branchLength;

    struct Settings
    {
        float gravity = 0.5f;                  // -1..1
        float size = 0.5f;                     // 0..1
        float preDelay = 0.0f;                 // milliseconds
        float feedback = 0.5f;                 // 0..1.1
        float modDepth = 0.3f, modRate = 0.3f; // 0..1
        ResonantCutFilter::Settings cuts {};
        bool freeze = false, reverse = false;

        bool operator== (const Settings&) const = default;
    };

    void prepare (double newSampleRate);
    void reset() noexcept;

    /** Replaces both channels with their reverberation. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    /** For any thread. */
    float getOutputPeak() const noexcept { return outputPeak.get(); }

private:
    void tune (const Settings&) noexcept;
    void startRun (Settings) noexcept;
    void render (size_t first, size_t end) noexcept;
    void endRun() noexcept;

    using Delays = SwingingDelays<numAllpasses>;

    /** One sample of both networks in the left branch, and of both in the right one. */
    using BranchSamples = simd::Four;
    StereoSample sendBack (BranchSamples whole, BranchSamples cut, float frozen) noexcept;

    double sampleRate = 48000.0;
    RunExchange runs;

    std::optional<Settings> tunedTo;
    Delays::Motions motions;
    ResonantCutFilter::Tuning cutTuning;
    float allpassTarget = 0.0f;

    PreDelay preDelay;
    Delays delays;
    AllpassChain<cascadeLength> cascade;
    std::array<AllpassChain<branchLength>, 2> branches;
    ResonantCutFilter cuts;
    DCBlockerOf<BranchSamples> dcBlocker;
    RunGlide allpassGain, loopGain, frozenShare;
    StereoSample returned {};
    TailLatch latch;
    RecentPeak outputPeak;
};

} // namespace halcyne
