// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/PhraseContext.h"

namespace halcyne::ziduraze
{

/** Takes a phrase away from its theme by chance. The amount, 0..1, says how far. */
class PhraseVariation
{
public:
    PhraseVariation (NoteList& phrase, const PhraseContext& c, PhraseRandom& r, double amountToUse) noexcept
        : notes (phrase), context (c), random (r), amount (amountToUse), half (0.5 * c.theme.length)
    {
    }

    /** Up to twice: half of the phrase is stepped or inverted, or all of it changes its octave. */
    void movePitches() noexcept;

    /** It may swell, fade, drop in its second half, or have its accent elsewhere. */
    void varyDynamics() noexcept;

    /** Changes single notes. They are no longer in the order of their times afterwards. */
    void editNotes() noexcept;

private:
    void stepHalf (bool second) noexcept;
    void invertHalf (bool second) noexcept;
    void moveAccent() noexcept;
    PitchRange octaveRange() const noexcept;

    void toNeighbour (int index) noexcept;
    void toOctave (int index) noexcept;
    void swapWithNext (int index) noexcept;
    void shiftInTime (int index) noexcept;
    void splitInTwo (int index) noexcept;
    void leaveOut (int index) noexcept;
    void changeVelocity (int index) noexcept;

    NoteList& notes;
    const PhraseContext& context;
    PhraseRandom& random;
    const double amount, half;
};

} // namespace halcyne::ziduraze
