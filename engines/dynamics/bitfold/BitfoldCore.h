// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/CeilingLimiter.h"
#include "dsp/SharedHistory.h"
#include "dsp/SwitchFade.h"
#include "engines/dynamics/bitfold/BitfoldShaper.h"

namespace halcyne
{

/** Digital destruction in three modes, behind which a limiter that looks 5 ms ahead keeps the worst from the speakers. */
class BitfoldCore
{
public:
    /** The mono mix before and after. Neither is late, so the two make pairs. */
    struct Display
    {
        SharedHistory<2048> input, output;
    };

    void prepare (double sampleRate);
    void reset() noexcept;
    void process (const BitfoldShaper::Settings&, bool isWatched, float* left, float* right, int numSamples) noexcept;

    int getLatencySamples() const noexcept { return limiter.getDelay(); }
    const Display& getDisplay() const noexcept { return display; }

private:
    void shapeAndShow (float* left, float* right, int numSamples) noexcept;

    SwitchFade<BitfoldShaper> shaper;
    CeilingLimiter limiter;
    Display display;
};

} // namespace halcyne
