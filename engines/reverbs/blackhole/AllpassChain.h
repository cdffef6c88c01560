// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Allpass.h"
#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

/** Stereo all-passes in a row, from the shortest to the longest, for a feedback loop that goes round in every sample.

    With gain g, an all-pass gives 1 - g * g times its delayed sample, and -g times its input. So all that are longer than
    a run give an echo that is known at its start, and a known share of their input; their lines catch up at its end.
    Only the short ones go sample by sample.
*/
template <size_t length>
class AllpassChain
{
public:
    void setMaximumDelays (const int* longest)
    {
        for (size_t i = 0; i < length; ++i)
            lines[i].setMaximumDelay (longest[i]);
    }

    void reset() noexcept { resetEach (lines); }

    /** The delays go from their starts to their ends in this run, in samples. */
    forcedinline void startRun (const float* starts, const float* ends, const WideRun& newGains) noexcept
    {
        constexpr float shortBelow = runLength + 1;
        gains = newGains;
        numShort = 0;

        for (size_t i = 0; i < length; ++i)
        {
            delays[i] = starts[i];
            steps[i] = (ends[i] - starts[i]) / (float) runLength;
            numShort = std::min (starts[i], ends[i]) < shortBelow ? i + 1 : numShort;
        }

        for (size_t i = numShort; i < length; ++i)
            delayed[i] = lines[i].readCubic (delays[i], steps[i]);

        WideRun sum (0.0f), share (1.0f);

        for (size_t i = numShort; i < length; ++i)
        {
            sum = delayed[i] - sum * gains;
            share = share * -gains;
        }

        echoes = sum * (1.0f - gains * gains);
        directShares = share;
    }

    forcedinline StereoSample process (size_t index, StereoSample sample) noexcept
    {
        constexpr float shortest = 2.0f;

        for (size_t i = 0; i < numShort; ++i)
        {
            SampleOfRun place { lines[i], index };
            sample = passAll (place, sample, lines[i].readCubicAt (index, std::max (delays[i] += steps[i], shortest)), gains.at (index));
        }

        inputs.set (index, sample);
        return echoes.at (index) + sample * directShares.at (index);
    }

    forcedinline void endRun() noexcept
    {
        auto run = inputs;

        for (size_t i = 0; i < numShort; ++i)
            lines[i].advance();

        for (size_t i = numShort; i < length; ++i)
            run = passAll (lines[i], run, delayed[i], gains);
    }

private:
    struct SampleOfRun
    {
        forcedinline void write (StereoSample sample) noexcept { line.put (index, sample); }

        RunLine& line;
        size_t index;
    };

    std::array<RunLine, length> lines;
    std::array<float, length> delays {}, steps {};
    size_t numShort = 0;
    WideRun gains {};

    // Of the long ones.
    LineRuns<length> delayed {};
    WideRun inputs {}, echoes {}, directShares {};
};

} // namespace halcyne
