// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

namespace halcyne
{

/** The MIDI note that a file's name mentions, as in "Pad_C3.wav" (60) or "Lead Am.wav" (69); -1 for none. */
int parseNoteFromName (const juce::String& name);

/** That note's frequency, or middle C's. */
double noteFrequencyFromName (const juce::String& name);

} // namespace halcyne
