// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/Harmony.h"

namespace halcyne::ziduraze
{

/** In the order of the parameter's choices. */
enum class Scale
{
    major,
    minor,
    dorian,
    mixolydian,
    majorPentatonic,
    minorPentatonic,
    chromatic
};

struct PitchRange
{
    bool contains (int note) const noexcept { return note >= lowest && note <= highest; }

    int lowest, highest;
};

inline constexpr PitchRange midiRange { 0, 127 }, pianoRange { 21, 108 }, melodyRange { 24, 96 };

/** Where a note may go: to pitches that the player uses, failing those to the scale's, and never across the split
    between a theme's bass and its melody. */
class PitchRules
{
public:
    PitchRules (int keyRoot, Scale, const std::optional<PitchWeights>& styleProfile, std::optional<int> registerSplit) noexcept;

    bool isBass (int note) const noexcept { return note < split; }
    bool mayMove (int from, int to, PitchRange range = midiRange) const noexcept
    {
        return range.contains (to) && isBass (from) == isBass (to);
    }

    /** The new pitch, or the old one where the note may not go there. */
    int moved (int from, int to) const noexcept { return mayMove (from, to) ? to : from; }

    /** The next allowed pitch in a direction, 1 or -1, or the note itself. The split is the caller's to mind. */
    int stepToAllowed (int note, int step) const noexcept;

    /** The nearest allowed pitch on the note's side of the split. */
    int snapToStyle (int note) const noexcept;

    /** Gives new pitches to all the chosen notes, or, where one of them may not go there, to none. */
    template <typename IsChosen, typename NewPitch>
    bool moveTogether (NoteList& notes, PitchRange range, IsChosen&& isChosen, NewPitch&& newPitch) const noexcept
    {
        if (std::ranges::any_of (notes, [&] (auto& note) { return isChosen (note) && ! mayMove (note.note, newPitch (note.note), range); }))
            return false;

        for (auto& note : notes)
            if (isChosen (note))
                note.note = newPitch (note.note);

        return true;
    }

    void transposeAll (NoteList&, int semitones, PitchRange) const noexcept;

    /** Moves a note, and those that begin with it. */
    void transposeChordAt (NoteList&, int index, int semitones) const noexcept;

private:
    std::array<unsigned, 2> allowed {}; // a bit for each pitch class: the player's, and the scale's
    const int split;
};

} // namespace halcyne::ziduraze
