// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>
#include <cmath>

namespace halcyne
{

// Notes, intervals and frequencies in equal temperament.

inline constexpr float concertPitch = 440.0f, concertNote = 69.0f;

inline constexpr std::array pitchClassNames { "C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B" };

/** From 0 to 11, also for a note below 0. */
constexpr int pitchClassOf (int note) noexcept
{
    return (note % 12 + 12) % 12;
}

inline float ratioOfSemitones (float semitones) noexcept
{
    return std::exp2 (semitones / 12.0f);
}

/** Notes are MIDI note numbers, and may have a fraction. */
inline float frequencyOfNote (float note) noexcept
{
    return concertPitch * ratioOfSemitones (note - concertNote);
}

inline float noteOfFrequency (float frequency) noexcept
{
    return concertNote + 12.0f * std::log2 (frequency / concertPitch);
}

/** Never negative. */
inline float semitonesBetween (float frequency, float other) noexcept
{
    return std::abs (12.0f * std::log2 (frequency / other));
}

} // namespace halcyne
