// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetContainer.h"

namespace halcyne
{

struct PresetLibraryEntry;

/** Cuts the audio out of a patch's layers and leaves references to the chunks that hold it. */
void moveAudioIntoBlobs (const juce::var& topology, PresetBlobs&);

/** Puts it back. A reference whose chunk is missing goes without a trace. */
void moveAudioOutOfBlobs (const juce::var& topology, const PresetBlobs&);

/** Gives a stored engine the audio that its preset holds. */
void readEmbeddedAudio (PresetLibraryEntry&);

/** Writes the wavetable files that the layers name and the folder lacks; returns how many. The references must still be
    there. */
int restoreWaveTableAudioFromBlobs (const juce::var& topology, const PresetBlobs&, const juce::File& folder);

} // namespace halcyne
