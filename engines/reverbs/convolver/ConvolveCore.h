// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Fader.h"
#include "dsp/SharedValue.h"
#include "engines/reverbs/convolver/MultiRateConvolver.h"
#include "plugin/services/HandOver.h"

#include <array>
#include <mutex>

namespace halcyne
{

/** Plays the convolver that was offered last, crossfading from the one before, and feeds its output back into it. */
class ConvolveCore
{
public:
    using Convolver = std::shared_ptr<MultiRateConvolver>;

    void prepare (double sampleRate) noexcept;
    void reset() noexcept;
    void process (float feedback, float* left, float* right, int numSamples) noexcept;

    /** While nothing has been played since a reset, it is heard from the first sample on. Not on the audio thread. */
    void offer (Convolver);

    /** Frees the convolvers that have faded out. Not on the audio thread. */
    void collect();

    bool isOfferWaiting() const noexcept { return handOver.isWaiting(); }

    /** Of the convolver that was offered last. */
    int getLatency() const noexcept { return latency; }

    static constexpr int feedbackDelay = 256; // samples; also the longest run, and the meters' interval

    SharedValue<float> outPeak, outputLevel;

    /** Since the diagnostics were last written. */
    struct Tracking
    {
        SharedValue<juce::uint32> processCalls {};
        SharedValue<float> maxInPeak {}, maxPreConvPeak {}, maxPostConvPeak {};
    };

    mutable Tracking tracking;

private:
    using Run = std::array<std::array<float, feedbackDelay>, 2>;

    void takeOffer() noexcept;
    void processRun (float feedback, float* left, float* right, int numSamples) noexcept;
    void convolve (Run& input, Run& output, int numSamples) noexcept;
    void updateMeters() noexcept;

    HandOver<MultiRateConvolver> handOver;
    std::mutex offeredLock;
    std::vector<Convolver> offered; // keeps the audio thread from being the last to let go of one
    SharedValue<int> latency;

    Convolver playing, fading;
    int fadeLength = 1, fadeLeft = 0;
    bool hasPlayed = false;

    Run feedbackMemory {};
    int position = 0;
    Fader feedbackGain;
    float peak = 0.0f;
};

} // namespace halcyne
