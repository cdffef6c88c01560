// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/granular/GrainStream.h"

namespace halcyne
{

namespace
{
// Plays grains by adding them to a sum that covers this run and the next. Slots are bits in masks,
// which this helper visits from the lowest up. A leg may begin at any place in a run and so reach
// into the next; startRun() moves that part to the front and clears the rest. startLegs() adds
// whole legs, while addSteps() serves the grains whose leg can't be read ahead.
forcedinline void forEachSlot (std::uint32_t slots, auto&& function) noexcept
{
    for (; slots != 0; slots &= slots - 1)
        function ((size_t) std::countr_zero (slots));
}
} // namespace

void GrainStream::startRun() noexcept
{
    for (auto* sum : { &plain, &panned })
    {
        const auto nextRun = sum->begin() + 2 * runLength;
        std::copy (nextRun, sum->end(), sum->begin());
        std::fill (nextRun, sum->end(), 0.0f);
    }

    dropEnded();
}

void GrainStream::dropEnded() noexcept
{
    // The mask is passed by value, so bits can be cleared while it is walked.
    forEachSlot (sounding, [this] (size_t slot) {
        if (grains[slot].hasEnded (now))
            sounding &= ~(1u << slot);
    });
}

void GrainStream::start (const Grain::Nature& nature) noexcept
{
    const size_t slot = getFreeSlot();
    grains[slot].start (nature, now);
    sounding |= 1u << slot;

    // The slot's former grain may have begun its legs at another place, where the new one would
    // otherwise start extra legs.
    for (auto& slots : legsStartingAt)
        slots &= ~(1u << slot);

    // Legs last one interval, so each later leg falls due at this same place.
    legsStartingAt[getPlace()] |= 1u << slot;
}

forcedinline void GrainStream::add (const WideRun& leg, float pan) noexcept
{
    const auto addTo = [first = 2 * getPlace()] (Sum& sum, const WideRun& run) { (WideRun::load (&sum[first]) + run).store (&sum[first]); };
    addTo (plain, leg);
    addTo (panned, leg * pan);
}

void GrainStream::startLegs (Slots due, const GrainRecording& recording, const Grain::Shape& shape) noexcept
{
    // Whether a grain must go by single samples is decided anew for each leg.
    stepping &= ~due;

    forEachSlot (due, [&] (size_t slot) {
        auto& grain = grains[slot];

        if (grain.hasEnded (now))
            return;

        grain.startLeg (shape, now);
        const double first = grain.getDistance (0), last = grain.getDistance (ControlClock::interval - 1);

        if (recording.holdsRun (first, last))
            add (grain.shapeLeg (recording.readAhead (first, last)), grain.getNature().pan);
        else
            stepping |= 1u << slot;
    });
}

void GrainStream::addSteps (const GrainRecording& recording) noexcept
{
    Mix mix;

    // A grain that ends within a run keeps its bit until dropEnded(), hence the check.
    forEachSlot (stepping & sounding, [&] (size_t slot) {
        if (const auto& grain = grains[slot]; ! grain.hasEnded (now))
        {
            const int step = grain.getStep (now);
            const auto sample = recording.read (grain.getDistance (step)) * grain.getLevel (step);
            mix.plain += sample;
            mix.panned += sample * grain.getNature().pan;
        }
    });

    for (size_t side = 0, first = 2 * getPlace(); side < 2; ++side)
    {
        plain[first + side] += mix.plain.get (side);
        panned[first + side] += mix.panned.get (side);
    }
}

} // namespace halcyne
