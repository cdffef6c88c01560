// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DelayLine.h"

#include <vector>

namespace halcyne
{

/** What is heard while the plug-in is bypassed: its input, as late as its output would be.

    Going from one to the other takes one block.
*/
class BypassSection
{
public:
    BypassSection();

    void prepare();

    /** Call for every block, before the buffer is worked on. */
    void keepInput (const float* left, const float* right, int numSamples, int latency) noexcept;

    /** True when nothing of the processed signal is heard in this block. */
    bool isSettled (bool bypassed) const noexcept { return bypassed && wasBypassed; }

    bool isStarting (bool bypassed) const noexcept { return bypassed && ! wasBypassed; }
    bool isEnding (bool bypassed) const noexcept { return ! bypassed && wasBypassed; }

    /** Call after the buffer was worked on. Puts the kept input in its place as far as it is due. */
    void process (bool bypassed, float* left, float* right, int numSamples) noexcept;

private:
    DelayLine line;
    std::vector<float> keptLeft, keptRight;
    bool wasBypassed = false;
};

} // namespace halcyne
