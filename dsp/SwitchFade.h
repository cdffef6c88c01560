// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <array>

namespace halcyne
{

/** A processor that can change its structure without a click: its former self runs on for a moment and fades out.

    @code
    filter.setStructure (structure);
    filter->moveTo (cutoff, resonance);
    filter.process (left, right, numSamples);
    @endcode
*/
template <typename Processor>
class SwitchFade
{
public:
    void prepare (double sampleRate)
    {
        constexpr double seconds = 0.01;
        length = juce::roundToInt (seconds * sampleRate);
        current.prepare (sampleRate);
        former = current; // takes the memory now that later copies need
        reset();
    }

    void reset() noexcept
    {
        current.reset();
        remaining = 0;
        hasPlayed = false;
    }

    Processor* operator->() noexcept { return &current; }
    const Processor* operator->() const noexcept { return &current; }
    const Processor& operator*() const noexcept { return current; }

    /** Call before each block: a change has to wait while the last one still fades. Nothing fades before the first block. */
    void setStructure (const typename Processor::Structure& structure) noexcept
    {
        if (remaining > 0 || structure == current.getStructure())
            return;

        if (hasPlayed)
        {
            former = current;
            remaining = length;
        }

        current.setStructure (structure);
    }

    /** Processes both channels in place. */
    void process (float* left, float* right, int numSamples) noexcept
    {
        hasPlayed = true;
        int start = 0;

        for (; start < numSamples && remaining > 0; start += chunkSize)
            processBoth (left + start, right + start, juce::jmin (chunkSize, numSamples - start));

        if (start < numSamples)
            current.process (left + start, right + start, numSamples - start);
    }

private:
    static constexpr int chunkSize = 64;

    void processBoth (float* left, float* right, int numSamples) noexcept
    {
        std::array<float, chunkSize> formerLeft, formerRight;
        std::copy_n (left, numSamples, formerLeft.begin());
        std::copy_n (right, numSamples, formerRight.begin());
        former.process (formerLeft.data(), formerRight.data(), numSamples);
        current.process (left, right, numSamples);

        for (int i = 0; i < numSamples && remaining > 0; ++i, --remaining)
        {
            const float share = (float) remaining / (float) length;
            left[i] += share * (formerLeft[(size_t) i] - left[i]);
            right[i] += share * (formerRight[(size_t) i] - right[i]);
        }
    }

    Processor current, former;
    int length = 480;
    int remaining = 0;
    bool hasPlayed = false;
};

} // namespace halcyne
