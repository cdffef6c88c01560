// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/Phrase.h"

#include <utility>

namespace halcyne::ziduraze
{

/** The mind of the accompaniment: it takes themes from what it hears, and knows which notes they call for at any beat.

    It has no clock and no voices; the ZidurazePlayer gives it both. Nothing in it allocates.
*/
class ZidurazeEngine
{
public:
    Settings settings;

    /** A bar of absurd length leaves the length as it was. */
    void setBarInfo (double beatsPerBar, double origin) noexcept;
    const Bars& getBars() const noexcept { return bars; }

    /** Forgets the themes, but not how the player plays. */
    void reset() noexcept;

    /** Takes a theme as it is. */
    void setTheme (const Theme&) noexcept;

    //==============================================================================
    /** Keys, while it listens. */
    void captureNote (double time, int note, float velocity) noexcept;
    void captureNoteOff (double time, int note) noexcept;
    void allKeysWereReleased() noexcept { listener.allKeysWereReleased(); }

    /** Lets time pass while it listens. True when it has taken a theme from what it heard. */
    bool advance (double now, double elapsedBeats) noexcept;

    /** A phrase or a recording that runs across the end of a loop stays in one piece. */
    void clockHasJumped (double from, double to) noexcept;

    /** The user's own recording of a theme. While it runs, no theme is taken from listening. */
    void armCapture() noexcept;
    void recordNote (double time, int note, float velocity) noexcept;
    void recordNoteOff (double time, int note) noexcept;

    /** False, and the theme as it was, where nothing was played. */
    bool commitCapture (std::uint32_t seed) noexcept;

    //==============================================================================
    /** Phrase 0 begins at the origin. */
    int phraseIndexAt (double origin, double now) const noexcept;

    /** Says which phrase is under way. At a new one it may take up a subject of its own, or return to the player's. */
    void onPhrase (int index) noexcept;

    /** A phrase plays as it was first built, until the theme changes or the phrases are forgotten. There is a theme. */
    const Phrase& getPhrase (int index) noexcept;
    void forgetPhrases() noexcept { cachedPhrase = {}; }

    /** Hands over each note that begins after one beat and by another, with its time on their line. */
    template <typename Sink>
    void renderEvents (double origin, double from, double to, Sink&& sink) noexcept
    {
        const int last = hasTheme() && to > from ? phraseIndexAt (origin, to + Phrase::largestOffset) : -1;

        for (int index = std::max (phraseIndexAt (origin, from - Phrase::largestOffset), 0); index <= last; ++index)
        {
            const auto& phrase = getPhrase (index);

            for (int i = 0; i < phrase.notes.size(); ++i)
            {
                // The origin may be the very moment at which playing began, so nothing comes before it.
                auto event = phrase.notes[i];
                event.time = origin + std::max (index * theme.length + event.time + phrase.timingOffsets[(size_t) i], 0.0);

                if (from < event.time && event.time <= to)
                    sink (event);
            }
        }
    }

    //==============================================================================
    bool hasTheme() const noexcept { return ! theme.notes.isEmpty(); }
    const Theme& getTheme() const noexcept { return theme; }

    /** The player's last theme, also while it plays a subject of its own. */
    const Theme& getHomeTheme() const noexcept { return homeTheme; }

    /** Goes up with every change of the theme. */
    unsigned getThemeVersion() const noexcept { return themeVersion; }

    /** The key of the playing, or else that of the theme. */
    std::optional<Key> getKey() const noexcept { return listener.getHeardKey().has_value() ? listener.getHeardKey() : themeKey; }

    /** The bars of one trip. */
    int cycleBars() const noexcept { return settings.tripLength() * std::max ((int) std::lround (theme.length / bars.length), 1); }

    const Progression& getChordPlan() const noexcept { return chordPlan; }
    const Listener& getListener() const noexcept { return listener; }

private:
    Key getWorkingKey() const noexcept { return getKey().value_or (Key { settings.keyRoot, settings.scale == Scale::minor }); }
    void planChords() noexcept;
    void changeTheme (const Theme&) noexcept;
    void takePlayersTheme (const Theme&, double grid) noexcept;
    void takePlayedNotes (const NoteList&, std::uint32_t seed) noexcept;
    void takeListeningPhrase (std::uint32_t seed) noexcept;

    bool hearFirstTheme (double span) noexcept;
    bool hearPhraseEnd (double span) noexcept;

    void adoptOwnPhrase (int index) noexcept;
    void restoreHomeTheme() noexcept;

    Bars bars;
    Listener listener;
    double currentBeat = 0.0;

    Theme theme, homeTheme; // they differ while it plays a subject of its own
    unsigned themeVersion = 0;
    std::optional<Key> themeKey;
    ThemeRhythm rhythm;
    Progression chordPlan;

    NoteList listeningPhrase; // what the player is playing now
    double phraseLastNote = 0.0, lastListeningTheme = longAgo;
    bool phraseHasChords = false;

    NoteList capturedNotes;
    bool captureArmed = false;

    int phraseIndex = -1, tripIndex = -1, borrowedTrips = 0;
    bool themeBorrowed = false;
    std::uint32_t selfRandomState = 0x5e1f0001;

    std::array<Phrase, 2> phraseCache; // an even one and an odd one
    std::array<std::optional<int>, 2> cachedPhrase;
};

} // namespace halcyne::ziduraze
