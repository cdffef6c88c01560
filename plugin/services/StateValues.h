// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <cmath>
#include <limits>
#include <optional>

namespace halcyne
{

/** Reads a number of a saved patch, from JSON or from an XML attribute.

    Nothing when it is missing or not finite, so that no damaged value ever reaches the sound. Text that holds no
    number reads as 0.
*/
inline std::optional<float> readFloat (const juce::var& value)
{
    const auto number = value.isVoid() || value.isUndefined() ? std::numeric_limits<float>::quiet_NaN() : (float) (double) value;
    return std::isfinite (number) ? std::optional<float> (number) : std::nullopt;
}

inline int readInt (const juce::var& value, int whenMissing)
{
    if (value.isInt())
        return value;

    const auto number = value.isVoid() || value.isUndefined() ? std::numeric_limits<double>::quiet_NaN() : (double) value;

    if (! std::isfinite (number))
        return whenMissing;

    return (int) juce::jlimit ((double) std::numeric_limits<int>::min(), (double) std::numeric_limits<int>::max(), number);
}

inline bool readBool (const juce::var& value, bool whenMissing)
{
    return value.isVoid() || value.isUndefined() ? whenMissing : (bool) value;
}

} // namespace halcyne
