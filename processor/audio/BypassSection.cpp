// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/BypassSection.h"

namespace halcyne
{

// Delays a copy of the input by the plug-in's latency and crossfades between it and the processed
// signal. Each run needs keepInput() before process(), which fades to and from the copy kept
// there.
void BypassSection::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    line.clear();
    samplesToWait = 0;
}

void BypassSection::keepInput (const float* left, const float* right, int numSamples, int latency) noexcept
{
    std::copy_n (left, numSamples, keptLeft.begin());
    std::copy_n (right, numSamples, keptRight.begin());
    line.process (keptLeft.data(), keptRight.data(), numSamples, latency, sampleRate);
    lastLatency = latency;
}

void BypassSection::process (bool bypassed, float* left, float* right, int numSamples) noexcept
{
    // Asked before wasBypassed changes below, or the end would go unseen.
    if (isEnding (bypassed))
        samplesToWait = lastLatency;

    // With 100 samples to wait and runs of 64, the first run is all input, and the second starts
    // its fade to the patch at sample 36.
    const int waiting = std::min (samplesToWait, numSamples);
    samplesToWait -= waiting;
    wasBypassed = bypassed;

    const auto fade = [&] (float share, int first, int count) {
        if (count > 0)
            inputShare.aim (share).crossfade (left + first, right + first, keptLeft.data() + first, keptRight.data() + first, count);
    };

    fade (1.0f, 0, waiting);
    fade (bypassed ? 1.0f : 0.0f, waiting, numSamples - waiting);
}

} // namespace halcyne
