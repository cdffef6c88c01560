// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/GlidingDelayLine.h"
#include "dsp/runs/RunExchange.h"

namespace halcyne
{

/** An echo for each side, with cuts in its loop, a cross-feed that turns the two into a ping-pong, and drive on what
    comes out. */
class StereoEchoCore
{
public:
    static constexpr double longestSeconds = 2.0;

    struct Settings
    {
        std::array<double, 2> seconds { 0.5, 0.375 }; // left and right
        std::array<float, 2> feedback { 0.4f, 0.4f }; // 0..1
        float crossFeed = 0.0f;                       // 0..1
        float lowCut = 80.0f, highCut = 12000.0f;     // Hz
        float drive = 0.0f;                           // 0..1
    };

    void prepare (double newSampleRate);
    void reset() noexcept;

    /** Replaces both channels with their echoes. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

private:
    /** Four one-pole low-passes in a row. */
    struct Cascade
    {
        StereoSample process (StereoSample input, float share) noexcept;

        std::array<StereoSample, 4> stages {};
    };

    void aim (const Settings&) noexcept;
    WideRun play (const Settings&) noexcept;
    StereoSample cut (StereoSample delayed) noexcept;
    StereoSample saturate (StereoSample) noexcept;
    void record (const WideRun& input) noexcept;

    double sampleRate = 48000.0;
    RunExchange runs;

    std::array<GlidingDelayLine, 2> lines;
    RampedGlideOf<StereoSample> feedback;
    RampedGlide crossFeed, lowCutShare, loopCutShare, highCutShare, drive, drivenShare;
    float lowCutTarget = 0.0f, highCutTarget = 0.0f;

    Cascade lowCut, highCut;
    WideRun echoes {}; // of this run, before the drive
    StereoSample loopLows {}, lastEcho {}, lastShaped {};
};

} // namespace halcyne
