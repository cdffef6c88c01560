// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/material/WaveTableAudio.h"
#include "synth/engine/SynthBasics.h"

namespace halcyne
{

class WaveTableLibrary;

/** An oscillator's wavetable as a song keeps it: its name in the library and, unless it came with the plug-in, its audio.

    Projects, presets, undo steps, imports and copies all take this way. A song sounds with the table that it was saved
    with, keeps that table at its next save, and never replaces a file of the user's.
*/
struct SavedWaveTable
{
    juce::String name {};
    WaveTableAudio::Pointer audio {};

    /** Finds the table in the library, or -1. Without audio that is the file of its name, whose audio it takes. With audio
        it is a file that holds the same; where there is none, one is written under a free name, which the table then bears. */
    int settleIn (WaveTableLibrary&);
};

using SavedWaveTables = PerOscillator<SavedWaveTable>;

/** The tables of a layer in a saved patch. */
SavedWaveTables readWaveTables (const juce::var& layer);
void writeWaveTables (juce::DynamicObject& layer, const SavedWaveTables&);

} // namespace halcyne
