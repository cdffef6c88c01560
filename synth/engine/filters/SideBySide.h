// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/runs/Lanes.h"
#include "synth/engine/SynthBasics.h"

#include <span>

namespace halcyne
{

/** The samples of a bank's jobs during one span, turned so that each job has a lane.

    A job's `samples` must have room for a whole tick. Lanes without a job repeat the first one.
*/
template <typename Lanes, typename Job>
class SideBySide
{
public:
    forcedinline SideBySide (std::span<const Job> jobsToRead, int length) noexcept : jobs (jobsToRead), numSamples ((size_t) length)
    {
        for (size_t lane = 0; lane < Lanes::width; lane += 4)
            turn<true> (lane);
    }

    forcedinline Lanes get (int sample) const noexcept { return Lanes::load (samples[sample]); }
    forcedinline void set (int sample, const Lanes& values) noexcept { values.store (samples[sample]); }

    forcedinline void writeBack() noexcept
    {
        for (size_t lane = 0; lane < jobs.size(); lane += 4)
            turn<false> (lane);
    }

    /** One value of each job. */
    template <typename Find>
    forcedinline Lanes gather (Find&& find) const noexcept
    {
        alignas (Lanes) float values[Lanes::width];

        for (size_t lane = 0; lane < Lanes::width; ++lane)
            values[lane] = find (jobAt (lane));

        return Lanes::load (values);
    }

    /** The way back: find gives a reference. */
    template <typename Find>
    forcedinline void scatter (const Lanes& lanes, Find&& find) const noexcept
    {
        alignas (Lanes) float values[Lanes::width];
        lanes.store (values);

        for (size_t lane = 0; lane < jobs.size(); ++lane)
            find (jobs[lane]) = values[lane];
    }

private:
    forcedinline const Job& jobAt (size_t lane) const noexcept { return jobs[lane < jobs.size() ? lane : 0]; }

    /** Four jobs from this one on, four samples at a time. */
    template <bool intoLanes>
    forcedinline void turn (size_t lane) noexcept
    {
        float* const own[] { jobAt (lane).samples, jobAt (lane + 1).samples, jobAt (lane + 2).samples, jobAt (lane + 3).samples };

        for (size_t i = 0, end = numSamples; i < end; i += 4)
        {
            std::array<simd::Four, 4> square;

            for (size_t row = 0; row < 4; ++row)
                std::memcpy (&square[row].value, intoLanes ? own[row] + i : samples[i + row] + lane, sizeof (simd::Four));

            simd::transpose (square);

            for (size_t row = 0; row < 4; ++row)
                std::memcpy (intoLanes ? samples[i + row] + lane : own[row] + i, &square[row].value, sizeof (simd::Four));
        }
    }

    const std::span<const Job> jobs;
    const size_t numSamples;
    alignas (Lanes) float samples[SynthTick::length][Lanes::width];
};

} // namespace halcyne
