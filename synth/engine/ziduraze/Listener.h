// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/ziduraze/BarMemory.h"

namespace halcyne::ziduraze
{

/** How the player plays at present. */
struct PlayerHabits
{
    PitchWeights pitchWeights {}; // they fade over some twelve bars
    double totalWeight = 0.0;
    std::optional<double> meanPitch;
    double meanVelocity = 0.7;

    double timingOffset = 0.0, timingJitter = 0.0; // against the nearest sixteenth
    std::optional<double> liveInterval;            // the usual time from note to note

    double activity = 0.0; // rises to 1 while the player plays
    double silenceTime = 0.0;
    int movement = 0; // goes up when the playing has taken another register or pace for good
};

/** Hears the player: keeps running statistics of the notes, and tells their key. */
class Listener
{
public:
    void captureNote (const ZidurazeNote&, const Bars&) noexcept;
    void keyWasReleased() noexcept { heldNotes = std::max (heldNotes - 1, 0); }
    void allKeysWereReleased() noexcept { heldNotes = 0; }

    /** Lets time pass. True when a new movement begins. */
    bool advance (double now, double elapsedBeats) noexcept;

    /** Closes the bar if it has ended. Its chord is looked for in this key. */
    void followBars (double now, const Bars&, Key) noexcept;

    /** What was remembered stays as long ago as it was, and a bar that was under way ends. */
    void clockHasJumped (double from, double to, const Bars&, Key) noexcept;

    /** Listens for the key every four beats. True when it has heard another one. */
    bool updateKey (double now, double elapsedBeats, double barLength) noexcept;

    /** A key that is known gives way only to two themes running that agree. */
    void learnFromTheme (Key, int numNotes, double now, double barLength) noexcept;

    bool hasRestedFor (double beats, double now) const noexcept { return heldNotes == 0 && now - lastNoteTime > beats; }

    const PlayerHabits& getHabits() const noexcept { return habits; }
    const BarMemory& getBars() const noexcept { return memory; }
    std::optional<Key> getHeardKey() const noexcept { return heardKey; }

private:
    void hearTiming (double sinceBarLine) noexcept;
    bool hearOnset (double time) noexcept;
    void forget (double beats) noexcept;
    double followPace (double beats) noexcept;
    bool mayChangeKey (double now, double barLength) const noexcept { return now - lastKeyChange >= 2.0 * barLength; }

    PlayerHabits habits;
    BarMemory memory;
    std::optional<double> barEnd;

    PitchWeights downbeatWeights {}, bassWeights {};
    double lowestNote = 128.0; // creeps upwards, so that one deep note is not the bass for ever
    double lastNoteTime = longAgo, lastOnsetTime = longAgo;
    int heldNotes = 0;

    std::array<double, 8> intervalRing {};
    size_t intervalRingIndex = 0, intervalRingCount = 0;

    int newNotes = 0;
    double shortDensity = 0.0, longDensity = 0.0, longPitch = 60.0;
    double playingTime = 0.0, deviationTime = 0.0;

    std::optional<Key> heardKey, keyCandidate;
    double keyTimer = 0.0, lastKeyChange = longAgo;
};

} // namespace halcyne::ziduraze
