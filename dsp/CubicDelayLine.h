// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StereoSample.h"

#include <algorithm>
#include <vector>

namespace halcyne
{

/** The value at t, 0..1, on a smooth curve between y0 and y1; the other two are their outer neighbours. */
template <typename Sample, typename Position>
forcedinline Sample interpolateCubic (Sample before, Sample y0, Sample y1, Sample after, Position t) noexcept
{
    const Sample c1 = (y1 - before) * 0.5f;
    const Sample c3 = (after - before) * 0.5f + (y0 - y1) * 1.5f;
    const Sample c2 = y1 - y0 - c1 - c3;
    return ((c3 * t + c2) * t + c1) * t + y0;
}

/** A delay that is read between its samples, for everything that moves or detunes a signal. */
class CubicDelayLine
{
public:
    /** Makes room for delays up to this many samples, and silence. */
    void setMaximumDelay (int numSamples)
    {
        const int length = juce::nextPowerOfTwo (numSamples + neighbours);
        buffer.assign ((size_t) (length + neighbours), 0.0f);
        mask = length - 1;
        position = 0;
    }

    void clear() noexcept { std::fill (buffer.begin(), buffer.end(), 0.0f); }

    void write (float sample) noexcept
    {
        position = (position + 1) & mask;
        buffer[(size_t) position] = sample;

        if (position < neighbours)
            buffer[(size_t) (position + mask + 1)] = sample;
    }

    /** Samples from the oldest on, and how far behind the third one the wanted place is. */
    struct Place
    {
        const float* neighbours;
        float t;
    };

    Place find (float delay) const noexcept
    {
        delay = std::clamp (delay, 1.0f, (float) (mask + 1 - neighbours));
        const int whole = (int) delay;
        return { buffer.data() + ((position - whole - 2) & mask), delay - (float) whole };
    }

    /** The sample written so long ago; 0 is the last one. The curve needs a newer neighbour, so delays below 1 read
        as 1. */
    float read (float delay) const noexcept
    {
        const auto [from, t] = find (delay);
        return interpolateCubic (from[3], from[2], from[1], from[0], t);
    }

private:
    static constexpr int neighbours = 3;

    // The buffer's start follows once more at its end, so that neighbours are never apart.
    std::vector<float> buffer = std::vector<float> (2 * neighbours + 1);
    int mask = neighbours;
    int position = 0;
};

/** Two channels that are read at places of their own. */
class SplitDelayLine
{
public:
    void setMaximumDelay (int numSamples)
    {
        left.setMaximumDelay (numSamples);
        right.setMaximumDelay (numSamples);
    }

    void clear() noexcept
    {
        left.clear();
        right.clear();
    }

    void write (StereoSample sample) noexcept
    {
        left.write (leftOf (sample));
        right.write (rightOf (sample));
    }

    StereoSample read (float leftDelay, float rightDelay) const noexcept
    {
        const auto l = left.find (leftDelay), r = right.find (rightDelay);
        const auto at = [&] (int i) { return makeStereo (l.neighbours[i], r.neighbours[i]); };
        return interpolateCubic (at (3), at (2), at (1), at (0), makeStereo (l.t, r.t));
    }

private:
    CubicDelayLine left, right;
};

} // namespace halcyne
