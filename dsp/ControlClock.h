// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <cmath>

namespace halcyne
{

/** Brings the phase of an LFO back into 0..1. */
inline float wrapPhase (float phase) noexcept
{
    return phase - std::floor (phase);
}

/** Lets an engine work out its slow things, LFOs and coefficients, once for a short run of samples.

    The runs follow the stream of samples and not the blocks, so an engine sounds the same at every block size. What
    has to move smoothly inside a run is a Ramp.
    @code
    clock.run (numSamples, [&] { aimRamps(); }, [&] (int start, int count) { render (left + start, count); });
    @endcode
*/
class ControlClock
{
public:
    static constexpr int interval = 16; // samples

    /** Where an LFO at this rate, in Hz, is one run later. */
    static float movePhase (float phase, float rate, float sampleRate) noexcept
    {
        return wrapPhase (phase + (float) interval * rate / sampleRate);
    }

    /** The next sample starts a run. */
    void reset() noexcept { elapsed = 0; }

    template <typename StartRun, typename Render>
    void run (int numSamples, StartRun&& startRun, Render&& render)
    {
        for (int start = 0; start < numSamples;)
        {
            if (elapsed == 0)
                startRun();

            const int count = std::min (interval - elapsed, numSamples - start);
            render (start, count);
            start += count;
            elapsed = (elapsed + count) % interval;
        }
    }

private:
    int elapsed = 0;
};

/** A value that goes to its target in a straight line, from the start of one run to the start of the next.

    A new one is at its first target at once.
*/
template <typename Value>
class RampOf
{
public:
    /** Call once at the start of each run. */
    void aim (Value newTarget) noexcept
    {
        value = isAimed ? target : newTarget; // not where rounding has led it
        step = (newTarget - value) * (1.0f / (float) ControlClock::interval);
        target = newTarget;
        isAimed = true;
    }

    Value next() noexcept { return value += step; }

private:
    Value value {}, target {}, step {};
    bool isAimed = false;
};

using Ramp = RampOf<float>;

} // namespace halcyne
