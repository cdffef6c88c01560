// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

#include <array>
#include <memory>
#include <vector>

namespace halcyne
{

/** Convolves each channel with its side of one response, a fixed 256 samples late.

    The framework's convolver won't do: its transforms allocate, its reset clears megabytes, and it starts without its
    response. Here the response is cut into partitions that grow with their distance from its start (Gardner, "Efficient
    Convolution without Input-Output Delay", 1995), and the work for a large one is spread over the time until it is
    heard. Silence in the response costs next to nothing. Only the constructor allocates.
*/
class PartitionedConvolver
{
public:
    static constexpr int latency = 256;

    /** The response has two channels. */
    explicit PartitionedConvolver (const juce::AudioBuffer<float>& response);
    ~PartitionedConvolver();

    /** Takes the same time for any response. */
    void reset() noexcept;

    forcedinline StereoSample process (StereoSample sample) noexcept
    {
        const auto result = makeStereo (output[0][position], output[1][position]);
        input[0][position] = leftOf (sample);
        input[1][position] = rightOf (sample);

        if (++position == latency)
            tick();

        return result;
    }

private:
    using Chunk = std::array<std::array<float, latency>, 2>;
    class Stage;

    void tick() noexcept;

    std::vector<std::unique_ptr<Stage>> stages;
    Chunk input {}, output {};
    size_t position = 0;
};

} // namespace halcyne
