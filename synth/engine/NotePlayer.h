// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/SynthBlockSnapshot.h"
#include "synth/engine/SynthClock.h"

namespace halcyne
{

/** The next span, as far as it has been decided. */
struct SpanLimit
{
    int numSamples = 0;
    bool endsAtEvent = false; // then a tick begins after it
};

/** Something that plays the synthesiser's voices in time: its step sequencers, or Ziduraze.

    A player is made with the SynthDriver, through which it reaches the clock, the voices (startVoice and releaseVoices
    with its own NoteOrigin) and the members of the snapshot that are the players' to write. All but the state is called
    on the audio thread, for one player after the other.
*/
class NotePlayer
{
public:
    virtual ~NotePlayer() = default;

    /** The voices have ended already. */
    virtual void reset() noexcept {}
    virtual void allNotesOff() noexcept {}
    virtual void transportStarted() noexcept {}
    virtual void transportStopped() noexcept {}

    virtual void startRun (const SourceBlock&) noexcept {}

    /** Shortens the next span, which begins at the clock's now, so that its next event falls on the first sample of one. */
    virtual void limitSpan (SpanLimit&) noexcept {}

    /** Starts and ends its notes, before the voices render these beats. */
    virtual void play (const BeatSpan&) noexcept {}

    /** True when it takes the key: the note then sounds as NoteOrigin::playedWhileSequencing, if that has oscillators. */
    virtual bool keyDown (const SynthNote&, double /*beat*/) noexcept { return false; }

    /** True when it latches the key: it will release that note's playedWhileSequencing voices itself. */
    virtual bool keyUp (int /*note*/, int /*channel*/, double /*beat*/) noexcept { return false; }
    virtual bool holdsKeys() const noexcept { return false; }

    /** As those of an AudioSource. */
    virtual void writeState (juce::DynamicObject& /*layer*/) const {}
    virtual void readState (const juce::var& /*layer*/) {}
};

} // namespace halcyne
