// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "tests/support/EngineRunner.h"

/** What the tests of the delays share. */
namespace echoes
{
using Values = halcyne::EngineValues;

/** What a new engine with these values makes of the input. */
inline signals::Signal
play (const char* id, const Values& values, const signals::Signal& input, double sampleRate = 48000.0, double tempo = 120.0)
{
    halcyne::EngineRunner runner (id, sampleRate);
    runner.context.tempo = tempo;
    runner.set (values);
    return runner.process (input);
}

inline signals::Signal part (const signals::Signal& signal, int start, int length)
{
    auto result = signals::from (signal, start);
    result.setSize (2, length, true);
    return result;
}

/** The signal and then silence, up to a length. */
inline signals::Signal padded (signals::Signal signal, int length)
{
    signal.setSize (2, length, true, true);
    return signal;
}

/** Where a channel is loudest, from a position on. */
inline int loudestAt (const signals::Signal& signal, int channel, int start = 0)
{
    const float* data = signal.getReadPointer (channel);
    return (int) (std::max_element (
                      data + start, data + signal.getNumSamples(), [] (float a, float b) { return std::abs (a) < std::abs (b); })
                  - data);
}

/** The amplitude of a steady tone. */
inline double amplitudeAt (const signals::Signal& signal, double frequency, int channel = 0)
{
    return 2.0 * signals::magnitudeAt (signal, frequency, 48000.0, channel) / signal.getNumSamples();
}
} // namespace echoes
