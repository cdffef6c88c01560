// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationEngine.h"
#include "plugin/patch/EngineTopology.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <bitset>

namespace halcyne
{

struct Meters;

/** Hands MIDI to everything in the patch that hears it: sources, engines and the MIDI modulation sources. */
class NoteDispatcher
{
public:
    NoteDispatcher (EngineTopology&, ModulationEngine&, Meters&);

    /** One run of a block's samples. */
    struct Run
    {
        int firstSample = 0;
        int numSamples = 0;
        bool endsBlock = true; // then it takes what a host has placed behind the block, or a note-off might be lost
        bool startsNotes = true;
    };

    /** Dispatches the events of one run of samples, in order. Where a key that is down is switched on and off at the
        same sample, it is struck again: the note-offs of all keys that are down go first. A note without
        length keeps its order, or it would hang. */
    void dispatch (const juce::MidiBuffer&, const Run&);

    /** Where within a stretch of a block the first note begins or may end; its end when none does. */
    static int findNoteEvent (const juce::MidiBuffer&, int firstSample, int endSample) noexcept;
    static bool hasNoteOnAt (const juce::MidiBuffer&, int sample) noexcept;

    void noteOn (int note, float velocity, int channel, int sampleOffset);
    void noteOff (int note, float velocity, int channel, int sampleOffset);
    void allNotesOff (bool atOnce, int sampleOffset);

    /** For when the transport stops: not every host ends its notes then, and a key that seems to be down for ever would
        make the next note without length hang. */
    void forgetKeys() noexcept { keysDown.reset(); }

private:
    struct Event;
    using Keys = std::bitset<16 * 128>; // by channel and note

    void dispatchOneSample (juce::MidiBufferIterator first, juce::MidiBufferIterator end, const Run&);
    void dispatch (const Event&);
    void handleController (const Event&);
    void resetControllers (int channel, int sampleOffset);
    void setSustain (bool down, int sampleOffset);

    template <typename Function>
    void forEachSource (Function&&);
    template <typename Function>
    void forEachEngine (Function&&);

    EngineTopology& patch;
    ModulationEngine& modulation;
    Meters& meters;
    Keys keysDown;
};

} // namespace halcyne
