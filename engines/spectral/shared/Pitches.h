// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cmath>

namespace halcyne
{

inline float ratioOfSemitones (float semitones) noexcept
{
    return std::exp2 (semitones / 12.0f);
}

/** Notes are MIDI note numbers, and may have a fraction. */
inline float frequencyOfNote (float note) noexcept
{
    return 440.0f * ratioOfSemitones (note - 69.0f);
}

inline float noteOfFrequency (float frequency) noexcept
{
    return 69.0f + 12.0f * std::log2 (frequency / 440.0f);
}

/** Never negative. */
inline float semitonesBetween (float frequency, float other) noexcept
{
    return std::abs (12.0f * std::log2 (frequency / other));
}

} // namespace halcyne
