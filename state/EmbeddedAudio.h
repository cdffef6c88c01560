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

/** These give a stored engine, and one layer of a preset's text, the audio that the preset holds. */
void readEmbeddedAudio (PresetLibraryEntry&);
void readEmbeddedAudio (const juce::var& layer, const juce::File& preset);

} // namespace halcyne
