// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/SeamSmoother.h"

#include "dsp/SampleMath.h"

namespace halcyne
{

// Fades from the last sample before a seam into the new signal over 5 ms. Each block leaves its
// last sample and peak for the next, so blocks have to come in order and hold at least one sample.
void SeamSmoother::prepare (double sampleRate) noexcept
{
    constexpr double seconds = 0.005;
    length = juce::jmax (1, (int) (seconds * sampleRate));
    remaining = 0;
    lastPeak = 0.0f;
}

void SeamSmoother::process (bool isSeam, float* left, float* right, int numSamples) noexcept
{
    constexpr float nearlySilent = 0.01f;

    if (isSeam && lastPeak > nearlySilent)
    {
        held = last;
        remaining = length;
    }

    const int numFading = juce::jmin (remaining, numSamples);

    for (int i = 0; i < numFading; ++i)
    {
        // Starts at 1, so the first sample equals the held one.
        const float share = (float) (remaining - i) / (float) length;
        left[i] += (held[0] - left[i]) * share;
        right[i] += (held[1] - right[i]) * share;
    }

    remaining -= numFading;
    // Taken after the fade, so a seam during a fade goes on from what was heard.
    last = { left[numSamples - 1], right[numSamples - 1] };
    lastPeak = juce::jmax (samples::peakOf (left, numSamples), samples::peakOf (right, numSamples));
}

} // namespace halcyne
