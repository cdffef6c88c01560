// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Biquad.h"
#include "dsp/ControlClock.h"
#include "dsp/PreciseStereoSample.h"

#include <span>

namespace halcyne
{

// The exciter has some twenty filters. It takes each through a whole run of its ControlClock, or as much of the run as
// the block holds, before it turns to the next: so a filter stays in the processor's registers. Places beyond that
// length hold numbers that nobody uses.

using ExciterSample = PreciseStereoSample;
using ExciterRun = std::array<ExciterSample, ControlClock::interval>;

/** One number for each sample of a run. */
using RunValues = std::array<float, ControlClock::interval>;

/** A run in single precision, left and right by turns. */
using InterleavedRun = std::array<float, 2 * ControlClock::interval>;

InterleavedRun toInterleaved (const ExciterRun&) noexcept;
ExciterRun toPrecise (const InterleavedRun&) noexcept;

/** A second-order section in direct form I. It remembers only its inputs and outputs, so a high-pass can be swept over
    a loud bass; a Biquad's state would hold the bass times the old coefficients, and crackle at every step. */
class RunFilter
{
public:
    void setCoefficients (const BiquadCoefficients& newCoefficients) noexcept { coefficients = newCoefficients; }
    void reset() noexcept { past = {}; }

    /** The output may be the input. */
    void process (const ExciterRun& input, ExciterRun& output, size_t length) noexcept;

private:
    BiquadCoefficients coefficients;
    std::array<ExciterSample, 4> past {}; // two inputs and two outputs, the newer first
};

/** The next values of a Ramp or a RampedGlide. */
template <typename Moving>
forcedinline RunValues nextValues (Moving& moving, size_t length) noexcept
{
    RunValues values {};

    for (size_t i = 0; i < length; ++i)
        values[i] = moving.next();

    return values;
}

/** The latest runs side by side in memory, to be read later or through a filter. Delays count from the run written last. */
class RunHistory
{
public:
    /** Allocates. */
    void setMaximumDelay (int numSamples);
    int getMaximumDelay() const noexcept { return (int) longest; }

    void reset() noexcept;
    void write (const InterleavedRun&, size_t length) noexcept;

    /** Writes a run, and returns the one that is the maximum delay older. */
    ExciterRun delay (const ExciterRun&, size_t length) noexcept;

    /** Adds the run as it was at each delay, from 0 on, times that delay's tap. */
    void addFiltered (std::span<const float> taps, InterleavedRun& sum) const noexcept;

private:
    std::vector<float> samples;
    size_t longest = 0;
    size_t start = 0, end = 0; // of the last run, in floats
};

} // namespace halcyne
