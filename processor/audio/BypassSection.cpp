// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/BypassSection.h"

#include "processor/audio/LatencyLines.h"
#include "processor/audio/LayerRenderer.h"

namespace halcyne
{

BypassSection::BypassSection()
    : line (LatencyLines::longLength), keptLeft ((size_t) LayerRenderer::maxRun), keptRight ((size_t) LayerRenderer::maxRun)
{
}

void BypassSection::prepare()
{
    line.clear();
}

void BypassSection::keepInput (const float* left, const float* right, int numSamples, int latency) noexcept
{
    std::copy_n (left, numSamples, keptLeft.begin());
    std::copy_n (right, numSamples, keptRight.begin());
    samples::clearNonFinite (keptLeft.data(), numSamples);
    samples::clearNonFinite (keptRight.data(), numSamples);
    line.process (keptLeft.data(), keptRight.data(), numSamples, latency);
}

void BypassSection::process (bool bypassed, float* left, float* right, int numSamples) noexcept
{
    if (bypassed != wasBypassed)
    {
        const float start = wasBypassed ? 1.0f : 0.0f;
        const float step = (bypassed ? 1.0f : -1.0f) / (float) numSamples;

        for (int i = 0; i < numSamples; ++i)
        {
            const float share = start + step * (float) (i + 1);
            left[i] += (keptLeft[(size_t) i] - left[i]) * share;
            right[i] += (keptRight[(size_t) i] - right[i]) * share;
        }
    }
    else if (bypassed)
    {
        std::copy_n (keptLeft.begin(), numSamples, left);
        std::copy_n (keptRight.begin(), numSamples, right);
    }

    wasBypassed = bypassed;
}

} // namespace halcyne
