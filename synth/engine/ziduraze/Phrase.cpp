// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/Phrase.h"

#include "synth/engine/ziduraze/PhraseShaping.h"
#include "synth/engine/ziduraze/PhraseVariation.h"

namespace halcyne::ziduraze
{

namespace
{
/** A theme that is much shorter than its phrase is repeated. */
NoteList tileTheme (const PhraseContext& context) noexcept
{
    // A long last note counts with the usual interval between notes, or one beat if that is more,
    // so that holding it does not stretch the unit to be repeated.
    const double longestCounted = std::max (context.player.liveInterval.value_or (1.0), 1.0);
    double end = 0.0;

    for (const auto& note : context.theme.notes)
        end = std::max (end, note.time + std::min (note.length, longestCounted));

    const double unit = context.bars.countHolding (end) * context.bars.length;
    auto notes = context.theme.notes;

    // Whole copies alone are made: a length of 16 and a unit of 4 give copies 1 to 3 after the
    // original. The tolerance keeps a quotient just under 4 from losing one. The inner loop reads
    // the theme, not the list that is growing.
    for (int copy = 1; copy < (int) (context.theme.length / unit + tolerance) && ! notes.isFull(); ++copy)
        for (const auto& note : context.theme.notes)
            notes.add ({ note.time + copy * unit, note.length, note.note, note.velocity });

    return notes;
}

void snapToStyle (NoteList& notes, const PhraseContext& context) noexcept
{
    for (auto& note : notes)
        note.note = context.pitches.snapToStyle (note.note);
}

NoteList stateTheme (const PhraseContext& context, std::uint32_t seed) noexcept
{
    auto notes = tileTheme (context);
    snapToStyle (notes, context);
    followRegister (notes, context, true);

    // The seed comes from the theme and the index, so the same phrase is stated alike each time.
    // At a drift of 0 fillGaps() is left out.
    if (PhraseRandom random (mixHash (seed, 0x51a2f111)); context.settings.drift > 0.0f)
        fillGaps (notes, context, random);

    return notes;
}

NoteList generatePhrase (const PhraseContext& context, int index, PhraseRandom random) noexcept
{
    auto notes = tileTheme (context);
    PhraseVariation variation (notes, context, random, context.settings.drift * context.settings.wanderAt (index));

    variation.movePitches();
    followRegister (notes, context, false);
    variation.varyDynamics();
    variation.editNotes();
    fillGaps (notes, context, random);
    shapeArc (notes, context, index);
    // The style comes before the chords: snapping afterwards could pull notes off the chord tones
    // on which landOnChords() has put them.
    snapToStyle (notes, context);
    landOnChords (notes, context, random);
    voiceChords (notes, context, random);

    // Measured against the theme as played: with a loudest note of 0.8 the limit is 0.84 while the
    // player is busy, else 0.68.
    const float ceiling = std::clamp ((context.isPlayerBusy() ? 1.05f : 0.85f) * context.theme.notes.loudest(), 0.1f, 1.0f);

    for (auto& note : notes)
        note.velocity = std::min (note.velocity, ceiling);

    // scorePhrase() needs this order, as it takes the first and last entries for the ends and
    // neighbours for gaps.
    notes.sortByTime();
    return notes;
}

/** 1, less what an ear would object to. */
double scorePhrase (const NoteList& notes, const PhraseContext& context, int index) noexcept
{
    int numLeaps = 0, numClashes = 0;
    // There must be at least one note. Gaps run from start to start, so a long held note counts as
    // one too, and the waits before the first note and after the start of the last are included.
    double longestGap = std::max (notes[0].time, context.theme.length - notes.last().time);

    for (int i = 1; i < notes.size(); ++i)
    {
        numLeaps += std::abs (notes[i].note - notes[i - 1].note) > 12 ? 1 : 0;
        longestGap = std::max (longestGap, notes[i].time - notes[i - 1].time);
    }

    for (const auto& note : notes)
        numClashes += context.bars.isDownbeat (note.time) && ! context.chordAt (note.time).holds (note.note) ? 1 : 0;

    const bool isTooWide = notes.highestPitch() - notes.lowestPitch() > 36;
    const bool isFlat = notes.loudest() - std::ranges::min (notes, {}, &ZidurazeNote::velocity).velocity < 0.04f;
    const bool staysHome = context.settings.wanderAt (index) > 0.5f
                           && std::ranges::equal (notes, context.theme.notes, {}, &ZidurazeNote::note, &ZidurazeNote::note);

    // The first leap is free. Three leaps cost 0.24 and leave 0.76, which is below what
    // findBestVariation() accepts at once. Keeping the pitches of the theme costs 0.5 in a phrase
    // that is to wander.
    return 1.0 - 0.12 * std::max (numLeaps - 1, 0) - (context.settings.harmony > 0.5f ? 0.1 * numClashes : 0.0)
           - 0.3 * std::max (longestGap - longestRest, 0.0) - (isTooWide ? 0.25 : 0.0) - (isFlat ? 0.15 : 0.0) - (staysHome ? 0.5 : 0.0);
}

NoteList findBestVariation (const PhraseContext& context, int index, std::uint32_t seed) noexcept
{
    constexpr std::uint32_t numAttempts = 3;
    constexpr double goodEnough = 0.85;
    NoteList best;
    double bestScore = std::numeric_limits<double>::lowest();

    // Stops at the first candidate above 0.85, else keeps the best of three. The first one beats
    // the lowest double, so the result is filled even when all score badly. The attempt goes into
    // the seed, so that each try takes other turns.
    for (std::uint32_t attempt = 0; attempt < numAttempts && bestScore <= goodEnough; ++attempt)
    {
        const auto candidate = generatePhrase (context, index, PhraseRandom (mixHash (seed, attempt * 0x85ebca6bu + 0x9e3779b9u)));

        if (const double score = scorePhrase (candidate, context, index); score > bestScore)
        {
            best = candidate;
            bestScore = score;
        }
    }

    return best;
}

/** The player's own lateness, and as much unsteadiness: value noise that takes a new turn every two beats. */
double findTimingOffset (const PhraseContext& context, int index, double time) noexcept
{
    const auto& player = context.player;
    const double lateness = player.totalWeight > 2.0 ? std::clamp (player.timingOffset, -0.08, 0.08) : 0.0;

    if (player.timingJitter <= 0.0)
        return lateness;

    const auto seed = mixHash (context.theme.seed ^ 0x9e3779b9u, (std::uint32_t) index & 0xffff);
    // Sixteen bits of the hash, scaled to -0.5..0.5. The same turn gives the same value, so
    // neighbouring stretches meet without a step.
    const auto valueAt = [seed] (std::uint32_t turn) { return (mixHash (seed, turn) >> 9 & 0xffff) / 65535.0 - 0.5; };
    // The time must not be negative. Beat 5 is turn 2.5, halfway between the values of turns 2 and
    // 3. Notes at the same time get the same offset, which keeps chords together.
    const auto turn = (std::uint32_t) (0.5 * time);
    const double noise = std::lerp (valueAt (turn), valueAt (turn + 1), 0.5 * time - turn);

    // With a lateness of 0.05 and a jitter of 0.02 the swing is the larger of 0.06 and 0.046, so
    // offsets lie between -0.01 and 0.11 before the clamp.
    return std::clamp (lateness + 2.0 * noise * std::max (1.2 * std::abs (lateness), 2.3 * player.timingJitter),
                       -Phrase::largestOffset,
                       Phrase::largestOffset);
}
} // namespace

Phrase Phrase::compose (const PhraseContext& context, int index) noexcept
{
    const auto seed = mixHash (context.theme.seed, (std::uint32_t) index);
    // Both must be above 0; if either is 0, the theme is stated instead of varied.
    const bool wanders = context.settings.wanderAt (index) > 0.0f && context.settings.drift > 0.0f;
    Phrase phrase { wanders ? findBestVariation (context, index, seed) : stateTheme (context, seed) };

    // The offsets match the notes by index, so they are found once the notes have their final
    // order. The note times themselves stay as composed.
    for (int i = 0; i < phrase.notes.size(); ++i)
        phrase.timingOffsets[(size_t) i] = findTimingOffset (context, index, phrase.notes[i].time);

    return phrase;
}

} // namespace halcyne::ziduraze
