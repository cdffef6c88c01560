// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/sequencer/NoteTracker.h"
#include "modulation/sequencer/SequencerState.h"

namespace halcyne
{

/** A host's position may be off by less than this, either way, without a step being lost or played twice. */
inline constexpr double largestBeatGap = 0.25;

/** Turns the tracker's keys into the notes of the beats [from, to), in the order of time; of a start and an end on one
    beat the start comes first. Each key follows the lanes, or with an arpeggiator style the chord does, note by note. */
void advanceStepSequencer (NoteTracker&, const SequencerState&, double from, double to, NoteCallbacks&) noexcept;

/** Plays the same beats with a copy of the tracker, unheard, and returns the first one from the floor on at which
    something happens. The copy draws the same random numbers as the original is going to. */
std::optional<double> advanceSequencerToNextEvent (NoteTracker copy, const SequencerState&, double from, double to, double floor) noexcept;

} // namespace halcyne
