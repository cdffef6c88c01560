// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/sequencer/SequencerState.h"

namespace halcyne
{

/** A number of a sequencer that is changed by dragging it up or down. */
struct SequencerNumber
{
    enum class Kind
    {
        continuous,
        whole,
        choice // whole, and a click steps it
    };

    /** What is being edited. */
    struct Place
    {
        SequencerState& state;
        SequencerLane& lane;
        SequencerStep& step;
    };

    /** The value that a number has when it was dragged so many pixels up. */
    float afterDrag (float start, float pixels) const noexcept;

    Kind kind;
    float lowest, highest, pixelsPerUnit;
    float (*get) (const Place&);
    void (*set) (const Place&, float);

    static const SequencerNumber octave, repeats, chance, swing, gate, rate, direction, quantise, arpStyle, arpOctaves;
};

} // namespace halcyne
