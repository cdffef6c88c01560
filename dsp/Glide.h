// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/ControlClock.h"

#include <cmath>
#include <numbers>

namespace halcyne
{

/** How much of the way to its target something with this time constant goes in one step of so many samples. */
inline float shareOfWay (double seconds, double sampleRate, int samplesPerStep = 1) noexcept
{
    return (float) -std::expm1 (-samplesPerStep / std::max (seconds * sampleRate, 1.0e-3));
}

/** How far a one-pole low-pass with this cutoff follows its input in one sample. */
inline float shareAtCutoff (double cutoff, double sampleRate) noexcept
{
    return shareOfWay (1.0 / (2.0 * std::numbers::pi * cutoff), sampleRate);
}

/** A value that follows its target smoothly, so that a knob doesn't click. After a reset it is at its first target at
    once: nothing has been heard yet that a jump could break.

    It keeps the distance still to go and not the value, so rounding never stops it short of a large target.
*/
template <typename Value>
class GlideOf
{
public:
    /** Takes the time for 63 % of the way. A glide that moves once in each run of a ControlClock says so in the last
        argument. */
    void prepare (double seconds, double sampleRate, int samplesPerStep = 1) noexcept
    {
        keptShare = 1.0f - shareOfWay (seconds, sampleRate, samplesPerStep);
        reset();
    }

    void reset() noexcept { isStarting = true; }

    /** For what has to set out from a certain value, as a fade-in does. */
    void jumpTo (Value value) noexcept
    {
        target = value;
        distance = {};
        isStarting = false;
    }

    /** Goes one step towards the target and returns where that leads. */
    Value next (Value newTarget) noexcept
    {
        if (isStarting)
            jumpTo (newTarget);

        constexpr float floor = 1.0e-18f; // swallows what is left before it becomes a denormal number
        distance = ((distance + (target - newTarget)) * keptShare + floor) - floor;
        target = newTarget;
        return get();
    }

    /** True when further steps towards this target would change nothing. */
    bool restsAt (Value value) const noexcept { return ! isStarting && target == value && get() == value; }

    /** Where the last step led. */
    Value get() const noexcept { return target + distance; }

private:
    Value target {}, distance {};
    float keptShare = 0.0f;
    bool isStarting = true;
};

using Glide = GlideOf<float>;

/** A Glide for an engine with a ControlClock: it moves once in a run, and goes there in a straight line. */
template <typename Value>
class RampedGlideOf
{
public:
    void prepare (double seconds, double sampleRate) noexcept
    {
        glide.prepare (seconds, sampleRate, ControlClock::interval);
        reset();
    }

    void reset() noexcept
    {
        glide.reset();
        ramp = {};
    }

    /** Call once at the start of each run. */
    void aim (Value target) noexcept { ramp.aim (glide.next (target)); }

    /** Call once for each sample. */
    Value next() noexcept { return ramp.next(); }

    /** Where it will be at the end of the run. */
    Value get() const noexcept { return glide.get(); }

private:
    GlideOf<Value> glide;
    RampOf<Value> ramp;
};

using RampedGlide = RampedGlideOf<float>;

} // namespace halcyne
