// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/PhraseContext.h"

namespace halcyne::ziduraze
{

/** One round of the theme, as Ziduraze plays it. */
struct Phrase
{
    /** No note is further from its place than this. */
    static constexpr double largestOffset = 0.1;

    /** At the ends of a trip it is the theme, fitted to the player. In between it is the best of a few variations. */
    static Phrase compose (const PhraseContext&, int index) noexcept;

    NoteList notes; // in the order of their times, which count from the phrase's start

    /** How late each note is played. Settled once, since a note that moved while it was due would be doubled or lost. */
    std::array<double, NoteList::capacity> timingOffsets {};
};

} // namespace halcyne::ziduraze
