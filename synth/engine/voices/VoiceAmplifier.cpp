// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/voices/VoiceAmplifier.h"

namespace halcyne
{

using namespace synthMath;

void VoiceAmplifier::prepare (double newSampleRate) noexcept
{
    constexpr double slewSeconds = 0.001; // for the whole way
    sampleRate = newSampleRate;
    // At 48000 Hz this is 1/48 per sample. The inner maximum keeps the step from exceeding 1 at
    // very low rates.
    largestStep = (float) (1.0 / std::max (1.0, slewSeconds * sampleRate));
    fadeStep = (float) (1.0 / std::max (1.0, fadeSeconds * sampleRate));
    reset();
}

void VoiceAmplifier::reset() noexcept
{
    last = {};
    hold = 0.0f;
}

void VoiceAmplifier::start() noexcept
{
    bridge();
    level = fadeOutStep = 0.0f;
    fade = 1.0f;
}

// The held samples sink from full level while the new sound rises from nothing, both over
// fadeSeconds. After silence there is nothing to hold.
void VoiceAmplifier::bridge() noexcept
{
    held = last;
    hold = last != decltype (last) {} ? 1.0f : 0.0f;
    onset = 0.0f;
}

void VoiceAmplifier::fadeOut (double seconds) noexcept
{
    // A larger step is a faster fade, so a later, slower request changes nothing.
    fadeOutStep = std::max (fadeOutStep, (float) (1.0 / std::max (1.0, seconds * sampleRate)));
}

int VoiceAmplifier::computeGains (float* levels, int numSamples, float noteGain) noexcept
{
    const float limit = largestStep, step = fadeStep;
    float slewed = level;

    // Most of the time there is nothing to slew, which can be seen without one sample waiting for the last.
    int numSteep = std::abs (levels[0] - slewed) > limit;

    for (int i = 1; i < numSamples; ++i)
        numSteep += std::abs (levels[i] - levels[i - 1]) > limit;

    // Each sample is limited against the one before it, already limited, so this loop has to run
    // in order.
    for (int i = 0; numSteep > 0 && i < numSamples; ++i)
        levels[i] = slewed = std::min (std::max (levels[i], slewed - limit), slewed + limit);

    // Must be read before the fades and the note's gain are multiplied in, since the next span's
    // slew goes on from the bare envelope level.
    level = levels[numSamples - 1];
    const auto numQuiet =
        isQuiet ? (int) (std::find_if (levels, levels + numSamples, [] (float x) { return x >= quietLevel; }) - levels) : 0;
    // Once a level reaches quietLevel, the count stays 0 until startTick sets the flag again.
    isQuiet = numQuiet == numSamples;

    if (const float from = onset; from < 1.0f)
        for (int i = 0; i < numSamples; ++i)
            levels[i] *= raisedCosine (std::min (from + step * (float) i, 1.0f));

    if (const float from = fade, down = fadeOutStep; down > 0.0f)
        for (int i = 0; i < numSamples; ++i)
            levels[i] *= raisedCosine (std::max (from - down * (float) i, 0.0f));

    onset = std::min (1.0f, onset + step * (float) numSamples);
    fade = std::max (0.0f, fade - fadeOutStep * (float) numSamples);
    juce::FloatVectorOperations::multiply (levels, noteGain, numSamples);
    return numQuiet;
}

// Runs once for each output, so it only reads hold; endSpan moves it on after all of them.
void VoiceAmplifier::finish (size_t output, float* samples, int numSamples) noexcept
{
    if (hold > 0.0f)
        for (int i = 0; i < numSamples; ++i)
            samples[i] += held[output] * raisedCosine (std::max (hold - fadeStep * (float) i, 0.0f));

    last[output] = samples[numSamples - 1];
}

} // namespace halcyne
