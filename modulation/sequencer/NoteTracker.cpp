// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/sequencer/NoteTracker.h"

#include <algorithm>
#include <cmath>

namespace halcyne
{

namespace
{
// Keeps track of keys from press to release and of the notes that sound because of them. A key
// that goes down either waits in pendingInputs for a step of the grid or enters heldNotes at once,
// and takeScheduledNotes moves the waiting ones across when their beat has passed. Entries are
// never erased: clearing their active flag frees them for the next key. The chord's start is the
// common origin of the keys pressed together, and it is set anew when a key arrives while none is
// held. Dropping a held key also ends the notes it has started.
constexpr double chordWindow = 0.05; // beats between keys that count as pressed together

template <typename Table, typename Test>
bool anyActive (const Table& table, Test&& test) noexcept
{
    return std::ranges::any_of (table, [&] (const auto& entry) { return entry.active && test (entry); });
}

/** The entry of this key, else a free one, else nullptr. */
template <typename Table>
typename Table::pointer findPlace (Table& table, NoteKey key) noexcept
{
    // Looking for the key itself first keeps it to one entry per table, even when it comes twice
    // without a release between.
    auto place = std::ranges::find_if (table, [=] (const auto& entry) { return entry.active && entry.key == key; });

    if (place == table.end())
        place = std::ranges::find_if (table, [] (const auto& entry) { return ! entry.active; });

    return place != table.end() ? &*place : nullptr;
}
} // namespace

ZidurazeMix clampZidurazeMix (ZidurazeMix mix) noexcept
{
    return { std::clamp (mix.gateScale, 0.4f, 1.0f), std::clamp (mix.velocityScale, 0.7f, 1.0f), std::clamp (mix.skipChance, 0.0f, 0.35f) };
}

void NoteTracker::noteIn (const TrackedNote& note, double beat, const Quantising& quantising) noexcept
{
    // wasHolding has to be read before addHeldNote, after which a chord exists in any case.
    const bool isQuantised = quantising.stepBeats > 0.0, wasHolding = chordStart().has_value();
    graceWindowBeats = std::max (quantising.tolerance, 0.0);

    // The key is held right away when a chord is running that it does not replace, or when no
    // waiting place is free.
    if (isQuantised && schedule (note, beat, quantising))
        return;

    auto* held = addHeldNote (note, beat);

    if (held == nullptr)
        return;

    if (! isQuantised)
    {
        // A late key keeps a time of its own.
        held->playsCurrentStep = true;
        held->needsStart = false;
    }
    else if (wasHolding)
    {
        // A key that joins a running chord off the grid waits for its start even when it came
        // within the chord window, which overrules what addHeldNote has decided.
        held->playsCurrentStep = false;
        held->needsStart = arpReanchor = true;
    }
}

bool NoteTracker::schedule (const TrackedNote& note, double beat, const Quantising& quantising) noexcept
{
    bool replaces = quantising.replace;
    std::optional<double> start;

    for (auto& waiting : pendingInputs)
    {
        // Keys that are already up and only wait to be latched belong to the chord that is being
        // replaced.
        if (quantising.replace && waiting.isRelease)
            waiting.active = false;

        if (waiting.active)
        {
            // Keys that still wait share one beat, the latest among them, and the new key takes it
            // too. It also inherits their replacing, so the second key of a new chord is not
            // turned away by the old chord that is still held.
            start = std::max (start.value_or (waiting.beat), waiting.beat);
            replaces |= waiting.replaceReleased;
        }
    }

    auto* place = findPlace (pendingInputs, note.key);

    if (place == nullptr || (chordStart().has_value() && ! replaces))
        return false;

    const double lastStep = std::floor (beat / quantising.stepBeats) * quantising.stepBeats;
    // With steps of 0.25 and a window of 0.03, a key at beat 1.02 gets the step at 1.0, and one at
    // 1.1 waits for 1.25. The rounding margin lets a key exactly on the window's edge still count
    // as in time.
    const bool isInTime = beat - lastStep <= graceWindowBeats + beatRounding;
    *place = { note, true, false, replaces, start.value_or (isInTime ? lastStep : lastStep + quantising.stepBeats) };
    return true;
}

NoteTracker::HeldNote* NoteTracker::addHeldNote (const TrackedNote& note, double beat) noexcept
{
    auto* place = findPlace (heldNotes, note.key);

    if (place == nullptr)
        return nullptr;

    place->active = false; // a key that is pressed again is no company for itself

    if (! chordStart().has_value())
        startChord (beat);

    // A first key is never late, since chordStart() goes by active keys and there is none yet.
    // Each key is measured against any other, not against the chord's start: keys at 1.0, 1.04 and
    // 1.08 form one chord from 1.0, while a next one at 1.2 is late.
    const bool isLate =
        chordStart().has_value() && ! anyActive (heldNotes, [=] (auto& other) { return beat - other.noteOnBeat <= chordWindow; });
    arpReanchor |= isLate;

    *place = { note };
    place->active = true;
    place->playsCurrentStep = ! isLate;
    place->needsStart = isLate;
    place->noteOnBeat = beat;
    place->startBeat = isLate ? beat : chordStartBeat;
    place->pressOrder = ++numPresses;
    // The memo has the same index as the key's place, so an answer left by the place's former key
    // must not be taken for this one's.
    chanceMemo[(size_t) (place - heldNotes.data())] = {};
    return place;
}

void NoteTracker::startChord (double beat) noexcept
{
    chordStartBeat = beat;
    arpBaseStep = arpPreviousBaseStep = 0;
    arpReanchor = false;
}

void NoteTracker::takeScheduledNotes (double before, NoteCallbacks& callbacks) noexcept
{
    // Keys that wait together wait for one beat. The old chord goes before the first of them, and only then: some of
    // the new one may be latched already.
    const auto isDue = [=] (const ScheduledNote& waiting) { return waiting.beat < before; };

    // This has to come before the loop, as a waiting key that is already up enters as latched and
    // would be dropped along with the old chord.
    if (anyActive (pendingInputs, [&] (auto& waiting) { return isDue (waiting) && waiting.replaceReleased; }))
        dropLatchedChord (callbacks);

    for (auto& waiting : pendingInputs)
    {
        if (waiting.active && isDue (waiting))
        {
            waiting.active = false;

            // The key gets the beat it waited for and not the time of this call, which keeps it on
            // the grid. If no place is free, it is lost, as its waiting entry has been cleared.
            if (auto* held = addHeldNote (waiting, waiting.beat))
                held->keyDown = ! waiting.isRelease;
        }
    }
}

//==============================================================================
void NoteTracker::noteOff (NoteKey key, NoteCallbacks& callbacks, bool latch) noexcept
{
    for (auto& waiting : pendingInputs)
    {
        if (waiting.active && waiting.key == key)
        {
            // With latch, a key released before its beat still gets its turn; without, it never
            // plays.
            waiting.isRelease = true;
            waiting.active = latch;
        }
    }

    for (auto& held : heldNotes)
    {
        if (held.active && held.key == key)
        {
            held.keyDown = false;

            if (! latch)
                drop (held, callbacks);
        }
    }
}

void NoteTracker::drop (HeldNote& held, NoteCallbacks& callbacks) noexcept
{
    held.active = false;
    // Notes are found by the key that caused them, because the note sent out is stored apart and
    // may differ from it.
    endNotes (callbacks, [&] (const SoundingNote& note) { return note.source == held.key; });
}

void NoteTracker::endNote (SoundingNote& note, NoteCallbacks& callbacks) noexcept
{
    note.active = false;
    callbacks.noteOff (note.out);
}

void NoteTracker::dropReleasedNotes (NoteCallbacks& callbacks) noexcept
{
    for (auto& waiting : pendingInputs)
        waiting.active &= ! waiting.isRelease;

    dropLatchedChord (callbacks);
}

// Waiting keys are left alone, since takeScheduledNotes calls this while the new chord is still
// among them.
void NoteTracker::dropLatchedChord (NoteCallbacks& callbacks) noexcept
{
    for (auto& held : heldNotes)
        if (held.active && ! held.keyDown)
            drop (held, callbacks);
}

void NoteTracker::releaseAll (NoteCallbacks& callbacks) noexcept
{
    heldNotes = {};
    pendingInputs = {};
    // The sounding notes are not cleared here: transportReset must still find them to send their
    // noteOffs. The arpeggiator's last index is reset only here, so it survives a mere transport
    // jump.
    arpLastIndex = -1;
    transportReset (0.0, callbacks);
}

void NoteTracker::transportReset (double beat, NoteCallbacks& callbacks) noexcept
{
    endNotes (callbacks, [] (const SoundingNote&) { return true; });
    startChord (beat);
    chanceMemo = {};
    lastEndBeat.reset();

    for (auto& held : heldNotes)
    {
        // With one common beat the keys form a single chord again, so earlier late starts are
        // forgotten. Writing to free entries does no harm, as addHeldNote fills them afresh.
        held.noteOnBeat = held.startBeat = beat;
        held.firstPass = held.playsCurrentStep = true;
        held.needsStart = false;
    }

    for (auto& waiting : pendingInputs)
        waiting.beat = beat;
}

//==============================================================================
bool NoteTracker::contains (NoteKey key) const noexcept
{
    const auto matches = [=] (const TrackedNote& note) { return note.key == key; };
    return anyActive (heldNotes, matches) || anyActive (pendingInputs, matches);
}

bool NoteTracker::hasKeys (bool areDown) const noexcept
{
    // isRelease is the opposite of keyDown, hence the unequal test for the waiting keys.
    return anyActive (heldNotes, [=] (auto& held) { return held.keyDown == areDown; })
           || anyActive (pendingInputs, [=] (auto& waiting) { return waiting.isRelease != areDown; });
}

bool NoteTracker::usesChannel (int channel) const noexcept
{
    // Sounding notes count by the channel they were sent on, held keys by the one they came in on.
    // Waiting keys do not count.
    return anyActive (playingNotes, [=] (auto& note) { return note.out.channel == channel; })
           || anyActive (heldNotes, [=] (auto& held) { return held.key.channel == channel; });
}

std::optional<double> NoteTracker::chordStart() const noexcept
{
    return std::ranges::any_of (heldNotes, &HeldNote::active) ? std::optional (chordStartBeat) : std::nullopt;
}

} // namespace halcyne
