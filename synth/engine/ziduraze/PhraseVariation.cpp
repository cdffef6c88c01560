// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/PhraseVariation.h"

namespace halcyne::ziduraze
{

void PhraseVariation::movePitches() noexcept
{
    // The two draws are independent. At an amount of 0.6 the first move has a chance of 60 % and
    // the second one of 30 %, and at 0 there is none.
    int numMoves = amount > random.unit() ? 1 : 0;
    numMoves += 0.5 * amount > random.unit() ? 1 : 0;

    for (int move = 0; move < numMoves; ++move)
    {
        const int kind = random.below (3);
        // The half is drawn even when an octave move ignores it. Each draw has its own statement,
        // as their order decides what a seed gives.
        const bool secondHalf = random.bit();

        if (kind == 0)
            stepHalf (secondHalf);
        else if (kind == 1)
            invertHalf (secondHalf);
        else
            context.pitches.transposeAll (notes, 12 * random.direction(), octaveRange());
    }
}

void PhraseVariation::stepHalf (bool second) noexcept
{
    // Both are drawn once for the whole half, so its notes move the same way by the same number of
    // steps.
    const int numSteps = random.bit() ? 2 : 1, direction = random.direction();

    // Notes of the other half fail the loop's condition at once. A note that can't cross the split
    // stays, while the rest still move.
    for (auto& note : notes)
        for (int step = 0; step < numSteps && (note.time >= half) == second; ++step)
            note.note = context.pitches.moved (note.note, context.pitches.stepToAllowed (note.note, direction));
}

void PhraseVariation::invertHalf (bool second) noexcept
{
    std::optional<int> axis;

    for (auto& note : notes)
    {
        if ((note.time >= half) == second)
        {
            // The first note of the half in the list becomes the axis and keeps its pitch. Around
            // 60, a 64 becomes 56. The mirrored pitch is not checked against the allowed ones
            // here.
            axis = axis.value_or (note.note);
            note.note = context.pitches.moved (note.note, std::clamp (2 * *axis - note.note, melodyRange.lowest, melodyRange.highest));
        }
    }
}

/** An octave around the theme. */
PitchRange PhraseVariation::octaveRange() const noexcept
{
    // The limits come from the theme and not from the phrase as it stands, so octave moves can't
    // add up. A theme from 60 to 72 gives 48 to 84, and a second move up is refused.
    return { std::max (context.theme.notes.lowestPitch() - 12, melodyRange.lowest),
             std::min (context.theme.notes.highestPitch() + 12, melodyRange.highest) };
}

//==============================================================================
void PhraseVariation::varyDynamics() noexcept
{
    if (amount <= random.unit())
        return;

    const int shape = random.below (4);

    // This must come before the table of factors, which has entries for shapes 0 to 2 only.
    if (shape == 3)
        return moveAccent();

    for (auto& note : notes)
    {
        const double place = note.time / context.theme.length;
        const double factors[] { 0.72 + 0.45 * place, 1.15 - 0.45 * place, note.time >= half ? 0.72 : 1.0 };
        note.velocity = validVelocity (note.velocity * factors[shape]);
    }
}

void PhraseVariation::moveAccent() noexcept
{
    auto& loudest = *std::ranges::max_element (notes, {}, &ZidurazeNote::velocity);

    if (auto& chosen = notes[random.below (notes.size())]; &chosen != &loudest)
    {
        // The peak is copied before it is lowered: with a loudest note of 0.8, the chosen one gets
        // 0.8 and the old one drops to 0.6.
        chosen.velocity = loudest.velocity;
        loudest.velocity = validVelocity (0.75 * loudest.velocity);
    }
}

//==============================================================================
void PhraseVariation::editNotes() noexcept
{
    using Self = PhraseVariation;
    // Each edit is equally likely. One that its own conditions forbid leaves the phrase alone but
    // still counts as an edit.
    static constexpr std::array edits { &Self::toNeighbour, &Self::toOctave, &Self::swapWithNext, &Self::shiftInTime,
                                        &Self::splitInTwo, &Self::leaveOut, &Self::changeVelocity };

    const bool sparesTheOpening = 0.35 * amount > random.unit();
    // A theme of 12 notes at an amount of 0.5 gives 4.5, rounded to 5 edits. Even an amount of 0
    // gives one.
    const int numEdits = std::max ((int) std::lround (0.75 * amount * context.theme.notes.size()), 1);

    for (int edit = 0; edit < numEdits; ++edit)
    {
        // The index is drawn anew for each edit, since a split or a removal changes the number of
        // notes.
        int index = random.below (notes.size());

        // The tries are limited because the second half may hold no notes. After eight of them a
        // note of the opening is accepted.
        for (int tries = 0; tries < 8 && sparesTheOpening && notes[index].time < half; ++tries)
            index = random.below (notes.size());

        (this->*edits[(size_t) random.below ((int) edits.size())]) (index);
    }
}

/** To the one that the player clearly prefers, if there is one. */
void PhraseVariation::toNeighbour (int index) noexcept
{
    const auto note = notes[index];
    const int up = context.pitches.stepToAllowed (note.note, 1), down = context.pitches.stepToAllowed (note.note, -1);
    const double upWeight = context.player.pitchWeights[pitchClassOf (up)], downWeight = context.player.pitchWeights[pitchClassOf (down)];
    // The 0.1 keeps tiny weights from deciding. Weights of 0.3 and 0.1 differ by 0.2, above the
    // threshold of 0.125, but 0.02 and 0.01 fall short of 0.0325 and leave it to chance.
    const bool hasPreference = std::abs (upWeight - downWeight) > 0.25 * (upWeight + downWeight + 0.1);
    const int chosen = (hasPreference ? upWeight > downWeight : random.bit()) ? up : down;

    // The note counts itself, so more than one means a chord. It moves as a whole by the same
    // interval, or not at all.
    if (std::ranges::count_if (notes, [&] (auto& other) { return std::abs (other.time - note.time) < chordWindow; }) > 1)
        context.pitches.transposeChordAt (notes, index, chosen - note.note);
    else
        notes[index].note = context.pitches.moved (note.note, chosen);
}

void PhraseVariation::toOctave (int index) noexcept
{
    if (const int semitones = 12 * random.direction(); octaveRange().contains (notes[index].note + semitones))
        context.pitches.transposeChordAt (notes, index, semitones);
}

void PhraseVariation::swapWithNext (int index) noexcept
{
    // Checking one direction is enough, since both pitches must be on the same side of the split.
    // Times, lengths and velocities stay, so the rhythm does not change.
    if (index + 1 < notes.size() && context.pitches.mayMove (notes[index].note, notes[index + 1].note))
        std::swap (notes[index].note, notes[index + 1].note);
}

void PhraseVariation::shiftInTime (int index) noexcept
{
    // The old time is kept as a copy, because the test must go on finding the chord's other notes
    // after this one has moved.
    const double from = notes[index].time, to = from + context.rhythm.grid * random.direction();
    const auto moves = [from] (const ZidurazeNote& note) { return std::abs (note.time - from) <= sameOnset; };

    if (to < 0.0 || std::ranges::any_of (notes, [&] (auto& note) { return moves (note) && to + note.length > context.theme.length; }))
        return;

    for (auto& note : notes)
        if (moves (note))
            note.time = to;
}

void PhraseVariation::splitInTwo (int index) noexcept
{
    auto& note = notes[index];
    // A length of 1.25 on a grid of 0.5 splits into 0.5 and 0.75.
    const double grid = context.rhythm.grid, first = std::max (snapToGrid (0.5 * note.length, grid), grid);

    if (notes.isFull() || note.length < std::max (context.player.liveInterval.value_or (0.0), 2.0 * grid) - tolerance)
        return;

    // The second part is made from the full length, so it has to be added before the first is
    // shortened.
    notes.add ({ note.time + first, note.length - first, note.note, note.velocity });
    note.length = first;
}

void PhraseVariation::leaveOut (int index) noexcept
{
    const double before = index > 0 ? notes[index - 1].time : 0.0;
    const double after = index + 1 < notes.size() ? notes[index + 1].time : context.theme.length;

    // At least two notes remain, and the gap left between the neighbours, or to the phrase's edge,
    // is no longer than the longest rest.
    if (notes.size() >= 3 && after - before <= longestRest)
        notes.remove (index);
}

void PhraseVariation::changeVelocity (int index) noexcept
{
    // The change lies within 0.12 either way.
    notes[index].velocity = validVelocity (notes[index].velocity + 0.24 * (random.unit() - 0.5));
}

} // namespace halcyne::ziduraze
