// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/AlignmentLine.h"
#include "dsp/Fader.h"
#include "plugin/transformer/ProcessContext.h"

namespace halcyne
{

/** What is heard while the plug-in is bypassed: its input, as late as its output would be.

    At the end of a bypass the patch takes just as long to give out what it hears. The input goes on until then, in place
    of a hole and of what the patch's delays still hold from before.
*/
class BypassSection
{
public:
    BypassSection() { inputShare.jumpTo (0.0f); }

    void prepare (double newSampleRate) noexcept;

    /** Call for every run, before the buffer is worked on. */
    void keepInput (const float* left, const float* right, int numSamples, int latency) noexcept;

    /** True when nothing of the processed signal is heard in this run. */
    bool isSettled (bool bypassed) const noexcept { return bypassed && inputShare.restsAt (1.0f); }

    bool isStarting (bool bypassed) const noexcept { return bypassed && ! wasBypassed; }
    bool isEnding (bool bypassed) const noexcept { return ! bypassed && wasBypassed && inputShare.restsAt (1.0f); }

    /** Call after the buffer was worked on. Puts the kept input in its place as far as it is due. */
    void process (bool bypassed, float* left, float* right, int numSamples) noexcept;

private:
    double sampleRate = 48000.0;
    AlignmentLine line { AlignmentLine::longLength };
    std::array<float, maxRunLength> keptLeft {}, keptRight {};
    Fader inputShare;
    int lastLatency = 0, samplesToWait = 0;
    bool wasBypassed = false;
};

} // namespace halcyne
