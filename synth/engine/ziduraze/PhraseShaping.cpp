// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/PhraseShaping.h"

#include <numbers>

namespace halcyne::ziduraze
{

namespace
{
/** Walks from one pitch towards another through a rest, at the pace of the theme and the player. */
class FillLine
{
public:
    FillLine (NoteList& phrase, const PhraseContext& c, PhraseRandom& r) noexcept : notes (phrase), context (c), random (r) {}

    // The walk starts two allowed steps below the first note. Since walk moves before it adds, the
    // first pitch heard is one step below. Where the start would cross the split, it is the first
    // note's own pitch instead.
    void leadInto (const ZidurazeNote& first) noexcept
    {
        const int start = pitches.moved (first.note, pitches.stepToAllowed (pitches.stepToAllowed (first.note, -1), -1));
        walk ({ snapToGrid (spacing, grid), 0.0, start, validVelocity (0.72 * first.velocity) }, first, true);
    }

    /** The note's length is that of the longest one that begins with it. */
    void bridge (const ZidurazeNote& from, const ZidurazeNote& to) noexcept
    {
        // However long a note is held, it covers at most one spacing of the rest. With a spacing
        // of 1, a note of length 3 at 0 and the next one at 4 leave a rest of 3, so the gap gets
        // notes at 1, 2 and 3.
        const double restStart = std::min (to.time, from.time + std::min (spacing, from.length));
        const double velocity = (context.isPlayerBusy() ? 0.62 : 0.8) * 0.5 * (from.velocity + to.velocity);
        const double time = snapToGrid (from.time + spacing, grid);

        if (to.time - restStart > longestRest + tolerance)
            walk ({ time > from.time + tolerance ? time : time + grid, 0.0, from.note, validVelocity (velocity) }, to, false);
    }

private:
    // A busy player's pace is followed down to the grid, an idle one's only down to the theme's
    // step. With a grid of 0.25, a step of 0.5 and a pace of 0.25, that gives 0.25 when busy and
    // 0.5 when not. The grid may not exceed 1.5, as std::clamp needs its bounds in order.
    double findSpacing() const noexcept
    {
        const double step = context.rhythm.step, pace = context.player.liveInterval.value_or (step);
        return context.isPlayerBusy() ? std::clamp (std::min (pace, 2.0 * step), grid, 2.0)
                                      : std::clamp (std::max (0.5 * pace, step), grid, 1.5);
    }

    void walk (ZidurazeNote note, const ZidurazeNote& goal, bool isLeadIn) noexcept
    {
        constexpr int mostNotes = 31;

        // The spacing is never less than the grid, so the time advances each round. Stopping half
        // a grid short of the goal keeps a filler from falling on the goal's own onset.
        for (int count = 0; count < mostNotes && note.time < goal.time - 0.5 * grid && ! notes.isFull(); ++count)
        {
            const int way = goal.note - note.note;
            const int direction = way == 0 ? random.direction() : std::clamp (way, -1, 1);
            int next = pitches.stepToAllowed (note.note, direction);

            // Far from its goal, a bridge sometimes skips a pitch. The draw comes last in the
            // condition, so it is made only where a skip is possible, and moving it would change
            // what a seed produces.
            if (! isLeadIn && std::abs (way) > 4 && random.below (3) == 0)
                next = pitches.stepToAllowed (next, direction);

            note.note = pitches.moved (note.note, next);
            // A lead-in note ends by the time the first note begins, while a bridging note may
            // ring on for up to one spacing into its goal.
            note.length = std::min (std::max (0.8 * spacing, context.rhythm.noteLength),
                                    goal.time - note.time + (isLeadIn ? 0.0 : spacing));
            notes.add (note);
            note.time = snapToGrid (note.time + spacing, grid);
        }
    }

