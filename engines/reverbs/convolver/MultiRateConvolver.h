// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

#include <memory>
#include <vector>

namespace halcyne
{

/** One response, ready to play, with all that it remembers of its input.

    A short one is convolved whole. Of a long one only the first 0.2 s that sound are; the part up to 1 s runs at half the
    rate and the rest at a quarter, where a room has lost its highs anyway. Only the constructor allocates.
*/
class MultiRateConvolver : public std::enable_shared_from_this<MultiRateConvolver>
{
public:
    enum class Rates
    {
        one,
        three
    };

    /** The response has two channels, at the rate at which it will play. */
    MultiRateConvolver (const juce::AudioBuffer<float>& response, double sampleRate, Rates);
    ~MultiRateConvolver();

    int getLatency() const noexcept { return latency; }

    /** By how much louder a steady tone comes out at most. */
    float getHighestGain() const noexcept { return highestGain; }

    void reset() noexcept;
    void process (const float* left, const float* right, float* outLeft, float* outRight, int numSamples) noexcept;

private:
    class Branch;

    const int latency;
    std::vector<std::unique_ptr<Branch>> branches;
    float highestGain = 0.0f;
};

} // namespace halcyne
