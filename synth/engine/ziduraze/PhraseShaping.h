// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/PhraseContext.h"

/** The stages that fit a phrase to the player, to its place in the trip and to the chords. Each wants at least one note. */
namespace halcyne::ziduraze
{

/** Moves it by octaves to where the player plays, and if asked some of the way to the player's loudness. */
void followRegister (NoteList&, const PhraseContext&, bool blendVelocity) noexcept;

/** Leads into a late first note and bridges long rests, by steps. Leaves the notes in the order of their times. */
void fillGaps (NoteList&, const PhraseContext&, PhraseRandom&) noexcept;

/** The middle of a trip is higher, louder and fuller than its ends. The notes are in the order of their times. */
void shapeArc (NoteList&, const PhraseContext&, int phraseIndex) noexcept;

/** Moves notes on strong beats to the chord of their bar. */
void landOnChords (NoteList&, const PhraseContext&, PhraseRandom&) noexcept;

/** Adds one or two chord tones under the melody on strong beats. */
void voiceChords (NoteList&, const PhraseContext&, PhraseRandom&) noexcept;

} // namespace halcyne::ziduraze
