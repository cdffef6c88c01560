// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/Lanes.h"

#include <span>
#include <vector>

namespace halcyne
{

/** The latest samples of one channel, newest first and side by side in memory, as a convolution wants them. */
class SampleHistory
{
public:
    /** Convolutions go eight taps at a time, so their lengths are rounded up and their taps filled up with zeros. */
    static constexpr size_t roundedLength (size_t length) noexcept { return (length + 7) / 8 * 8; }

    void setLength (size_t newLength)
    {
        length = roundedLength (std::max<size_t> (newLength, 1));
        samples.assign (2 * length, 0.0f);
        position = 0;
    }

    void clear() noexcept { std::fill (samples.begin(), samples.end(), 0.0f); }

    forcedinline void push (float sample) noexcept
    {
        position = (position == 0 ? length : position) - 1;
        samples[position] = samples[position + length] = sample; // twice, so that no reader has to wrap around
    }

    /** The sum of each sample times its tap. There must be as many taps as the rounded length. */
    forcedinline float convolve (const float* taps) const noexcept
    {
        using simd::Four, simd::load;
        const float* from = samples.data() + position;
        Four even (0.0f), odd (0.0f);

        for (size_t i = 0; i < length; i += 8)
        {
            even += load (from + i) * load (taps + i);
            odd += load (from + i + 4) * load (taps + i + 4);
        }

        return (even + odd).sum();
    }

private:
    size_t length = 8, position = 0;
    std::vector<float> samples = std::vector<float> (16);
};

/** A short convolution of one channel, computed directly and so without any latency of its own. */
class FirFilter
{
public:
    /** Allocates. */
    void setTaps (std::span<const double> newTaps)
    {
        taps.assign (newTaps.begin(), newTaps.end());
        taps.resize (SampleHistory::roundedLength (std::max<size_t> (taps.size(), 1)));
        history.setLength (taps.size());
    }

    void reset() noexcept { history.clear(); }

    forcedinline float process (float input) noexcept
    {
        history.push (input);
        return history.convolve (taps.data());
    }

private:
    std::vector<float> taps = std::vector<float> (8);
    SampleHistory history;
};

} // namespace halcyne
