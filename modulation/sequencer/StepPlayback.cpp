// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/sequencer/StepPlayback.h"

#include "modulation/sequencer/StepTiming.h"

#include <cmath>
#include <span>
#include <utility>

namespace halcyne
{

namespace
{
using HeldNote = NoteTracker::HeldNote;
using SoundingNote = NoteTracker::SoundingNote;

/** One call's worth of playing: collects the starts of notes, sorts them, and plays them between the ends that are due. */
class StepPlayback
{
public:
    StepPlayback (NoteTracker& t, const SequencerState& s, NoteCallbacks& c, double fromBeat, double toBeat) noexcept
        : tracker (t), state (s), callbacks (c), from (fromBeat), to (toBeat)
    {
    }

    // Collects every start of the window before playing the first one. Notes of different keys
    // then come out in time order, and so do the random numbers drawn for them, although the keys
    // are walked one after another.
    void play() noexcept
    {
        tracker.takeScheduledNotes (to, callbacks);

        if (state.arpStyle == ArpStyle::off)
            collectKeys();
        else
            collectArpeggio();

        // Both flags last for one pass. They are cleared after the collecting because
        // placeLateNote, catchesUp and isNew still depend on them; a flag left set would let a key
        // catch up again in the next call.
        for (auto& held : tracker.heldNotes)
            held.firstPass = held.needsStart = false;

        for (const auto& start : std::span (starts).first (numStarts))
        {
            // Ends lying within beatRounding of this start are left for the next release, so the
            // new note begins before the old one stops.
            releaseDueNotes (start.beat - beatRounding);
            playStart (start);
        }

        releaseDueNotes (to);
    }

private:
    // The chord uses the slot just past those of the keys, so it has a chance memo of its own and
    // playStart can tell it from a key.
    static constexpr size_t wholeChord = NoteTracker::maxKeys;
    static constexpr double shortestCatchUp = 0.001; // beats

    /** What walks through the steps: one held key, or the whole chord. */
    struct Walker
    {
        size_t slot;
        double base; // the beat of step 0
        // Starts before this beat are not played as ordinary starts, though one of them may still
        // be caught up.
        double earliest;
        bool catchesUp; // with a note that should have begun already
    };

    struct Start
    {
        double beat;
        double origin; // from which its length counts: earlier than the beat for a note that catches up
        double base;
        size_t slot;
        int counter, repeat;
    };

    //==============================================================================
    void collectKeys() noexcept
    {
        // The index and not just the key is needed, since a Start refers back to its key, and to
        // its chance memo, by slot.
        for (size_t slot = 0; slot < tracker.heldNotes.size(); ++slot)
        {
            auto& held = tracker.heldNotes[slot];

            if (! held.active)
                continue;

            if (held.needsStart)
                placeLateNote (held);

            // A key that doesn't play the current step must not sound before it was pressed. The
            // rounding margin keeps a step that falls on the very beat of the press.
            const double earliest = held.playsCurrentStep ? from : std::max (from, held.noteOnBeat - beatRounding);
            collect ({ slot, state.retrigger ? held.startBeat : 0.0, earliest, held.firstPass && held.playsCurrentStep });
        }
    }

    /** A key that joins a running chord begins its own count on the chord's grid. */
    void placeLateNote (HeldNote& held) const noexcept
    {
        // For example, with even steps of 0.25, a chord begun at beat 4 and a grace window of
        // 0.05, a key at 4.53 is 0.03 behind step 2, so it plays that step and counts from 4.5. A
        // key at 4.6 is too late and counts from 4.75.
        const double base = state.retrigger ? tracker.chordStartBeat : 0.0, beat = held.noteOnBeat - base;
        const double stepStart = grid.stepStartBeat (grid.stepIndexAtBeat (beat));
        const bool isInTime = beat >= 0.0 && tracker.graceWindowBeats > 0.0 && beat - stepStart <= tracker.graceWindowBeats + beatRounding;
        held.playsCurrentStep |= isInTime;

        // Without retrigger the count stays tied to beat 0, so startBeat is left alone.
        if (state.retrigger)
            held.startBeat = base + (isInTime || beat <= 0.0 ? stepStart : grid.nextStepBeat (beat));
    }

