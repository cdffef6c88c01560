// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/filters/SynthFilterCoefficients.h"

namespace halcyne
{

/** The two high-passes at 18 Hz behind a voice's mixer, for many voices side by side: in one alone each sample waits for
    the last. */
class RumbleFilterBank
{
public:
    /** What each of the two takes away. */
    using State = std::array<float, 2>;

    RumbleFilterBank (TickSpan span, double sampleRate) noexcept : numSamples (span.length), share (onePoleShare (18.0, sampleRate)) {}

    /** The samples are filtered in place, by the end of the next finish() at the latest. */
    void add (State& state, TickSamples& samples) noexcept
    {
        jobs[count++] = { &state, samples.data() };

        if (count == jobs.size())
            finish();
    }

    void finish() noexcept;

private:
    struct Job
    {
        State* state;
        float* samples;
    };

    template <size_t numRegisters>
    void run() noexcept;

    const int numSamples;
    const float share;
    std::array<Job, 8> jobs;
    size_t count = 0;
};

} // namespace halcyne
