// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/WideRun.h"
#include "dsp/SampleMath.h"

namespace halcyne
{

/** Decides whether FREEZE holds the tail. After a stop, a bypass or an undo there is none, but the switch is still on: then it lets
    the next half second of sound in, and holds that. */
class TailLatch
{
public:
    void prepare (double sampleRate) noexcept
    {
        constexpr double secondsToCatch = 0.5;
        numToCatch = juce::roundToInt (secondsToCatch * sampleRate);
        reset();
    }

    void reset() noexcept { numLeft = numToCatch; }

    /** Call at the start of each run, with the recent peak of the tail. */
    bool holds (bool isFrozen, float tailPeak) noexcept
    {
        constexpr float silence = 0.0001f; // -80 dBFS

        if (! isFrozen)
            numLeft = tailPeak < silence ? numToCatch : 0;

        return isFrozen && numLeft == 0;
    }

    /** Call at its end. */
    void hear (const WideRun& input) noexcept
    {
        constexpr float noiseFloor = 0.001f; // -60 dBFS

        if (numLeft > 0 && samples::peakOf (input.data(), 2 * runLength) > noiseFloor)
            numLeft = std::max (numLeft - (int) runLength, 0);
    }

private:
    int numToCatch = 0, numLeft = 0; // samples
};

} // namespace halcyne