    void collectArpeggio() noexcept
    {
        if (! tracker.chordStart().has_value())
            return;

        const double base = state.retrigger ? tracker.chordStartBeat : 0.0;

        // The exchange stands first so that the request is used up even where the other conditions
        // fail. The pattern restarts on the step after the current one; the old base is kept
        // because repeats of the current step may still have to be played.
        if (std::exchange (tracker.arpReanchor, false) && state.retrigger && from > base)
            tracker.arpPreviousBaseStep = std::exchange (tracker.arpBaseStep, grid.stepIndexAtBeat (from - base) + 1);

        // One new key is enough for the whole chord to catch up with the current step.
        const auto isNew = [] (const HeldNote& held) { return held.active && held.firstPass && held.playsCurrentStep; };
        collect ({ wholeChord, base, from, std::ranges::any_of (tracker.heldNotes, isNew) });
    }

    // Turns the steps that touch the window into starts. The window is half open: a start exactly
    // on its end is left for the next call, even though the step belonging to it is visited here.
    void collect (const Walker& walker) noexcept
    {
        const int first = grid.stepIndexAtBeat (from - walker.base), last = grid.stepIndexAtBeat (to - walker.base);

        for (int counter = first; counter <= last && numStarts < starts.size(); ++counter)
        {
            const auto gate = gateAt (counter);
            std::optional<Start> missed;

            for (int repeat = 0; gate.on && repeat < gate.repeats; ++repeat)
            {
                const double beat = walker.base + grid.repeatStartBeat (counter, repeat, gate.repeats);

                // Later repeats overwrite missed, so of several that have gone by, the latest is
                // the one considered.
                if (beat >= walker.earliest && beat < to)
                    add ({ beat, beat, walker.base, walker.slot, counter, repeat });
                else if (beat < from && walker.catchesUp)
                    missed = { from, beat, walker.base, walker.slot, counter, repeat };
            }

            // The missed repeat is played from the window's start if its gate would still be open
            // there. Its origin stays at the proper beat, so the note is shortened and not
            // shifted.
            if (missed.has_value() && from < missed->origin + grid.stepGateBeats (counter, gate.value, gate.repeats)
                && ! isImminent (walker.base, counter, missed->repeat + 1, gate.repeats))
                add (*missed);
        }
    }

    /** A key pressed right on a step plays that one, and not the last instant of the one before as well. */
    bool isImminent (double base, int counter, int repeat, int repeats) const noexcept
    {
        // For the last repeat, repeat equals repeats here, which gives the start of the next step.
        return base + grid.repeatStartBeat (counter, repeat, repeats) - from < shortestCatchUp;
    }

    /** Keeps them in order; equal beats stay as they came. */
    void add (const Start& start) noexcept
    {
        // Once the array is full, further starts are dropped, so a very long window with many keys
        // loses notes instead of writing past the end.
        if (numStarts == starts.size())
            return;

        size_t place = numStarts++;

        // An insertion sort from the back. The strict comparison is what keeps equal beats in
        // their order of arrival.
        for (; place > 0 && starts[place - 1].beat > start.beat; --place)
            starts[place] = starts[place - 1];

        starts[place] = start;
    }

    /** A muted lane plays every step once, for half of its time. */
    SequencerStep gateAt (int counter) const noexcept
    {
        return state.lanes[gateLane].muted ? SequencerStep {} : resolveStep (state.lanes[gateLane], state, counter);
    }

    //==============================================================================
    void playStart (const Start& start) noexcept
    {
        const auto gate = gateAt (start.counter);

        // Decided before the pitch is looked up, so a step that fails its chance draws nothing for
        // pitch, velocity or skipping.
        if (! lookupChanceMemo (start, gate.chance))
            return;

        const bool isArpeggio = start.slot == wholeChord;
        const auto [held, semitones] =
            isArpeggio ? nextArpeggioNote (start.counter) : Pitch { &tracker.heldNotes[start.slot], pitchAt (start.counter) };
        // The first free place in the list of sounding notes. With none free the start is dropped,
        // but the random draws above and on the next line have been made by then.
        const auto place = std::ranges::find (tracker.playingNotes, false, &SoundingNote::active);
        const bool isSkipped = tracker.mix.skipChance > 0.0f && tracker.random.nextUnit() < tracker.mix.skipChance;

        if (isSkipped || place == tracker.playingNotes.end())
            return;

        // The key carries the nearest semitone and the bend carries the rest: 7.2 semitones become
        // 7 on the key and a bend of 0.2. The bend is sent while out is being built, and so before
        // the note starts.
        const float whole = std::round (semitones);
        const NoteKey source = held->key,
                      out { std::clamp (source.note + (int) whole, 0, 127), bendChannel (source.channel, semitones - whole) };
        callbacks.noteOn ({ out, velocityAt (start.counter, held->velocity), held->gain }, start.beat);
        // Tied notes end after the new one has begun, which joins the two. The new note is entered
        // in the list below this call; entered earlier, it would end itself if it were tied. In an
        // arpeggio the new note takes over from every tied note, otherwise just from those of its
        // own key.
        tracker.endNotes (callbacks, [&] (const SoundingNote& note) { return note.tied && (isArpeggio || note.source == source); });

        // Counted from the origin, so a caught-up note ends where the punctual one would have
        // ended. Of a repeated step, the last repeat alone can be tied.
        const double length = grid.stepGateBeats (start.counter, gate.value, gate.repeats) * tracker.mix.gateScale;
        *place = { true, out, source, start.origin + length, gate.tie && start.repeat == gate.repeats - 1 };
    }

