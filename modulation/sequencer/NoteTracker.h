// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SeededRandom.h"

#include <array>
#include <optional>

namespace halcyne
{

/** A note is known by its number and its channel together. */
struct NoteKey
{
    int note = 0, channel = 1;

    bool operator== (const NoteKey&) const = default;
};

struct TrackedNote
{
    NoteKey key;
    float velocity = 0.0f, gain = 1.0f; // the gain is the key zone's
};

/** Where the notes of a step sequencer go. As it stands it lets them go nowhere. */
class NoteCallbacks
{
public:
    virtual ~NoteCallbacks() = default;

    virtual void noteOn (const TrackedNote&, double /*beat*/) noexcept {}
    virtual void noteOff (NoteKey) noexcept {}

    /** Comes before the noteOff of a note that has had its length. */
    virtual void noteRunsOut (double /*beat*/) noexcept {}

    /** Bends a channel for the next note, which lies between two semitones. False when others need that channel. */
    virtual bool channelBend (int /*channel*/, float /*semitones*/) noexcept { return false; }
};

/** How much Ziduraze's ear holds a sequencer back. */
struct ZidurazeMix
{
    float gateScale = 1.0f, velocityScale = 1.0f, skipChance = 0.0f;
};

ZidurazeMix clampZidurazeMix (ZidurazeMix) noexcept;

/** All that one step sequencer remembers: the keys that it plays from, the keys that wait for the grid, and the notes
    that it has started and must end. It has a fixed size, so that a copy can play ahead. Audio thread. */
struct NoteTracker
{
    static constexpr size_t maxKeys = 16, maxPlayingNotes = 64;

    struct HeldNote : TrackedNote
    {
        bool active = false;
        bool keyDown = true;           // else it is latched
        bool firstPass = true;         // playback has not seen it yet
        bool playsCurrentStep = false; // also one that began before its key was pressed
        bool needsStart = false;       // it has joined late, and its startBeat has yet to be put on the chord's grid
        double noteOnBeat = 0.0;
        double startBeat = 0.0; // where its step counter is 0
        unsigned pressOrder = 0;
    };

    struct ScheduledNote : TrackedNote
    {
        bool active = false;
        bool isRelease = false;       // its key is up already, and latched
        bool replaceReleased = false; // the latched chord makes way for it
        double beat = 0.0;
    };

    struct SoundingNote
    {
        bool active = false;
        NoteKey out, source;
        double offBeat = 0.0;
        bool tied = false; // it has no offBeat, and ends when the next note has started
    };

    /** Whether a step came up, so that all its repeats get the same answer. */
    struct ChanceMemo
    {
        double baseBeat = 0.0;
        int counter = -1;
        bool result = false;
    };

    /** How a key that goes down finds its place. */
    struct Quantising
    {
        double stepBeats = 0.0; // 0: it is held at once
        double tolerance = 0.0; // beats after a step's start in which it still gets that step
        bool replace = false;   // it begins a chord that replaces the latched one
    };

    void noteIn (const TrackedNote&, double beat, const Quantising&) noexcept;
    void noteOff (NoteKey, NoteCallbacks&, bool latch) noexcept;

    /** Holds the keys that were waiting for a beat before this one. */
    void takeScheduledNotes (double before, NoteCallbacks&) noexcept;

    /** Lets go of the latched keys, also of those that are still waiting. */
    void dropReleasedNotes (NoteCallbacks&) noexcept;
    void releaseAll (NoteCallbacks&) noexcept;

    /** The transport has started, stopped or jumped: the notes end, and all keys begin anew at this beat. */
    void transportReset (double beat, NoteCallbacks&) noexcept;

    /** Ends the sounding notes that pass a test. */
    template <typename Test>
    void endNotes (NoteCallbacks& callbacks, Test&& test) noexcept
    {
        for (auto& note : playingNotes)
            if (note.active && test (note))
                endNote (note, callbacks);
    }

    static void endNote (SoundingNote&, NoteCallbacks&) noexcept;

    /** These count held and waiting keys alike. */
    bool contains (NoteKey) const noexcept;
    bool hasNotes() const noexcept { return hasKeysDown() || hasReleasedNotes(); }
    bool hasKeysDown() const noexcept { return hasKeys (true); }
    bool hasReleasedNotes() const noexcept { return hasKeys (false); }

    bool usesChannel (int channel) const noexcept;

    /** Nothing while no key is held. */
    std::optional<double> chordStart() const noexcept;

    std::array<HeldNote, maxKeys> heldNotes {};
    std::array<ScheduledNote, maxKeys> pendingInputs {};
    std::array<SoundingNote, maxPlayingNotes> playingNotes {};
    double chordStartBeat = 0.0, graceWindowBeats = 0.0;

    /** What playback keeps from one call to the next. */
    ZidurazeMix mix;
    SeededRandom random;
    std::array<ChanceMemo, maxKeys + 1> chanceMemo {}; // the last one is the arpeggiator's
    std::optional<double> lastEndBeat;
    int nextBendChannel = 2;
    int arpLastIndex = -1, arpBaseStep = 0, arpPreviousBaseStep = 0;
    bool arpReanchor = false; // a key has joined, so the pattern begins again at the next step

private:
    HeldNote* addHeldNote (const TrackedNote&, double beat) noexcept;
    bool schedule (const TrackedNote&, double beat, const Quantising&) noexcept;
    void drop (HeldNote&, NoteCallbacks&) noexcept;
    void dropLatchedChord (NoteCallbacks&) noexcept;
    void startChord (double beat) noexcept;
    bool hasKeys (bool areDown) const noexcept;

    unsigned numPresses = 0;
};

/** Beats that differ by no more than this are the same, but for rounding. */
inline constexpr double beatRounding = 1.0e-9;

} // namespace halcyne
