// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/ZidurazeEngine.h"

#include <ranges>

namespace halcyne::ziduraze
{

namespace
{
// A length of 0 marks a key that is still down. No finished note can be mistaken for one, since
// endNote gives it at least shortestNote.
constexpr double stillHeld = 0.0; // as a note's length
constexpr double pauseAfterMelody = 1.6, pauseAfterChords = 2.5;

ZidurazeNote heldNote (double time, int note, float velocity) noexcept
{
    return { time, stillHeld, std::clamp (note, 0, 127), validVelocity (velocity) };
}

/** Ends the first of these notes that is held on this key. */
void endNote (auto&& notes, double time, int key) noexcept
{
    // captureNoteOff passes the notes in reverse, so the newest held note on the key ends;
    // recordNoteOff passes them in order and ends the oldest. Where none is held, as after the
    // phrase was cleared, nothing changes.
    const auto held = std::ranges::find_if (notes, [key] (auto& note) { return note.note == key && note.length == stillHeld; });

    if (held != notes.end())
        held->length = std::max (time - held->time, shortestNote);
}

/** The same playing gives the same variations. */
template <typename Digest>
std::uint32_t seedOf (const NoteList& notes, Digest&& digestOf) noexcept
{
    std::uint32_t seed = 0x51a21137;

    // Each step hashes the result of the one before, so the order of the notes counts too.
    for (const auto& note : notes)
        seed = mixHash (seed, digestOf (note));

    return seed;
}

// The limits come before the cast, since a double beyond the range of int has no defined
// conversion. It rounds down, not towards zero: -0.25 gives -1.
int wholeBelow (double number) noexcept { return (int) std::clamp (std::floor (number), -1.0e9, 1.0e9); }
} // namespace

void ZidurazeEngine::setBarInfo (double beatsPerBar, double origin) noexcept
{
    // The origin is taken even where the length is refused.
    bars = { beatsPerBar > 0.5 && beatsPerBar < 33.0 ? beatsPerBar : bars.length, origin };
}

void ZidurazeEngine::reset() noexcept
{
    listeningPhrase.clear();
    homeTheme = {};
    themeBorrowed = false;
    themeKey.reset();
    rhythm = {};
    changeTheme (homeTheme);
}

void ZidurazeEngine::setTheme (const Theme& newTheme) noexcept
{
    // Otherwise the next pause could put the phrase under way in this theme's place.
    listeningPhrase.clear();
    takePlayersTheme (newTheme, estimateGrid (newTheme.notes));
}

void ZidurazeEngine::planChords() noexcept
{
    chordPlan = buildChordPlan (theme.notes, theme.length, bars.length, listener.getBars().getLoop(), getWorkingKey());
}

void ZidurazeEngine::changeTheme (const Theme& newTheme) noexcept
{
    // The chord plan reads the new theme, and the cached phrases were built from the old one, so
    // both steps follow the assignment.
    theme = newTheme;
    ++themeVersion;
    forgetPhrases();
    planChords();
}

void ZidurazeEngine::takePlayersTheme (const Theme& newTheme, double grid) noexcept
{
    homeTheme = newTheme;
    themeBorrowed = false;
    borrowedTrips = 0;
    // The key has to be set before changeTheme, whose chord plan falls back on it while no key is
    // heard in the playing.
    themeKey = analyseThemeKey (newTheme.notes, bars.length);
    listener.learnFromTheme (*themeKey, newTheme.notes.size(), currentBeat, bars.length);
    rhythm = analyseThemeRhythm (newTheme.notes, grid, listener.getHabits().liveInterval);
    changeTheme (newTheme);
}

void ZidurazeEngine::takePlayedNotes (const NoteList& notes, std::uint32_t seed) noexcept
{
    // Played notes still have their places in the song, so the grid counts from the bars' origin
    // and not from 0 as in setTheme.
    const double grid = estimateGrid (notes, bars.origin);
    takePlayersTheme (Theme::fromPlaying (notes, bars, grid, listener.getBars().getLoop().numBars, seed), grid);
}

//==============================================================================
void ZidurazeEngine::captureNote (double time, int note, float velocity) noexcept
{
    const auto played = heldNote (time, note, velocity);
    listener.followBars (time, bars, getWorkingKey());
    listener.captureNote (played, bars);

    // Looks at the phrase before this note joins it: the first note clears the flag, and later
    // ones can only set it. Onsets at 1.0 and 1.1 are 0.1 beats apart, less than chordWindow, so
    // the phrase has chords from then on.
    phraseHasChords = ! listeningPhrase.isEmpty() && (phraseHasChords || std::abs (time - phraseLastNote) < chordWindow);
    phraseLastNote = time;
    listeningPhrase.add (played);
}

void ZidurazeEngine::captureNoteOff (double time, int note) noexcept
{
    listener.keyWasReleased();
    endNote (listeningPhrase | std::views::reverse, time, note);
}

bool ZidurazeEngine::advance (double now, double elapsedBeats) noexcept
{
    currentBeat = now;

    if (listener.advance (now, elapsedBeats))
    {
        listeningPhrase.clear();
        restoreHomeTheme();
    }

    listener.followBars (now, bars, getWorkingKey());
    bool hasHeardTheme = false;

    if (! captureArmed && ! listeningPhrase.isEmpty())
    {
        // From the first onset to the last, not to now. The silence after it is judged separately.
        const double span = phraseLastNote - listeningPhrase[0].time;
        hasHeardTheme = hearPhraseEnd (span) || hearFirstTheme (span);
    }

    if (listener.updateKey (now, elapsedBeats, bars.length))
        planChords();

    return hasHeardTheme;
}

void ZidurazeEngine::clockHasJumped (double from, double to) noexcept
{
    listener.clockHasJumped (from, to, bars, getWorkingKey());
    // Everything moves by the same distance, so intervals survive. When a loop goes from 16 back
    // to 0, a note at 15.5 moves to -0.5, and one played at 0.5 still follows it by a beat.
    listeningPhrase.moveInTime (to - from);
    capturedNotes.moveInTime (to - from);

    for (auto* time : { &currentBeat, &phraseLastNote, &lastListeningTheme })
        *time += to - from;

    forgetPhrases(); // or a loop as short as the theme would never hear of new settings
}

/** Without a theme it does not wait for a pause, only for two bars. The phrase goes on growing. */
bool ZidurazeEngine::hearFirstTheme (double span) noexcept
{
    // In bars of 4 beats the span has to reach 7.75, so a last note just ahead of the third bar
    // line is enough. The half bar since the last attempt spaces out retries where a taken theme
    // came out empty.
    if (hasTheme() || listeningPhrase.size() < 4 || span < 2.0 * bars.length - barLead
        || currentBeat - lastListeningTheme < 0.5 * bars.length)
        return false;

    lastListeningTheme = currentBeat;
    takeListeningPhrase (seedOf (listeningPhrase, [] (auto& note) { return (std::uint32_t) note.note * 0x9e3779b1u; }));
    themeKey.reset(); // half a phrase has no key of its own
    return true;
}

bool ZidurazeEngine::hearPhraseEnd (double span) noexcept
{
    const int loopBars = listener.getBars().getLoop().numBars;
    const bool isFragment = listeningPhrase.size() < 3;
    // In bars of 4 beats a phrase with chords waits for 4 beats of rest and a melody for 1.6. One
    // or two notes wait for 1.6 even if they form a chord.
    const bool hasPaused = listener.hasRestedFor (
        phraseHasChords && ! isFragment ? std::max (bars.length, pauseAfterChords) : pauseAfterMelody, currentBeat);
    // Long playing becomes a theme without any pause. With a loop of 4 bars of 4 beats, that
    // happens once the onsets span 15.75 beats.
    const bool isComplete = span > Progression::maxBars * bars.length || (loopBars >= 2 && span >= loopBars * bars.length - barLead);
    const bool isTheme = isComplete || (hasPaused && ! isFragment);

    if (isTheme)
        takeListeningPhrase (seedOf (listeningPhrase, [] (auto& note) {
            return (std::uint32_t) note.note * 131u + (std::uint32_t) wholeBelow (4.0 * note.time);
        }));

    // A fragment followed by a pause is dropped without becoming a theme.
    if (isTheme || hasPaused)
        listeningPhrase.clear();

    return isTheme;
}

void ZidurazeEngine::takeListeningPhrase (std::uint32_t seed) noexcept
{
    // Works on a copy, since hearFirstTheme lets the phrase go on: its held notes must keep their
    // mark for the key releases still to come.
    auto notes = listeningPhrase;

    for (auto& note : notes)
        if (note.length == stillHeld)
            note.length = currentBeat - note.time;

    takePlayedNotes (notes, seed);
}

//==============================================================================
void ZidurazeEngine::armCapture() noexcept
{
    capturedNotes.clear();
    captureArmed = true;
}

void ZidurazeEngine::recordNote (double time, int note, float velocity) noexcept
{
    if (captureArmed)
        capturedNotes.add (heldNote (time, note, velocity));
}

void ZidurazeEngine::recordNoteOff (double time, int note) noexcept
{
    if (captureArmed)
        endNote (capturedNotes, time, note);
}

bool ZidurazeEngine::commitCapture (std::uint32_t seed) noexcept
{
    // Disarms in either case, so an empty recording ends as well.
    if (! std::exchange (captureArmed, false) || capturedNotes.isEmpty())
        return false;

    for (auto& note : capturedNotes)
        if (note.length == stillHeld)
            note.length = 0.5;

    takePlayedNotes (capturedNotes, seed);
    listeningPhrase.clear(); // the next pause would put it in the recording's place
    return true;
}

//==============================================================================
int ZidurazeEngine::phraseIndexAt (double origin, double now) const noexcept
{
    // Negative before the origin: a beat ahead of it is in phrase -1. Callers that need a real
    // phrase limit this to 0.
    return hasTheme() ? wholeBelow ((now - origin) / theme.length) : 0;
}

const Phrase& ZidurazeEngine::getPhrase (int index) noexcept
{
    // Neighbours fall into different slots, so both stay cached where their notes overlap at the
    // seam. Phrase 6 replaces phrase 4, and with it whatever a reference to phrase 4 showed.
    const auto slot = (size_t) wrap (index, 2);

    if (std::exchange (cachedPhrase[slot], index) != index)
    {
        const PitchRules pitches (settings.keyRoot, settings.scale, listener.getBars().getStyleProfile(), registerSplit (theme.notes));
        phraseCache[slot] = Phrase::compose ({ theme, rhythm, chordPlan, listener.getHabits(), settings, pitches, { bars.length } }, index);
    }

    return phraseCache[slot];
}

void ZidurazeEngine::onPhrase (int index) noexcept
{
    // borrowedTrips starts again only when the player's theme is taken or restored. Adopting
    // another phrase in between does not prolong the absence.
    constexpr int longestAbsence = 2; // in trips
    const int previous = std::exchange (phraseIndex, index);

    if (index == previous)
        return;

    // Going back ends a trip too, or a loop within one would never come home.
    if (const int trip = wholeBelow (index / (double) settings.tripLength()); std::exchange (tripIndex, trip) != trip || index < previous)
        if (themeBorrowed && ++borrowedTrips >= longestAbsence)
            restoreHomeTheme();

    // From 4 bars of silence where self is near 0 down to 1 bar at full self; at 0.5 it is 2.5
    // bars.
    const double patience = ((1.0 - settings.self) * 3.0 + 1.0) * bars.length;

    if (previous < 0 || ! hasTheme() || settings.self <= 0.0f || listener.getHabits().silenceTime < patience)
        return;

    selfRandomState = mixHash (selfRandomState, (std::uint32_t) previous);

    // Takes 16 bits of the state as a number from 0 to 1. At full self it always passes, at 0.5 in
    // about 67.5 % of cases.
    if ((selfRandomState >> 8 & 0xffff) / 65535.0 <= 0.65 * settings.self + 0.35)
        adoptOwnPhrase (previous);
}

void ZidurazeEngine::adoptOwnPhrase (int index) noexcept
{
    auto notes = getPhrase (index).notes;
    // Whole bars of rest at the front are cut off, but the place within the bar stays: in bars of
    // 4 beats, a first note at 5.5 moves to 1.5.
    const double start = Bars { bars.length }.lineBefore (notes[0].time);

    for (auto& note : notes)
        note.time = std::max (note.time - start, 0.0);

    // Measured against the player's theme, not the current one, so that repeated adoption can't
    // thin it out step by step. For 8 notes at home it takes at least 6.
    const bool isTooThin = notes.size() < 3 || 4 * notes.size() < 3 * homeTheme.notes.size();
    const bool isTheSame = std::ranges::equal (notes, theme.notes, [] (auto& a, auto& b) {
        return a.note == b.note && std::abs (a.time - b.time) <= tolerance && std::abs (a.length - b.length) <= tolerance;
    });

    if (isTooThin || isTheSame)
        return;

    themeBorrowed = true;
    changeTheme ({ notes, theme.length, theme.seed });
}

void ZidurazeEngine::restoreHomeTheme() noexcept
{
    borrowedTrips = 0;

    // Without a borrowed theme there is no change, so the version and the cached phrases stay as
    // they are.
    if (std::exchange (themeBorrowed, false))
        changeTheme (homeTheme);
}

} // namespace halcyne::ziduraze
