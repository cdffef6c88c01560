// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <optional>

namespace halcyne
{

struct NamedNote
{
    int number;
    juce::String name; // as "Eb2"
};

/** What somebody has called a sample: its file's name without folders, ending, and the "(2)" of a second copy. */
juce::String givenNameOf (const juce::String& fileName);

/** The note that one word stands for, as "eb2" or "Am" do. Without an octave it lies in that of middle C, which is C3. */
std::optional<NamedNote> parseNoteWord (juce::String word);

/** The MIDI note that a file's name mentions, as in "Pad_C3.wav" (60) or "Lead Am.wav" (69); -1 for none. */
int parseNoteFromName (const juce::String& name);

/** That note's frequency, or middle C's. */
double noteFrequencyFromName (const juce::String& name);

} // namespace halcyne
