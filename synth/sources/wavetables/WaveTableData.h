// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/MipSet.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

struct LoadedAudio;

/** The frames of a wavetable, from which its MipSet is built. */
struct WaveTableData
{
    /** A file of whole cycles is cut into them and has one channel; any other audio is resynthesised and has two.
        False when nothing usable is in it. */
    bool loadFromFile (const juce::File&);
    bool loadFromAudio (const LoadedAudio&, const juce::String& fileName);

    /** False for a sound that is longer than one cycle and too short to be resynthesised. Quick, however long it is. */
    static bool canBeMadeOf (const LoadedAudio&);

    /** Also blends the last frames into the first, where a sweep that wraps around would jump. */
    void setFrames (WaveFrames left, WaveFrames right = {});

    int getNumFrames() const noexcept { return (int) framesLeft.size(); }

    WaveFrames framesLeft, framesRight;
};

} // namespace halcyne
