// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/filters/SynthFilterCoefficients.h"

namespace halcyne
{

/** What one transistor ladder remembers. */
struct LadderState
{
    enum Value
    {
        stage1, // these four and the peak at twice their value
        stage2,
        stage3,
        stage4,
        shaped1, // the first three stages after their tanh
        shaped2,
        shaped3,
        lastStage4,
        lastInput,
        blockerInput,
        blockerOutput,
        drivePeak,
        numValues
    };

    std::array<float, numValues> values {};
};

/** Runs the ladders of many voices side by side.

    One ladder is a chain of ten tanh for each sample, each waiting for the one before. Four registers full of them take
    hardly longer than one.
*/
class LadderBank
{
public:
    LadderBank (TickSpan spanToRender, double sampleRate) noexcept
        : span (spanToRender), blockerPole (1.0f - synthMath::twoPi * 8.0f / (float) sampleRate)
    {
    }

    /** The samples, with room for a whole tick, are filtered in place, by the end of the next finish() at the latest. */
    void add (LadderState& state, const SynthFilterGlide& glide, float* samples) noexcept
    {
        jobs[count++] = { &state, &glide, samples };

        if (count == jobs.size())
            finish();
    }

    void finish() noexcept;

private:
    struct Job
    {
        LadderState* state;
        const SynthFilterGlide* glide;
        float* samples;
    };

    template <typename Register, size_t numRegisters>
    void run() noexcept;
    void runInEights() noexcept;

    const TickSpan span;
    const float blockerPole;
    std::array<Job, 32> jobs;
    size_t count = 0;
};

} // namespace halcyne