    void releaseDueNotes (double before) noexcept
    {
        // Free places and tied notes report the limit itself, which never counts as due, so the
        // search below can run over the whole list. A tied note thus waits for a later start or
        // for its key.
        const auto endOf = [=] (const SoundingNote& note) { return note.active && ! note.tied ? note.offBeat : before; };

        for (;;)
        {
            // Takes the earliest end each time, so that the ends are reported in order.
            auto& first = *std::ranges::min_element (tracker.playingNotes, {}, endOf);

            if (! (endOf (first) < before))
                return;

            callbacks.noteRunsOut (first.offBeat);
            NoteTracker::endNote (first, callbacks);
        }
    }

    // Reads the raw step because quantise means divisions of the octave here; rounding the value
    // to levels first would spoil it. For example, a value of 0.75 with 5 divisions gives 7.2
    // semitones, and each octave of the step adds 12.
    float pitchAt (int counter) noexcept
    {
        const auto& lane = state.lanes[pitchLane];
        const auto& step = findStep (lane, state, counter);
        return applies (lane, step) ? stepValueToSemitones (step.value, lane.quantise) + 12.0f * (float) step.octave : 0.0f;
    }

    // Falls back to the played velocity where the lane is muted, the step is off or its chance
    // fails. The scale applies in either case.
    float velocityAt (int counter, float played) noexcept
    {
        const auto step = resolveStep (state.lanes[velocityLane], state, counter);
        return (applies (state.lanes[velocityLane], step) ? step.value : played) * tracker.mix.velocityScale;
    }

    /** A note between two semitones gets one of the channels 2 to 16 for itself, each in its turn. */
    int bendChannel (int ownChannel, float semitones) noexcept
    {
        constexpr int first = 2, count = 15;
        constexpr float inaudible = 0.001f;

        for (int i = 0; i < count && std::abs (semitones) > inaudible; ++i)
        {
            // Goes round within 2 to 16: if 16 is next but in use, the second try is 2. When no
            // channel is free or accepts the bend, the note keeps its key's channel and sounds at
            // the whole semitone.
            const int channel = first + (tracker.nextBendChannel - first + i) % count;

            if (! tracker.usesChannel (channel) && callbacks.channelBend (channel, semitones))
            {
                tracker.nextBendChannel = first + (channel - first + 1) % count;
                return channel;
            }
        }

        return ownChannel;
    }

    //==============================================================================
    struct Pitch
    {
        const HeldNote* held;
        float semitones;
    };

    /** The pattern runs through the chord, and then through the same chord in each further octave. */
    Pitch nextArpeggioNote (int counter) noexcept
    {
        // The address breaks ties between keys of equal order or pitch. Without it two keys would
        // get the same place in the chord and leave another place null.
        const auto rank = [this] (const HeldNote& held) {
            return std::pair (state.arpStyle == ArpStyle::played ? held.pressOrder : (unsigned) held.key.note, &held);
        };

        std::array<const HeldNote*, NoteTracker::maxKeys> chord {};
        int count = 0;

        for (const auto& held : tracker.heldNotes)
        {
            if (held.active)
            {
                // A key's place is the number of active keys ranked below it, which sorts the
                // chord without moving the held notes. At least one key must be active, because
                // the index is divided by the count below.
                chord[(size_t) std::ranges::count_if (
                    tracker.heldNotes, [&] (auto& other) { return other.active && rank (other) < rank (held); })] = &held;
                ++count;
            }
        }

        // With three keys and two octaves the index runs from 0 to 5; index 4 is the second key,
        // 12 semitones up. The index is stored because the random style must avoid it next time.
        const int index = tracker.arpLastIndex =
            arpeggioIndex (counter, count * std::clamp (state.arpOctaves, 1, SequencerState::maxArpOctaves));
        return { chord[(size_t) (index % count)], (float) (12 * (index / count)) };
    }

