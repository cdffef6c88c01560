// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/delays/granular/Grain.h"
#include "engines/delays/granular/GrainRecording.h"

#include <bit>

namespace halcyne
{

/** The grains that play in one direction, and their sum.

    A grain adds a whole leg to the sum as the leg begins. Only one that is so near to either end of the recording that
    the leg isn't there yet goes sample by sample.
*/
class GrainStream
{
public:
    static constexpr int maxGrains = 24;

    /** The grains' sum, and the same with each one weighted by its pan. */
    struct Mix
    {
        StereoSample plain {}, panned {};
    };

    void reset() noexcept { *this = {}; }

    /** Call at the start of each run of a ControlClock that was reset along with it. */
    void startRun() noexcept;

    int getNumSounding() const noexcept { return std::popcount (sounding); }

    /** Where the next grain will be. */
    size_t getFreeSlot() const noexcept { return (size_t) std::countr_one (sounding); }

    /** Null where none is sounding. */
    const Grain* getGrain (size_t slot) const noexcept { return (sounding >> slot & 1) != 0 ? &grains[slot] : nullptr; }

    std::int64_t getTime() const noexcept { return now; }

    /** Frees the slots of the grains that are over. */
    void dropEnded() noexcept;

    /** It sounds from the next advance() on. */
    void start (const Grain::Nature&) noexcept;

    /** Moves on by a sample, which has just been recorded. */
    forcedinline void advance (const GrainRecording& recording, const Grain::Shape& shape) noexcept
    {
        if (const auto due = legsStartingAt[getPlace()] & sounding; due != 0)
            startLegs (due, recording, shape);

        if ((stepping & sounding) != 0)
            addSteps (recording);

        ++now;
    }

    /** At a place in this run that it has advanced over. */
    forcedinline Mix getMix (size_t place) const noexcept
    {
        return { loadStereo (&plain[2 * place]), loadStereo (&panned[2 * place]) };
    }

private:
    using Slots = std::uint32_t;                  // a bit for each
    using Sum = std::array<float, 4 * runLength>; // left and right in turn, of this run and the next

    size_t getPlace() const noexcept { return (size_t) now % ControlClock::interval; }
    void startLegs (Slots, const GrainRecording&, const Grain::Shape&) noexcept;
    void addSteps (const GrainRecording&) noexcept;
    void add (const WideRun&, float pan) noexcept;

    std::array<Grain, maxGrains> grains;
    Slots sounding = 0, stepping = 0;
    std::array<Slots, ControlClock::interval> legsStartingAt {};
    Sum plain {}, panned {};
    std::int64_t now = 0; // samples since the reset
};

} // namespace halcyne
