// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/Scales.h"

namespace halcyne
{

/** The notes of an octave that a pitch may be snapped to. */
struct PitchScale
{
    /** Of any octave; note 0 is the root. */
    constexpr bool contains (int note) const noexcept { return scales::contains (mask, note); }

    const char* name;
    unsigned mask;
};

/** Presets count by this order. */
inline constexpr std::array<PitchScale, 8> pitchScales { {
    { "Off", scales::chromatic },
    { "Major", scales::major },
    { "Minor", scales::minor },
    { "Pent Maj", scales::majorPentatonic },
    { "Pent Min", scales::minorPentatonic },
    { "Blues", scales::blues },
    { "Maj Triad", scales::majorTriad },
    { "Min Triad", scales::minorTriad },
} };

enum class OnATie
{
    down,
    up
};

/** The nearest whole note that the scale contains; of a scale without notes, just the nearest whole note. */
float snapNoteToScale (float note, const PitchScale&, OnATie = OnATie::down) noexcept;

} // namespace halcyne
