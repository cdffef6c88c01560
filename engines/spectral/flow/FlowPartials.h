// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"
#include "dsp/RealFft.h"

#include <array>
#include <random>
#include <span>

namespace halcyne
{

/** Flow's frames, and the chance that it plays them with. */
namespace flow
{
inline constexpr int order = 13, frameSize = 1 << order, hopSize = frameSize / 4, numBins = frameSize / 2 + 1;

using Magnitudes = std::array<float, numBins>;
using StereoMagnitudes = std::array<Magnitudes, 2>;

/** Random phases for both channels: equal at a width of 0, independent at 1. */
class PhaseDice
{
public:
    struct Throw
    {
        float left, rightOffset; // radians
    };

    Throw next (float width) noexcept
    {
        constexpr float pi = juce::MathConstants<float>::pi, radiansPerCount = 2.0f * pi / 4294967295.0f;
        const float left = (float) (juce::uint32) generator() * radiansPerCount;
        return { left, ((float) (juce::uint32) generator() * radiansPerCount - pi) * width };
    }

private:
    std::mt19937 generator { 0x9e3779b9 };
};
} // namespace flow

/** Flow's MELODIC mode: follows the peaks of the held spectrum from hop to hop and plays them as sine waves, which keeps the
    pitch that random phases would wash away. */
class FlowPartials
{
public:
    void prepare (double sampleRate) noexcept;
    void reset() noexcept;

    /** Once in each hop that was analysed. Partials without a peak fade by the decay, a factor. */
    void track (const flow::StereoMagnitudes& held, float decay, float width, flow::PhaseDice&) noexcept;

    /** Clears the bins that partials stand for; what is left is the residual. */
    void removeFrom (flow::Magnitudes&) const noexcept;

    /** For every sample, also while the partials aren't wanted: they fade out then, and wait. */
    void addTo (float* left, float* right, int numSamples, bool areWanted) noexcept;

private:
    static constexpr size_t maxPartials = 128, maxPeaks = 1024;
    static constexpr int runLength = 64; // samples that are made at once

    struct Tone
    {
        float frequency = 0.0f;
        std::array<float, 2> amplitudes {};

        float getSum() const noexcept { return amplitudes[0] + amplitudes[1]; }
        bool isAudible() const noexcept;
    };

    struct FlowPartialTrack
    {
        Tone now, target; // the target is reached at the next hop
        double phase = 0.0;
        Bin rightTurn { 1.0f, 0.0f }; // from the left channel's phase to the right one's
        bool isActive = false, hasPeak = false;
    };

    struct Peak : Tone
    {
        bool isClaimed = false;
    };

    std::span<Peak> findPeaks (const flow::StereoMagnitudes&) noexcept;
    static void continueTrack (FlowPartialTrack&, std::span<Peak>, float decay) noexcept;
    void startTracks (std::span<const Peak>, float width, flow::PhaseDice&) noexcept;
    FlowPartialTrack* findFreeTrack (const Peak&) noexcept;
    void renderRun() noexcept;
    void renderTrack (FlowPartialTrack&, float shareOfRamp) noexcept;

    float sampleRate = 44100.0f;
    std::array<FlowPartialTrack, maxPartials> tracks;
    std::array<Peak, maxPeaks> peaks;
    std::array<float, maxPartials> pendingFrequencies {}; // seen once; a peak becomes a partial the second time
    size_t numPending = 0;

    std::array<std::array<float, runLength>, 2> run {};
    int positionInRun = 0, runsUntilTarget = 1;
    Glide level;
};

} // namespace halcyne
