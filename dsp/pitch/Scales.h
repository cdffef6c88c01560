// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/Pitches.h"

#include <initializer_list>

namespace halcyne
{

/** Scales as masks: bit n stands for the note n semitones above the root. */
namespace scales
{
constexpr unsigned maskOf (std::initializer_list<int> notes) noexcept
{
    unsigned mask = 0;

    for (const int note : notes)
        mask |= 1u << note;

    return mask;
}

/** For a note of any octave; 0 is the root. */
constexpr bool contains (unsigned mask, int note) noexcept
{
    return (mask >> pitchClassOf (note) & 1u) != 0;
}

inline constexpr unsigned chromatic = maskOf ({ 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11 });
inline constexpr unsigned major = maskOf ({ 0, 2, 4, 5, 7, 9, 11 });
inline constexpr unsigned minor = maskOf ({ 0, 2, 3, 5, 7, 8, 10 });
inline constexpr unsigned harmonicMinor = maskOf ({ 0, 2, 3, 5, 7, 8, 11 });
inline constexpr unsigned melodicMinor = maskOf ({ 0, 2, 3, 5, 7, 9, 11 });
inline constexpr unsigned dorian = maskOf ({ 0, 2, 3, 5, 7, 9, 10 });
inline constexpr unsigned phrygian = maskOf ({ 0, 1, 3, 5, 7, 8, 10 });
inline constexpr unsigned lydian = maskOf ({ 0, 2, 4, 6, 7, 9, 11 });
inline constexpr unsigned mixolydian = maskOf ({ 0, 2, 4, 5, 7, 9, 10 });
inline constexpr unsigned locrian = maskOf ({ 0, 1, 3, 5, 6, 8, 10 });
inline constexpr unsigned majorPentatonic = maskOf ({ 0, 2, 4, 7, 9 });
inline constexpr unsigned minorPentatonic = maskOf ({ 0, 3, 5, 7, 10 });
inline constexpr unsigned blues = maskOf ({ 0, 3, 5, 6, 7, 10 });
inline constexpr unsigned wholeTone = maskOf ({ 0, 2, 4, 6, 8, 10 });
inline constexpr unsigned majorTriad = maskOf ({ 0, 4, 7 });
inline constexpr unsigned minorTriad = maskOf ({ 0, 3, 7 });
} // namespace scales

/** A scale that a resonator or a modulation route can snap to. */
struct QuantiserScale
{
    const char* name;
    const char* shortName; // for buttons
    unsigned mask;
};

inline constexpr int numQuantiserScales = 12;

/** The first one means off. Presets count by this order. */
inline constexpr std::array<QuantiserScale, numQuantiserScales> quantiserScales { {
    { "Off", "P", 0 },
    { "Chromatic", "Chrom", scales::chromatic },
    { "Major", "Major", scales::major },
    { "Minor", "Minor", scales::minor },
    { "Dorian", "Doria", scales::dorian },
    { "Phrygian", "Phryg", scales::phrygian },
    { "Lydian", "Lydia", scales::lydian },
    { "Mixolydian", "Mixo", scales::mixolydian },
    { "Pent Maj", "Pent", scales::majorPentatonic },
    { "Pent Min", "Pent", scales::minorPentatonic },
    { "Blues", "Blues", scales::blues },
    { "Whole tone", "Whole", scales::wholeTone },
} };

} // namespace halcyne
