// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/WaveTableLibrary.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Adds an item that is ticked and coloured while it is the chosen one. */
void addChoiceToMenu (juce::PopupMenu&, int id, const juce::String& text, bool isChosen, juce::Colour chosenColour);

/** Adds a sub-menu that is coloured while the chosen item is in it. */
void addFolderToMenu (juce::PopupMenu&, const juce::String& name, juce::PopupMenu folder, bool holdsChoice, juce::Colour chosenColour);

/** Adds a folder of the library: its sub-folders, then its tables, with the ids firstId + index. The current table and every
    folder on the way to it are coloured. True when it is in here. */
bool addWaveTablesToMenu (juce::PopupMenu&, const WaveTableMenuNode& folder, int currentIndex, int firstId, juce::Colour chosenColour);

} // namespace halcyne
