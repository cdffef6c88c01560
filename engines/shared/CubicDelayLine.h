// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <algorithm>
#include <vector>

namespace halcyne
{

/** The value at t, 0..1, on a smooth curve between y0 and y1; the other two are their outer neighbours. */
inline float interpolateCubic (float before, float y0, float y1, float after, float t) noexcept
{
    const float c1 = 0.5f * (y1 - before);
    const float c2 = before - 2.5f * y0 + 2.0f * y1 - 0.5f * after;
    const float c3 = 0.5f * (after - before) + 1.5f * (y0 - y1);
    return ((c3 * t + c2) * t + c1) * t + y0;
}

/** One channel of delay that is read between its samples, for everything that moves or detunes a signal. */
class CubicDelayLine
{
public:
    /** Makes room for delays up to this many samples, and silence. */
    void setMaximumDelay (int numSamples)
    {
        buffer.assign ((size_t) juce::nextPowerOfTwo (numSamples + neighbours), 0.0f);
        mask = (int) buffer.size() - 1;
        position = 0;
    }

    void clear() noexcept { std::fill (buffer.begin(), buffer.end(), 0.0f); }

    void write (float sample) noexcept
    {
        position = (position + 1) & mask;
        buffer[(size_t) position] = sample;
    }

    /** The sample written so long ago; 0 is the last one. The curve needs a newer neighbour, so delays below 1 read
        as 1. */
    float read (float delay) const noexcept
    {
        delay = std::clamp (delay, 1.0f, (float) (mask + 1 - neighbours));
        const int whole = (int) delay;
        const auto at = [this] (int samplesAgo) { return buffer[(size_t) ((position - samplesAgo) & mask)]; };
        return interpolateCubic (at (whole - 1), at (whole), at (whole + 1), at (whole + 2), delay - (float) whole);
    }

private:
    static constexpr int neighbours = 3;

    std::vector<float> buffer;
    int mask = 0;
    int position = 0;
};

} // namespace halcyne
