// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/EngineTopology.h"

#include <bitset>

namespace halcyne
{

class ResonanceFieldTransformer;

/** PLAY SYNTH: plays the patch's first synthesiser from what the first resonance field with that switch hears.

    A field that follows chords has notes of its own. Otherwise each of its voices becomes the nearest note, for as long as
    there is input. However the patch changes, no note that was begun here is left sounding.
*/
class ResonanceNotePlayer
{
public:
    /** After every run, when the layers are done. The notes sound from the next run on. */
    void play (EngineTopology&, int runLength) noexcept;

    /** For when the synthesiser is silenced from elsewhere: what the field still hears is played anew. */
    void releaseAll (EngineTopology& patch) noexcept { changeSynth (patch, nullptr); }

private:
    /** Turns the frequency of one voice into a note that doesn't flutter. */
    struct Tracker
    {
        /** A frequency of 0 stands for silence. One that was detected may be wrong for a moment, those of knobs and keys
            never are. */
        void follow (float frequency, bool isDetected, bool isStable) noexcept;

        int note = -1, pendingNote = -1; // -1 is none
        int confirmations = 0;
    };

    void changeSynth (EngineTopology&, AudioSource* newSynth) noexcept;
    void playChords (ResonanceFieldTransformer&) noexcept;
    void listen (const ResonanceFieldTransformer&, int runLength, bool endsStep) noexcept;
    void playVoices (const ResonanceFieldTransformer&) noexcept;
    void releaseChordNotes (ResonanceFieldTransformer* stillPlaying) noexcept;
    void releaseTrackers() noexcept;

    void start (int note) noexcept;
    void release (int note) noexcept;

    AudioSource* synth = nullptr; // of the last run; it may have gone since
    std::bitset<128> chordNotes;
    std::array<Tracker, 8> trackers;
    float level = 0.0f;

    // The trackers move in steps of a fixed length, so that notes come at the same time at every block size.
    int samplesInStep = 0;
    float energyInStep = 0.0f;
};

} // namespace halcyne
