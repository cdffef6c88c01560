// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/PitchVocoder.h"
#include "dsp/runs/WideRun.h"

namespace halcyne
{

/** The pitch shifter behind a head, which sleeps until it first has something to shift.

    Up to then a PitchVocoder would only delay its input, which a ring does for next to nothing. When it wakes, it is
    told what it has missed and goes on as if it had always run. In each run, read() and then write().
*/
class HeadShifter
{
    static constexpr int quality = 2;

public:
    static constexpr int latency = PitchVocoder::sizeAt (quality);

    void follow (const HeadShifter& left) noexcept { vocoder.follow (left.vocoder); }

    void reset() noexcept
    {
        if (std::exchange (isAwake, false))
            vocoder.reset();

        numRunsSlept = 0;
    }

    /** Like the vocoder's output, this is louder by VocoderSpectrum::gain. */
    MonoRun read() const noexcept
    {
        MonoRun run {};

        if (isAwake)
            std::copy_n (vocoder.getComingOutput(), run.size(), run.begin());
        else if (numRunsSlept >= runsInFrame)
            std::ranges::transform (missedAt (numRunsSlept - runsInFrame), run.begin(), [] (float x) { return x * VocoderSpectrum::gain; });

        return run;
    }

    void write (const MonoRun& run, float ratio) noexcept
    {
        if (! isAwake && ! juce::exactlyEqual (ratio, 1.0f))
            wake();

        if (isAwake)
            feed (run, ratio);
        else
            missed[numRunsSlept++ % missed.size()] = run;
    }

private:
    static constexpr std::uint64_t runsInFrame = latency / runLength, runsInHop = runsInFrame / 4;

    const MonoRun& missedAt (std::uint64_t run) const noexcept { return missed[run % missed.size()]; }
    void feed (MonoRun run, float ratio) noexcept { vocoder.process (run, { .ratio = ratio }); }

    /** The vocoder needs the last whole frame, to measure the phases against, and what has come since. */
    void wake() noexcept
    {
        const auto numNeeded = std::min (numRunsSlept, runsInFrame + numRunsSlept % runsInHop);

        for (auto run = numRunsSlept - numNeeded; run < numRunsSlept; ++run)
            feed (missedAt (run), 1.0f);

        isAwake = true;
    }

    PitchVocoder vocoder { quality };
    std::array<MonoRun, runsInFrame + runsInHop> missed {}; // a ring
    std::uint64_t numRunsSlept = 0;
    bool isAwake = false;
};

} // namespace halcyne