    // The result depends on the step and not on the number of notes played, so the repeats of a
    // step share a note, except in the random style, which draws for each.
    int arpeggioIndex (int counter, int total) noexcept
    {
        const int steps = std::abs (counter - (counter < tracker.arpBaseStep ? tracker.arpPreviousBaseStep : tracker.arpBaseStep));

        if (total < 2)
            return 0;

        // With four notes and 2 played last, the draw of 0 to 2 gives 3, 0 or 1.
        if (state.arpStyle == ArpStyle::random) // any but the last one
            return tracker.arpLastIndex >= 0 && tracker.arpLastIndex < total
                       ? (tracker.arpLastIndex + 1 + drawBelow (total - 1)) % total
                       : drawBelow (total);

        // Four notes run 0 1 2 3 2 1 and start over, so neither end is heard twice in a row. A
        // total of 1 would make the divisor zero, hence the early return above.
        if (state.arpStyle == ArpStyle::upDown)
            return total - 1 - std::abs (total - 1 - steps % (2 * total - 2));

        return state.arpStyle == ArpStyle::down ? total - 1 - steps % total : steps % total;
    }

    //==============================================================================
    int drawBelow (int limit) noexcept { return (int) ((std::uint64_t) tracker.random.nextBits() * (std::uint64_t) limit >> 32); }
    // A chance of 4 hits one time in four. Values below 2 hit without drawing a number.
    bool sequencerChanceHit (int chance) noexcept { return chance < 2 || drawBelow (chance) == 0; }
    // The order of the tests matters: a muted lane or a step that is off uses up no random number.
    bool applies (const SequencerLane& lane, const SequencerStep& step) noexcept
    {
        return ! lane.muted && step.on && sequencerChanceHit (step.chance);
    }

    // Draws once for each step and slot, so that a step's repeats all play or all stay silent,
    // even when they fall into different calls.
    bool lookupChanceMemo (const Start& start, int chance) noexcept
    {
        auto& memo = tracker.chanceMemo[start.slot];

        if (memo.counter != start.counter || std::abs (memo.baseBeat - start.base) > beatRounding)
            memo = { start.base, start.counter, sequencerChanceHit (chance) };

        return memo.result;
    }

    NoteTracker& tracker;
    const SequencerState& state;
    NoteCallbacks& callbacks;
    const double from, to;
    // Built from state, so it has to stay declared after it.
    const StepGrid grid { state };

    // Left uninitialised; just the first numStarts entries may be read.
    std::array<Start, 96> starts;
    size_t numStarts = 0;
};

/** Listens to a dry run. */
struct NextEvent final : NoteCallbacks
{
    explicit NextEvent (double floorBeat) noexcept : floor (floorBeat) {}

    void noteOn (const TrackedNote&, double beat) noexcept override { consider (beat); }
    void noteRunsOut (double beat) noexcept override { consider (beat); }

    void consider (double beat) noexcept
    {
        if (beat >= floor)
            earliest = std::min (earliest.value_or (beat), beat);
    }

    const double floor;
    std::optional<double> earliest;
};
} // namespace

// Joins the windows of successive calls. If the last one ended at 4.0, a call for 4.1 to 4.2 plays
// from 4.0, and one for 3.9 to 3.95 plays nothing, as those beats are done. A larger jump is taken
// as a new position, and the remembered chances are dropped.
void advanceStepSequencer (NoteTracker& tracker, const SequencerState& state, double from, double to, NoteCallbacks& callbacks) noexcept
{
    // Written this way round so that a NaN is turned away too.
    if (! (to > from))
        return;

    if (const auto last = tracker.lastEndBeat; last.has_value() && std::abs (from - *last) < largestBeatGap)
        from = *last;
    else
        tracker.chanceMemo = {};

    if (to <= from)
        return;

    // Noted even when no key is held, so the beats stay continuous for the next one.
    tracker.lastEndBeat = to;

    if (tracker.hasNotes()) // no note outlasts its key
        StepPlayback (tracker, state, callbacks, from, to).play();
}

std::optional<double>
advanceSequencerToNextEvent (NoteTracker copy, const SequencerState& state, double from, double to, double floor) noexcept
{
    // A key that is waiting changes the chord, so the run stops before it.
    NextEvent next (floor);

    for (const auto& waiting : copy.pendingInputs)
        if (waiting.active && waiting.beat < to)
            next.consider (waiting.beat);

    // The run ends at the earliest waiting key, if there is one at or after the floor. With a key
    // waiting at 5 and a note starting at 4.5 the result is 4.5; without that note it is 5.
    advanceStepSequencer (copy, state, from, next.earliest.value_or (to), next);
    return next.earliest;
}

} // namespace halcyne
