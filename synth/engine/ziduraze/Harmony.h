// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/ZidurazeNotes.h"

/** Keys and chords, and how they are told from the notes that sound. */
namespace halcyne::ziduraze
{

/** By pitch class, from C. */
using PitchWeights = std::array<double, 12>;

double sumOf (const PitchWeights&) noexcept;

struct Key
{
    bool operator== (const Key&) const = default;

    Key relative() const noexcept { return { (root + (isMinor ? 3 : 9)) % 12, ! isMinor }; }

    int root = 0;
    bool isMinor = false;
};

struct ZidurazeChord
{
    enum class Quality
    {
        major,
        minor,
        diminished
    };

    bool operator== (const ZidurazeChord&) const = default;

    int third() const noexcept { return root + (quality == Quality::major ? 4 : 3); }
    int fifth() const noexcept { return root + (quality == Quality::diminished ? 6 : 7); }
    bool holds (int note) const noexcept;

    int root = 0;
    Quality quality = Quality::major;
};

/** One chord for each bar. */
struct Progression
{
    static constexpr int maxBars = 8;

    /** For a beat counted from its start; the last chord goes on. */
    ZidurazeChord chordAt (double beat, double barLength) const noexcept;

    std::array<ZidurazeChord, maxBars> chords;
    int numBars = 0;
};

/** What speaks for a key: all the notes, those on downbeats, and the first, the last and the lowest ones. */
struct KeyProfile
{
    PitchWeights all {}, downbeats {}, first {}, last {}, lowest {};
};

double scoreKey (const KeyProfile&, Key) noexcept;
Key findBestKey (const KeyProfile&) noexcept;

/** The notes are in the order of their times, and there is at least one. */
Key analyseThemeKey (const NoteList&, double barLength) noexcept;

/** The triad of the key that fits what was played in a bar best. */
ZidurazeChord detectBarChord (const PitchWeights&, Key) noexcept;

/** The chords under a theme: the loop that the player keeps to if there is one, else those that its notes suggest. */
Progression buildChordPlan (const NoteList&, double themeLength, double barLength, const Progression& loop, Key) noexcept;

/** The lower one where two are as near. */
int nearestChordTone (int note, ZidurazeChord) noexcept;

} // namespace halcyne::ziduraze
