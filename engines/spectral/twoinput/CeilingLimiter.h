// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Glide.h"

#include <array>

namespace halcyne
{

/** Keeps the wildest results of cross-synthesis below +15 dB. It looks 5 ms ahead, and clips what it still misses. */
class CeilingLimiter
{
public:
    // +15 dB as an amplitude: 10^(15 / 20).
    static constexpr float ceiling = 5.6234f;

    void prepare (double sampleRate) noexcept
    {
        constexpr double lookAheadSeconds = 0.005, releaseSeconds = 0.1;
        // 220 samples at 44.1 kHz. The line's length caps it from about 205 kHz on.
        delay = std::clamp ((int) (sampleRate * lookAheadSeconds), 1, (int) line.size());
        // This time is in samples, hence the rate of 1: a fifth of the delay, so that the gain can
        // fall before the peak leaves the line.
        attack = shareOfWay (delay / 5.0, 1.0);
        release = shareOfWay (releaseSeconds, sampleRate);
        reset();
    }

    void reset() noexcept
    {
        line = {};
        position = 0;
        gain = 1.0f;
    }

    int getDelay() const noexcept { return delay; }

    void process (float* left, float* right, int numSamples) noexcept
    {
        for (int i = 0; i < numSamples; ++i)
        {
            const float peak = std::max (std::abs (left[i]), std::abs (right[i]));
            // The louder channel sets one gain for both, which keeps the stereo balance: a peak of
            // twice the ceiling asks for 0.5.
            const float target = peak > ceiling ? ceiling / peak : 1.0f;
            gain += (target - gain) * (gain > target ? attack : release);

            // The position wraps at the delay, not at the line's end, so the slot holds the sample
            // from that many steps ago.
            const auto delayed = std::exchange (line[(size_t) position], { left[i], right[i] });
            position = position + 1 < delay ? position + 1 : 0;
            left[i] = std::clamp (gain * delayed[0], -ceiling, ceiling);
            right[i] = std::clamp (gain * delayed[1], -ceiling, ceiling);
        }
    }

private:
    std::array<std::array<float, 2>, 1023> line {};
    int delay = 220, position = 0;
    float gain = 1.0f, attack = 1.0f, release = 1.0f;
};

} // namespace halcyne
