// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>
#include <cstddef>

namespace halcyne
{

/** The notes of an octave that a pitch may be snapped to. */
struct PitchScale
{
    /** Of any octave; note 0 is the root. */
    constexpr bool contains (int note) const noexcept { return classes[(size_t) ((note % 12 + 12) % 12)]; }

    const char* name;
    std::array<bool, 12> classes;
};

/** Presets count by this order. */
inline constexpr std::array<PitchScale, 8> pitchScales { {
    { "Off", { 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1 } },
    { "Major", { 1, 0, 1, 0, 1, 1, 0, 1, 0, 1, 0, 1 } },
    { "Minor", { 1, 0, 1, 1, 0, 1, 0, 1, 1, 0, 1, 0 } },
    { "Pent Maj", { 1, 0, 1, 0, 1, 0, 0, 1, 0, 1, 0, 0 } },
    { "Pent Min", { 1, 0, 0, 1, 0, 1, 0, 1, 0, 0, 1, 0 } },
    { "Blues", { 1, 0, 0, 1, 0, 1, 1, 1, 0, 0, 1, 0 } },
    { "Maj Triad", { 1, 0, 0, 0, 1, 0, 0, 1, 0, 0, 0, 0 } },
    { "Min Triad", { 1, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 0 } },
} };

enum class OnATie
{
    down,
    up
};

/** The nearest whole note that the scale contains; of a scale without notes, just the nearest whole note. */
float snapNoteToScale (float note, const PitchScale&, OnATie = OnATie::down) noexcept;

} // namespace halcyne
