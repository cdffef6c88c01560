// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SampleNames.h"

#include "synth/sources/wavetables/NoteNames.h"

#include <juce_audio_basics/juce_audio_basics.h>

namespace halcyne
{

namespace
{
// Finds a tempo and a root note among the words of a file name, estimates a tempo from a length in
// seconds, and writes note numbers as names. Tempo and note are searched for separately, so a name
// may give either one without the other.
constexpr int middleOctave = 3; // note 60 is C3

int readBpm (const juce::String& text)
{
    // Four digits, such as the year 2024, are no tempo. An empty text passes as a number but reads
    // as 0, which the range turns down.
    const bool isNumber = text.length() <= 3 && text.containsOnly ("0123456789");
    const int value = isNumber ? text.getIntValue() : 0;
    return value >= lowestSampleBpm && value <= highestSampleBpm ? value : 0;
}

int readLabelledBpm (const juce::String& token)
{
    for (const juce::String keyword : { "beatsperminute", "tempo", "beats", "bpm" })
    {
        const int bpm = token.startsWithIgnoreCase (keyword) ? readBpm (token.substring (keyword.length()))
                        : token.endsWithIgnoreCase (keyword) ? readBpm (token.dropLastCharacters (keyword.length()))
                                                             : 0;
        if (bpm > 0)
            return bpm;
    }

    return 0;
}

/** A number that is called a tempo goes before one that stands alone. */
int findBpm (const juce::StringArray& tokens)
{
    // The first reader goes through all words before the second gets a turn, so "100_kick_120bpm"
    // gives 120.
    for (const auto read : { readLabelledBpm, readBpm })
        for (const auto& token : tokens)
            if (const int bpm = read (token); bpm > 0)
                return bpm;

    return 0;
}
} // namespace

SampleNameInfo parseSampleFileNameTempoKey (const juce::String& name)
{
    const auto tokens = juce::StringArray::fromTokens (name.upToLastOccurrenceOf (".", false, false), "_- ", "");
    const auto bpm = (float) findBpm (tokens);

    for (const auto& token : tokens)
        if (const auto note = parseNoteWord (token))
            return { bpm, note->number, note->name };

    return { bpm, -1, {} };
}

float estimateBpmFromLength (double seconds, float hint)
{
    constexpr double beatsPerBar = 4.0;
    float best = 0.0f;

    for (const int bars : { 1, 2, 4, 8 })
    {
        // Four seconds make 60, 120, 240 and 480 for 1, 2, 4 and 8 bars, and with a hint of 120
        // the second wins. The lower limit avoids a division by zero.
        const auto bpm = (float) (bars * beatsPerBar * 60.0 / std::max (seconds, 0.01));

        if (bpm >= 60.0f && bpm <= 180.0f && (best <= 0.0f || std::abs (bpm - hint) < std::abs (best - hint)))
            best = bpm;
    }

    return best;
}

juce::String getMidiNoteName (int note)
{
    return juce::isPositiveAndBelow (note, 128) ? juce::MidiMessage::getMidiNoteName (note, true, true, middleOctave) : "?";
}

} // namespace halcyne
