// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/audio/DelayLine.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

// Delays a stereo block in place through two rings that share one write position, which process()
// carries over from block to block. clear() silences both rings and leaves the position alone, as
// any place in a silent ring will do.
DelayLine::DelayLine (int length) : left ((size_t) length), right ((size_t) length)
{
    jassert (juce::isPowerOfTwo (length));
}

void DelayLine::clear() noexcept
{
    std::fill (left.begin(), left.end(), 0.0f);
    std::fill (right.begin(), right.end(), 0.0f);
}

void DelayLine::process (float* leftData, float* rightData, int numSamples, int delay) noexcept
{
    if (left.empty())
        return;

    // With a power-of-two length the mask also wraps a negative index: for length 8, position 2
    // and distance 5, -3 & 7 gives 5.
    const int mask = getLength() - 1;
    const int distance = juce::jlimit (0, mask, delay);

    for (int i = 0; i < numSamples; ++i)
    {
        const auto write = (size_t) position;
        const auto read = (size_t) ((position - distance) & mask);

        // Writing comes before reading, so a delay of 0 returns the sample just written.
        left[write] = leftData[i];
        right[write] = rightData[i];
        leftData[i] = left[read];
        rightData[i] = right[read];
        position = (position + 1) & mask;
    }
}

} // namespace halcyne
