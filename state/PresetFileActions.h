// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

class PresetManager;

/** Marks a preset, or takes its mark away, in the list and in its file. False, and no change, when the file could not be
    written. The files of presets that came with the plug-in are never written; their marks last as long as the list. */
bool setPresetFavourite (PresetManager&, int entryIndex, bool favourite);

/** Deletes one of the user's presets and reads the list again. The patch stays; without its preset it is called "Init". */
bool deletePresetFile (PresetManager&, const juce::File&);

struct PresetExport
{
    int numExported = 0;
    int numFailed = 0;
};

/** Copies the user's presets into a folder, in place of files of the same names there. */
PresetExport exportPresetFiles (const PresetManager&, const juce::File& folder);

} // namespace halcyne
