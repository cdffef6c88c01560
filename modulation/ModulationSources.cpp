// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ModulationSources.h"

namespace halcyne
{

namespace
{
// Gives sources their names, colours and polarity. MIDI and voice sources are described by entries
// in two tables, found through findSource(); other kinds get numbered or fixed names from a
// switch. An entry that says nothing of polarity is unipolar.
struct Source
{
    const char* name;
    bool isBipolar = false;
};

// Must keep the order of MidiSource, as the index of a route picks the entry.
constexpr std::array<Source, numMidiSources> midiSources { { { "Pitch Bend", true },
                                                             { "Mod Wheel" },
                                                             { "Aftertouch" },
                                                             { "CC74 Slide" },
                                                             { "Expression" },
                                                             { "Volume" },
                                                             { "Velocity" } } };

// The place in this table is the index that routes and the engine's voice values use, so moving an
// entry would give existing routes another source's name. That is why Synth LFO 3 and 4 stand
// apart from 1 and 2. An entry too few would still compile and leave an empty name at the end.
constexpr std::array<Source, numVoiceSources> voiceSources { {
    { "Synth LFO 1", true },
    { "Synth LFO 2", true },
    { "Filter Env" },
    { "VCA Env" },
    { "Pressure" },
    { "Slide" },
    { "Synth LFO 3", true },
    { "Synth LFO 4", true },
    { "Env 3" },
    { "Env 4" },
    { "Velocity" },
    { "Random" },
    { "Key Track", true },
    { "Lift" },
    { "SM 1" },
    { "SM 2" },
    { "SM 3" },
    { "SM 4" },
    { "Poly AT" },
    { "Star Note" },
    { "Star Velocity" },
    { "Star Shape" },
    { "Star Gate" },
} };

// The size is taken from the table itself, so the bounds check fits both. The pointer leads into
// constant data and stays valid; a bad index gives null.
template <size_t size>
const Source* find (const std::array<Source, size>& sources, int index) noexcept
{
    return juce::isPositiveAndBelow (index, (int) size) ? &sources[(size_t) index] : nullptr;
}

const Source* findSource (ModulationKind kind, int index) noexcept
{
    return kind == ModulationKind::midi    ? find (midiSources, index)
           : kind == ModulationKind::voice ? find (voiceSources, index)
                                           : nullptr;
}
} // namespace

juce::String modulationSourceName (ModulationKind kind, int index)
{
    // An index outside the tables falls through to the numbered names below, so MIDI index 9
    // becomes "MIDI 9". Modulators count from 1 for the reader: index 0 is "LFO 1".
    if (const auto* source = findSource (kind, index))
        return source->name;

    // Without a default label, compilers can warn when a new kind has no case here.
    switch (kind)
    {
        case ModulationKind::lfo: return "LFO " + juce::String (index + 1);
        case ModulationKind::envelopeFollower: return "EF " + juce::String (index + 1);
        case ModulationKind::macro: return "Macro " + juce::String (index + 1);
        case ModulationKind::midi: return "MIDI " + juce::String (index);
        case ModulationKind::voice: return "Synth Mod " + juce::String (index);
        case ModulationKind::smooth: return "SMOOTH";
        case ModulationKind::slow: return "SLOW";
        case ModulationKind::none: break;
    }

    return "?";
}

juce::Colour modulationSourceColour (ModulationKind kind)
{
    switch (kind)
    {
        // Colours are written as alpha, red, green, blue; the leading ff makes them opaque.
        case ModulationKind::lfo: return juce::Colour (0xffe24b4a);
        case ModulationKind::envelopeFollower: return juce::Colour (0xff44bbaa);
        case ModulationKind::macro: return juce::Colour (0xffcc8833);
        case ModulationKind::midi: return juce::Colour (0xff9966cc);
        case ModulationKind::voice: return juce::Colour (0xff36c39a);
        case ModulationKind::smooth:
        case ModulationKind::slow: return juce::Colour (0xffb0b0b0);
        case ModulationKind::none: break;
    }

    return juce::Colour (0xff888888);
}

bool isBipolarSource (ModulationKind kind, int index) noexcept
{
    const auto* source = findSource (kind, index);
    // The tables decide for MIDI and voice sources. Of the rest LFOs alone are bipolar, and an
    // unknown index in either table counts as unipolar.
    return source != nullptr ? source->isBipolar : kind == ModulationKind::lfo;
}

} // namespace halcyne
