// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Avx2.h"
#include "dsp/runs/WideRun.h"

namespace halcyne
{

/** A ControlClock for an engine that sees whole runs only, however the blocks cut them, and is not a sample late for it.

    Where the input takes longer than a run to be heard, all of a run's output is known at its start, and its input is not
    needed before its end. Those two stages run with AVX2, as far as what they call is forced inline.
*/
class RunExchange
{
public:
    /** The next sample starts a run. */
    void reset() noexcept { numDone = 0; }

    /** Replaces both channels with the runs that play() returns, and hands what they held to record(). */
    void process (float* left, float* right, int numSamples, auto&& play, auto&& record) noexcept
    {
        process (
            left, right, numSamples, [&] { output = play(); }, [] (size_t, size_t) {}, [&] { record (input); });
    }

    /** For input that is heard at once: render (first, end) sets these samples of the output, when the input has come so far. */
    void process (float* left, float* right, int numSamples, auto&& startRun, auto&& render, auto&& endRun) noexcept
    {
        for (size_t start = 0, count = 0; start < (size_t) numSamples; start += count)
        {
            if (numDone == 0)
                alsoForAvx2 (startRun);

            count = std::min (runLength - numDone, (size_t) numSamples - start);
            take (left + start, right + start, count);
            render (numDone, numDone + count);
            give (left + start, right + start, count);
            numDone = (numDone + count) % runLength;

            if (numDone == 0)
                alsoForAvx2 (endRun);
        }
    }

    WideRun input {}, output {};

private:
    void take (const float* left, const float* right, size_t count) noexcept;
    void give (float* left, float* right, size_t count) const noexcept;

    size_t numDone = 0;
};

} // namespace halcyne
