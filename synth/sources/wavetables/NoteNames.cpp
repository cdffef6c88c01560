// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/NoteNames.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

namespace
{
// clang-format off
constexpr std::pair<const char*, int> noteNames[] { { "C", 0 },   { "C#", 1 }, { "Db", 1 }, { "D", 2 },  { "D#", 3 },
                                                    { "Eb", 3 },  { "E", 4 },  { "F", 5 },  { "F#", 6 }, { "Gb", 6 },
                                                    { "G", 7 },   { "G#", 8 }, { "Ab", 8 }, { "A", 9 },  { "A#", 10 },
                                                    { "Bb", 10 }, { "B", 11 } };
// clang-format on

juce::String withoutMode (const juce::String& word)
{
    // "Ebmaj" becomes "Eb" and "Am" becomes "A". The lone "m" below must be lower case, so "AM"
    // stays as it is and matches no note.
    for (const juce::String mode : { "minor", "min", "major", "maj" })
        if (word.endsWithIgnoreCase (mode))
            return word.dropLastCharacters (mode.length());

    return word.endsWithChar ('m') ? word.dropLastCharacters (1) : word;
}
} // namespace

juce::String givenNameOf (const juce::String& fileName)
{
    const auto name = fileName.fromLastOccurrenceOf ("/", false, false).upToLastOccurrenceOf (".", false, false);
    // From "Am(2)" this takes "Am" and "2)". Without a bracket the rest is the whole name and the
    // number is empty, so nothing is cut; nor is it for "()" or "(live)".
    const auto rest = name.upToLastOccurrenceOf ("(", false, false), number = name.substring (rest.length() + 1);
    const bool isCopy = number.length() > 1 && number.endsWithChar (')') && number.dropLastCharacters (1).containsOnly ("0123456789");
    return isCopy ? rest : name;
}

std::optional<NamedNote> parseNoteWord (juce::String word)
{
    constexpr int longestWord = 8;
    int octave = 3; // that of middle C

    if (word.length() > longestWord)
        return {};

    // The octave is one digit at the very end, so it has to go before the mode can be found: "Am2"
    // becomes "Am", then "A".
    if (const auto last = word.getLastCharacter(); last >= '0' && last <= '8')
    {
        octave = (int) (last - '0');
        word = word.dropLastCharacters (1);
    }

    word = withoutMode (word);

    // The whole remaining word must match, so "Pad" isn't taken for a note. "Eb2" gives 3 + 12 *
    // (2 + 2) = 51.
    for (const auto& [name, semitone] : noteNames)
        if (word.equalsIgnoreCase (name))
            return NamedNote { semitone + 12 * (octave + 2), name + juce::String (octave) };

    return {};
}

int parseNoteFromName (const juce::String& name)
{
    // Words are tried from left to right and the first note wins: "A Pad C3" gives 69, not 60.
    for (const auto& word : juce::StringArray::fromTokens (givenNameOf (name), " _-.", ""))
        if (const auto note = parseNoteWord (word))
            return note->number;

    return -1;
}

double noteFrequencyFromName (const juce::String& name)
{
    const int note = parseNoteFromName (name);
    return juce::MidiMessage::getMidiNoteInHertz (note >= 0 ? note : 60);
}

} // namespace halcyne
