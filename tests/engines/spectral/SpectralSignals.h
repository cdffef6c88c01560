// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tests/support/EngineRunner.h"

#include <gtest/gtest.h>

namespace spectralTests
{
inline constexpr double rate = 48000.0;
inline const signals::Signal noModifier;

using Settings = halcyne::EngineValues;

/** What a new engine makes of a signal. */
inline signals::Signal
play (const char* id, const Settings& settings, const signals::Signal& input, const signals::Signal& modifier = noModifier)
{
    halcyne::EngineRunner runner (id);
    runner.set (settings);
    return runner.process (input, modifier);
}

/** Sines of one level. */
inline signals::Signal tones (const std::vector<double>& frequencies, int numSamples, float level = 0.2f, double sampleRate = rate)
{
    auto sum = signals::silence (numSamples);

    for (const double frequency : frequencies)
    {
        const auto tone = signals::sine (frequency, sampleRate, numSamples, level);

        for (int channel : { 0, 1 })
            sum.addFrom (channel, 0, tone, 0, 0, numSamples);
    }

    return sum;
}

/** The amplitude of a sine in the signal's last samples. */
inline double levelAt (const signals::Signal& signal, double frequency, int length = 9600)
{
    return signals::magnitudeAt (signals::from (signal, signal.getNumSamples() - length), frequency, rate) * 2.0 / length;
}

/** Of the signal's last samples. */
inline float lastRms (const signals::Signal& signal, int length = 9600)
{
    return signals::rms (signals::from (signal, signal.getNumSamples() - length));
}
} // namespace spectralTests
