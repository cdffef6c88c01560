// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/sequencer/SequencerState.h"

namespace halcyne
{

/** Where the steps of a sequencer lie, in beats from the place at which its step counter is 0. Playback, the modulation
    lanes and the panel's cursor all ask here.

    Steps come in pairs, and swing moves the second of each. Without a positive step length there is only step 0.
*/
class StepGrid
{
public:
    explicit StepGrid (const SequencerState&) noexcept;

    /** The settings keep triplets to four digits; here they are exact, or they would drift away from the song. */
    double getStepBeats() const noexcept { return stepBeats; }

    double stepStartBeat (int counter) const noexcept;
    int stepIndexAtBeat (double beat) const noexcept;

    /** The start of the first step after this beat. */
    double nextStepBeat (double beat) const noexcept;

    /** A step's repeats share its span evenly. */
    double repeatStartBeat (int counter, int repeat, int repeats) const noexcept;
    double stepGateBeats (int counter, float gateFraction, int repeats) const noexcept;

    /** Counted from the start beat if it is relative, else from the start of the song. */
    int stepIndexAtTime (bool relative, double beat, double startBeat) const noexcept
    {
        return stepIndexAtBeat (relative ? beat - startBeat : beat);
    }

private:
    double spanOf (int counter) const noexcept { return stepStartBeat (counter + 1) - stepStartBeat (counter); }

    double stepBeats, swing, gateScale;
};

/** The row of the tempo divisions that comes closest to a step length, and the step length that is stored for a row. */
int divisionOfStepBeats (float stepBeats) noexcept;
float stepBeatsOfDivision (int division) noexcept;

/** 0..1, in so many levels; with none it is continuous. */
float quantiseStepValue (float value, int levels) noexcept;

/** What a value of the PITCH lane stands for: -12..12 semitones, in so many divisions of the octave. */
float stepValueToSemitones (float value, int divisions) noexcept;

/** Which of a lane's steps a counter selects. The random direction, too, is the same in every pass. */
int stepPositionForDirection (SequencerDirection, int length, int counter, std::uint32_t seed) noexcept;

/** That step, muted lane or not. */
const SequencerStep& findStep (const SequencerLane&, const SequencerState&, int counter) noexcept;

/** The same with its value quantised and its numbers within their ranges. */
SequencerStep resolveStep (const SequencerLane&, const SequencerState&, int counter) noexcept;

} // namespace halcyne
