// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/ziduraze/PitchRules.h"

#include "dsp/pitch/Scales.h"

namespace halcyne::ziduraze
{

namespace
{
// The constructor uses the scale's number as an index, so the order here must be that of the Scale
// enum.
constexpr std::array scaleMasks { scales::major, scales::minor, scales::dorian, scales::mixolydian,
                                  scales::majorPentatonic, scales::minorPentatonic, scales::chromatic };
} // namespace

PitchRules::PitchRules (int keyRoot,
                        Scale scale,
                        const std::optional<PitchWeights>& styleProfile,
                        std::optional<int> registerSplit) noexcept
    : split (registerSplit.value_or (-1))
{
    constexpr double leastShare = 0.04; // what is rarer was a slip

    for (int pitchClass = 0; pitchClass < 12; ++pitchClass)
    {
        if (styleProfile.has_value() && (*styleProfile)[(size_t) pitchClass] >= leastShare)
            allowed[0] |= 1u << pitchClass;

        // The masks count from the key's root, the allowed sets from C. With a root of 2, pitch
        // class 6 is looked up as 4.
        if (scales::contains (scaleMasks[(size_t) scale], pitchClass - keyRoot))
            allowed[1] |= 1u << pitchClass;
    }
}

int PitchRules::stepToAllowed (int note, int step) const noexcept
{
    // The player's pitches are searched through a whole octave before the scale gets a turn. If
    // the player uses only C and G, a step up from 60 leads to 67, though the scale may have a
    // nearer note.
    for (const unsigned mask : allowed)
        for (int distance = 1; distance <= 12; ++distance)
            if (const int candidate = note + distance * step; midiRange.contains (candidate) && scales::contains (mask, candidate))
                return candidate;

    return note;
}

int PitchRules::snapToStyle (int note) const noexcept
{
    for (const unsigned mask : allowed)
        for (int distance = 0; distance <= 6; ++distance)
            for (const int candidate : { note - distance, note + distance })
                if (scales::contains (mask, candidate) && mayMove (note, candidate))
                    return candidate;

    return note;
}

void PitchRules::transposeAll (NoteList& notes, int semitones, PitchRange range) const noexcept
{
    moveTogether (
        notes, range, [] (auto&) { return true; }, [=] (int note) { return note + semitones; });
}

void PitchRules::transposeChordAt (NoteList& notes, int index, int semitones) const noexcept
{
    // The time is captured by value, and a change of pitch does not affect which notes are chosen.
    const auto isInChord = [time = notes[index].time] (const ZidurazeNote& note) { return std::abs (note.time - time) < chordWindow; };
    moveTogether (notes, pianoRange, isInChord, [=] (int note) { return note + semitones; });
}

} // namespace halcyne::ziduraze
