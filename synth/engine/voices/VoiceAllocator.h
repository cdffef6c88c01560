// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthClock.h"
#include "synth/engine/voices/SynthVoice.h"

namespace halcyne
{

using SynthVoices = std::array<SynthVoice, numSynthVoices>;

/** The one that displays follow; nullptr while none sounds. */
const SynthVoice* findNewestVoice (const SynthVoices&) noexcept;

/** The 32 voices, and which of them a note gets, keeps and loses. */
class VoiceAllocator
{
public:
    VoiceAllocator (const SynthBlockSnapshot& snapshot, const SynthClock& clockToRead) : block (snapshot), clock (clockToRead) {}

    void prepare (double sampleRate);
    void reset() noexcept;

    /** Retriggers the voices that this origin has on the key, or starts a unison of new ones. */
    void startVoice (SynthNote, NoteOrigin) noexcept;

    /** A played note ends at its first note-off. A sender's notes on one key may overlap, and end with the last. */
    void releaseVoices (int note, int channel, float releaseVelocity, NoteOrigin) noexcept;

    void setSustainPedal (bool isDown) noexcept;
    void setNotePressure (int note, int channel, float pressure) noexcept;

    /** Releases all, and lets none ring for more than 0.8 seconds. */
    void releaseAllVoices() noexcept;
    void fadeOutAllVoices() noexcept;

    /** Fades the oldest released voices while fewer than four are free. */
    void keepHeadroom() noexcept;

    /** No note began after now; after a jump of the clock all begin now. */
    void moveStartBeats (const BeatSpan&) noexcept;

    bool holdsNotes() const noexcept;
    bool takeHasStartedVoices() noexcept { return std::exchange (hasStartedVoices, false); }

    /** Whether a sequencer or Ziduraze has started a note since this was last asked. */
    bool takeHasSenderPlayed() noexcept { return std::exchange (hasSenderPlayed, false); }

    /** How many voices notes without unison may have. */
    int voiceCap = numSynthVoices;

    SynthVoices voices;

private:
    template <typename Test>
    SynthVoice* findOldest (Test&&) noexcept;

    SynthVoice::Start describe (const SynthNote&, NoteOrigin) noexcept;
    bool retrigger (const SynthNote&, NoteOrigin) noexcept;
    int findUnisonCount (const SynthNote&) noexcept;
    void keepToCap (NoteOrigin) noexcept;
    SynthVoice* findVoice (NoteOrigin, int cap) noexcept;
    SynthVoice* stealVoice (NoteOrigin) noexcept;
    SynthVoice* findVictim (NoteOrigin) noexcept;
    void letGo (SynthVoice&) noexcept;
    void forgetOpenNotes (const SynthVoice&) noexcept;
    juce::uint8& openNotes (NoteOrigin, int note, int channel) noexcept;

    const SynthBlockSnapshot& block;
    const SynthClock& clock;
    juce::int64 startCounter = 0;
    juce::Random random;
    float lastFrequency = 0.0f;
    bool isPedalDown = false, hasStartedVoices = false, hasSenderPlayed = false;
    std::array<std::array<std::array<juce::uint8, 128>, numMidiChannels>, numNoteOrigins> openNoteCounts {};
};

} // namespace halcyne
