// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/transformer/ProcessContext.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

/** Lets a processor change its structure without a click: its former self runs on for a moment and fades out.

    @code
    if (! fade.isActive() && structure != filter.getStructure())
    {
        fade.start (filter);
        filter.setStructure (structure);
    }

    filter.process (output.left, output.right, output.numSamples);
    fade.process (context, output);
    @endcode
*/
template <typename Processor>
class SwitchFade
{
public:
    /** Call with the prepared processor: its copy takes the memory now that later copies need. */
    void prepare (double sampleRate, const Processor& processor)
    {
        constexpr double seconds = 0.01;
        length = juce::roundToInt (seconds * sampleRate);
        former = processor;
        reset();
    }

    void reset() noexcept
    {
        remaining = 0;
        hasPlayed = false;
    }

    bool isActive() const noexcept { return remaining > 0; }

    /** Call with the processor as it sounds now, before it changes. Nothing fades before the first block. */
    void start (const Processor& processor) noexcept
    {
        if (! hasPlayed)
            return;

        former = processor;
        remaining = length;
    }

    /** Call when the output holds what the changed processor made of the input. */
    void process (const ProcessContext& context, EngineOutput& output) noexcept
    {
        hasPlayed = true;

        for (int start = 0; start < output.numSamples && isActive(); start += chunkSize)
            mixChunk (context, output, start, juce::jmin (chunkSize, output.numSamples - start));
    }

private:
    static constexpr int chunkSize = 64;

    void mixChunk (const ProcessContext& context, EngineOutput& output, int start, int numSamples) noexcept
    {
        std::array<float, chunkSize> left, right;
        std::copy_n (context.inputLeft + start, numSamples, left.begin());
        std::copy_n (context.inputRight + start, numSamples, right.begin());
        former.process (left.data(), right.data(), numSamples);

        for (int i = 0; i < numSamples && remaining > 0; ++i, --remaining)
        {
            const float share = (float) remaining / (float) length;
            output.left[start + i] += share * (left[(size_t) i] - output.left[start + i]);
            output.right[start + i] += share * (right[(size_t) i] - output.right[start + i]);
        }
    }

    Processor former;
    int length = 480;
    int remaining = 0;
    bool hasPlayed = false;
};

} // namespace halcyne
