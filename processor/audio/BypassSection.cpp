// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/BypassSection.h"

namespace halcyne
{

void BypassSection::prepare (double newSampleRate) noexcept
{
    sampleRate = newSampleRate;
    line.clear();
}

void BypassSection::keepInput (const float* left, const float* right, int numSamples, int latency) noexcept
{
    std::copy_n (left, numSamples, keptLeft.begin());
    std::copy_n (right, numSamples, keptRight.begin());
    line.process (keptLeft.data(), keptRight.data(), numSamples, latency, sampleRate);
}

void BypassSection::process (bool bypassed, float* left, float* right, int numSamples) noexcept
{
    inputShare.aim (bypassed ? 1.0f : 0.0f).crossfade (left, right, keptLeft.data(), keptRight.data(), numSamples);
    wasBypassed = bypassed;
}

} // namespace halcyne