    NoteList& notes;
    const PhraseContext& context;
    PhraseRandom& random;
    const PitchRules& pitches = context.pitches;
    // findSpacing reads the context and the grid, so both must be declared before the spacing.
    const double grid = context.rhythm.grid, spacing = findSpacing();
};

/** All of them where none lies above the split. */
NoteList melodyOf (const NoteList& notes, const PitchRules& pitches) noexcept
{
    // This is a copy in the same order, so fillGaps can walk through it while the line adds to the
    // phrase itself.
    NoteList melody;

    for (const auto& note : notes)
        if (! pitches.isBass (note.note))
            melody.add (note);

    return melody.isEmpty() ? notes : melody;
}

// The whole phrase climbs or falls by allowed steps until its mean is within 1.5 semitones of the
// target. From 60 to 65, with steps of 2, it stops at 64. If one note can't follow, the phrase
// stays where the last full step left it.
void approachRegister (NoteList& notes, const PitchRules& pitches, double target) noexcept
{
    for (int step = 0; step < 8 && std::abs (target - notes.meanPitch()) > 1.5; ++step)
    {
        const int direction = target > notes.meanPitch() ? 1 : -1;

        if (! pitches.moveTogether (
                notes, melodyRange, [] (auto&) { return true; }, [&] (int note) { return pitches.stepToAllowed (note, direction); }))
            return;
    }
}

bool wouldBeMissed (const NoteList& notes, int index, const PhraseContext& context) noexcept
{
    const double time = notes[index].time;
    const auto* later = std::ranges::upper_bound (notes, time, {}, &ZidurazeNote::time);
    const double previous = index > 0 ? notes[index - 1].time : 0.0;
    // Another note at the same time keeps the onset alive, so the gap is then measured from this
    // time and not from the note before. With single notes at 1, 2 and 3.5, losing the middle one
    // would open a gap of 2.5, so it stays.
    const double before = later - notes.begin() > index + 1 ? time : previous;

    return context.bars.isDownbeat (time) || (later != notes.end() ? later->time : context.theme.length) - before > longestRest;
}

void thinOut (NoteList& notes, const PhraseContext& context, int numToKeep) noexcept
{
    // The search starts afresh after each removal, because a lost note widens the gap around its
    // neighbours and may make them needed. More notes than asked for remain when none can be
    // spared.
    while (notes.size() > numToKeep)
    {
        std::optional<int> softest;

        for (int i = 0; i < notes.size(); ++i)
            if ((! softest.has_value() || notes[i].velocity < notes[*softest].velocity) && ! wouldBeMissed (notes, i, context))
                softest = i;

        if (! softest.has_value())
            return;

        notes.remove (*softest);
    }
}

/** Downbeats are chosen with the whole chance, the middles of bars with a share of it, other beats never. */
bool isChosenBeat (double time, const Bars& bars, double chance, double shareOfMiddle, PhraseRandom& random) noexcept
{
    if (bars.isDownbeat (time))
        return random.unit() <= chance;

    return bars.isMiddle (time) && random.unit() <= shareOfMiddle * chance;
}

/** It doubles the melody only from an octave down. */
std::optional<int> findVoiceBelow (int above, int melody, ZidurazeChord chord, const PitchRules& pitches) noexcept
{
    // The distance counts from the voice above, not from the melody. With C, E and G in the chord
    // and a melody at 72, the first voice is 67 and the next one 64. A bass note gets no voice, as
    // what lies below it is bass too.
    for (int distance = 2; distance <= 14 && above - distance >= pianoRange.lowest && ! pitches.isBass (above - distance); ++distance)
        if (const int voice = above - distance; chord.holds (voice) && (pitchClassOf (voice) != pitchClassOf (melody) || distance >= 12))
            return voice;

    return {};
}
} // namespace

//==============================================================================
void followRegister (NoteList& notes, const PhraseContext& context, bool blendVelocity) noexcept
{
    const auto& player = context.player;

    if (player.totalWeight < 4.0)
        return;

    // Only whole octaves are used, which keeps the pitch classes. A mean of 55 against the
    // player's 70 gives 15 / 12, rounded to one octave up. If that takes a note out of range or
    // across the split, nothing moves.
    const int octaves = (int) std::lround ((player.meanPitch.value_or (60.0) - notes.meanPitch()) / 12.0);
    context.pitches.transposeAll (notes, 12 * std::clamp (octaves, -2, 2), melodyRange);

    if (blendVelocity)
        for (auto& note : notes)
            note.velocity = validVelocity (std::lerp ((double) note.velocity, player.meanVelocity, 0.35));
}

void fillGaps (NoteList& notes, const PhraseContext& context, PhraseRandom& random) noexcept
{
    notes.sortByTime();
    const auto melody = melodyOf (notes, context.pitches);
    // The last rest runs on to the next round, which is taken to open with the theme's first
    // melody note.
    const ZidurazeNote nextPhrase {
        context.theme.length, 0.0, melodyOf (context.theme.notes, context.pitches)[0].note, melody.last().velocity
    };
    // Fillers are added behind the notes that were there, so this count keeps them out of the
    // search for held notes below.
    const int numBefore = notes.size();
    FillLine line (notes, context, random);

    if (context.player.activity < 0.6 && melody[0].time > longestRest + tolerance)
        line.leadInto (melody[0]);

    for (int i = 0; i < melody.size(); ++i)
    {
        auto from = melody[i];

        for (int other = 0; other < numBefore; ++other)
            if (std::abs (notes[other].time - from.time) <= sameOnset)
                from.length = std::max (from.length, notes[other].length);

        line.bridge (from, i + 1 < melody.size() ? melody[i + 1] : nextPhrase);
    }

    notes.sortByTime();
}

void shapeArc (NoteList& notes, const PhraseContext& context, int phraseIndex) noexcept
{
    // In a trip of 5 phrases the height is 0, 0.71, 1, 0.71 and 0.
    const double height = std::sin (std::numbers::pi * context.settings.placeInTrip (phraseIndex));
    approachRegister (notes, context.pitches, context.theme.notes.meanPitch() + 5.0 * height);

    // The gain is measured against the theme's loudest note, so the phrase's peak aims at 0.82 of
    // it at the ends and 1.12 in the middle, whatever the variation did to the velocities.
    const double gain = std::clamp ((0.82 + 0.3 * height) * context.theme.notes.loudest() / notes.loudest(), 0.5, 1.6);

    for (auto& note : notes)
        note.velocity = validVelocity (gain * note.velocity);

    // At the ends, 20 notes are thinned to 18. In the middle all of them stay, and a phrase of
    // three or fewer loses none.
    thinOut (notes, context, std::max ((int) std::lround (notes.size() * (0.88 + 0.12 * height)), 3));
}

void landOnChords (NoteList& notes, const PhraseContext& context, PhraseRandom& random) noexcept
{
    // Leaving here also spares the draws, and a draw of exactly 0 would otherwise pass a chance of
    // 0.
    if (context.settings.harmony <= 0.0f)
        return;

    for (auto& note : notes)
        if (isChosenBeat (note.time, context.bars, context.settings.harmony, 0.75, random))
            note.note = context.pitches.moved (note.note, nearestChordTone (note.note, context.chordAt (note.time)));
}

void voiceChords (NoteList& notes, const PhraseContext& context, PhraseRandom& random) noexcept
{
    constexpr int mostNotes = 64;
    const double amount = (1.0 - 0.55 * context.player.activity) * context.settings.chords; // it leaves room for the player

    if (amount <= 0.02)
        return;

    // The added voices go to the end of the list, so the count taken at the start keeps them from
    // getting voices of their own.
    for (int i = 0, numBefore = notes.size(); i < numBefore && notes.size() < mostNotes; ++i)
    {
        const auto melody = notes[i];

        // The count includes the note itself and voices added a moment ago. A chord of two that
        // has just gained a third is therefore not filled again from its other note.
        if (! isChosenBeat (melody.time, context.bars, amount, 0.6, random)
            || std::ranges::count_if (notes, [&] (auto& other) { return std::abs (other.time - melody.time) < chordWindow; }) > 2)
            continue;

        std::optional<int> voice = melody.note;

        // Each voice is sought below the one just found, and the search ends when there is none.
        // Two are wanted only on a downbeat with an amount above 0.6.
        for (int numLeft = amount > 0.6 && context.bars.isDownbeat (melody.time) ? 2 : 1; numLeft > 0 && voice.has_value(); --numLeft)
            if ((voice = findVoiceBelow (*voice, melody.note, context.chordAt (melody.time), context.pitches)))
                notes.add ({ melody.time,
                             std::min (0.5 * context.bars.length, 1.5 * melody.length),
                             *voice,
                             validVelocity (0.68 * melody.velocity) });
    }
}

} // namespace halcyne::ziduraze
