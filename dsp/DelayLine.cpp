// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/DelayLine.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

namespace
{
// Wraps at most once, so count must not exceed the ring's size. With size 8, start 6 and count 5,
// two samples go to the end and three to the front.
void copyToRing (std::vector<float>& ring, const float* data, int start, int count) noexcept
{
    const int beforeEnd = juce::jmin (count, (int) ring.size() - start);
    std::copy_n (data, beforeEnd, ring.begin() + start);
    std::copy_n (data + beforeEnd, count - beforeEnd, ring.begin());
}

void copyFromRing (const std::vector<float>& ring, float* data, int start, int count) noexcept
{
    const int beforeEnd = juce::jmin (count, (int) ring.size() - start);
    std::copy_n (ring.begin() + start, beforeEnd, data);
    std::copy_n (ring.begin(), count - beforeEnd, data + beforeEnd);
}
} // namespace

DelayLine::DelayLine (int length) : left ((size_t) length), right ((size_t) length)
{
    jassert (juce::isPowerOfTwo (length));
}

void DelayLine::process (float* leftData, float* rightData, int numSamples, int delay) noexcept
{
    if (left.empty())
        return;

    const int length = getLength();
    // Staying below the length leaves room for at least one sample per pass, so the loop always
    // moves on.
    const int distance = juce::jlimit (0, length - 1, delay);

    for (int done = 0; done < numSamples;)
    {
        // As many samples as fit in front of the oldest one that is still needed.
        const int count = juce::jmin (numSamples - done, length - distance);
        // clear() leaves old samples in the ring, so what was read from before it is muted: at
        // distance 100 with 30 written, the first 70.
        const int numSilent = juce::jlimit (0, count, distance - numWritten);

        for (auto& [line, data] : { std::pair { &left, leftData + done }, { &right, rightData + done } })
        {
            // Storing comes first because the read overwrites data in place, and a delay shorter
            // than the run needs samples from this same run.
            copyToRing (*line, data, position, count);

            if (distance > 0)
                copyFromRing (*line, data, (position - distance) & (length - 1), count);

            std::fill_n (data, numSilent, 0.0f);
        }

        numWritten = juce::jmin (length, numWritten + count);
        position = (position + count) & (length - 1);
        done += count;
    }
}

} // namespace halcyne
