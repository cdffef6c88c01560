// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/ZidurazeNotes.h"

#include <juce_core/juce_core.h>

namespace halcyne::ziduraze
{

/** What Ziduraze plays and varies. */
struct Theme
{
    /** Moves what was played onto the coarsest grid that it fits, and into 1, 2, 4 or 8 bars, but no fewer than given. */
    static Theme fromPlaying (NoteList played, const Bars&, double grid, int leastBars, std::uint32_t seed) noexcept;

    /** "length;seed;time,length,note,velocity;…", or nothing for a theme without notes. */
    juce::String toText() const;

    /** Passes over notes that make no sense and limits the others. Nothing where none are left, or too many. */
    static std::optional<Theme> fromText (const juce::String&);

    NoteList notes; // in the order of their times
    double length = 4.0;
    std::uint32_t seed = 1;
};

/** A beat, a half or a quarter: the coarsest that nearly all notes are close to, counted from this origin. */
double estimateGrid (const NoteList&, double origin = 0.0) noexcept;

/** The pace of a theme, which notes that are added to it take up. */
struct ThemeRhythm
{
    double grid = 0.25, step = 1.0, noteLength = 0.5;
};

/** A theme of a single chord takes its step from the player. */
ThemeRhythm analyseThemeRhythm (const NoteList&, double grid, std::optional<double> liveInterval) noexcept;

/** The middle of a wide gap between a bass and a melody, if the notes have one. */
std::optional<int> registerSplit (const NoteList&) noexcept;

} // namespace halcyne::ziduraze
