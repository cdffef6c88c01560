// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tests/support/EngineRunner.h"

#include <gtest/gtest.h>

/** What the tests of the reverbs share. */
namespace reverbMeasures
{
using Settings = std::vector<std::pair<const char*, float>>;

struct Reverb : halcyne::EngineRunner
{
    Reverb (const char* id, const Settings& settings = {}, double rate = 48000.0) : EngineRunner (id, rate), sampleRate (rate)
    {
        for (const auto& [parameter, value] : settings)
            set (parameter, value);
    }

    int samplesIn (double seconds) const { return (int) (seconds * sampleRate); }
    signals::Signal ring (double seconds) { return process (signals::silence (samplesIn (seconds))); }
    signals::Signal strike (double seconds) { return process (signals::impulse (samplesIn (seconds))); }
    signals::Signal playNoise (double seconds, float level = 0.1f) { return process (signals::noise (samplesIn (seconds), level)); }

    /** A soft burst of many tones around a frequency, which is the same sound at every rate, in both channels. */
    signals::Signal playChord (double frequency, double seconds = 0.2)
    {
        auto chord = signals::silence (samplesIn (seconds));

        for (int i = 0; i < chord.getNumSamples(); ++i)
        {
            const double progress = (double) i / chord.getNumSamples(), pi = juce::MathConstants<double>::pi;
            const double sweep = std::sin (2.0 * pi * frequency * seconds * progress * (0.6 + 0.4 * progress));

            for (int channel : { 0, 1 })
                chord.setSample (channel, i, (float) (0.1 * sweep * juce::square (std::sin (pi * progress))));
        }

        return process (chord);
    }

    /** The level of the next stretch of the tail. */
    float decibelsOfNext (double seconds, int channel = 0)
    {
        return juce::Decibels::gainToDecibels (signals::rms (ring (seconds), channel), -300.0f);
    }

    const double sampleRate;
};

/** The first sample of a channel that can be heard. */
inline int onsetOf (const signals::Signal& signal, int channel = 0)
{
    const auto* samples = signal.getReadPointer (channel);
    return (int) (std::find_if (samples, samples + signal.getNumSamples(), [] (float x) { return std::abs (x) > 1.0e-4f; }) - samples);
}

inline float differenceOfSides (const signals::Signal& signal)
{
    float largest = 0.0f;

    for (int i = 0; i < signal.getNumSamples(); ++i)
        largest = std::max (largest, std::abs (signal.getSample (0, i) - signal.getSample (1, i)));

    return largest;
}
} // namespace reverbMeasures
