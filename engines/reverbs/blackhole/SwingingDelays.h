// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/shared/ReverbTools.h"

namespace halcyne
{

/** Delays that glide to their lengths and swing around them, which keeps a reverb's tail from ringing. */
template <size_t count>
class SwingingDelays
{
public:
    using Values = std::array<float, count>;

    struct Motions
    {
        Values lengths {}; // samples
        Values depths {};  // samples to either side
        Values rates {};   // Hz
    };

    /** The swings start at phases of 0..1 after every reset. */
    void prepare (double newSampleRate, const Values& newStartPhases) noexcept
    {
        constexpr double seconds = 1.0 / 48.0;
        sampleRate = (float) newSampleRate;
        startPhases = newStartPhases;
        centres.prepare (seconds, newSampleRate, ControlClock::interval);
        depths.prepare (seconds, newSampleRate, ControlClock::interval);
        reset();
    }

    void reset() noexcept
    {
        resetAll (centres, depths);
        phases = startPhases;
        hasMoved = false;
    }

    /** Call at the start of each run. */
    forcedinline void move (const Motions& motions) noexcept
    {
        const auto sines = moveSines (phases, motions.rates, sampleRate);
        const auto centre = centres.next (All::load (motions.lengths.data())), depth = depths.next (All::load (motions.depths.data()));
        const auto targets = centre + depth * All::load (sines.data());
        starts = std::exchange (hasMoved, true) ? ends : targets;
        ends = targets;
    }

    /** In samples, before the run and at its end. */
    const float* getStarts() const noexcept { return starts.data(); }
    const float* getEnds() const noexcept { return ends.data(); }

private:
    using All = WideFloats<count / 2>;

    GlideOf<All> centres, depths;
    All starts {}, ends {};
    Values startPhases {}, phases {};
    float sampleRate = 48000.0f;
    bool hasMoved = false;
};

} // namespace halcyne
