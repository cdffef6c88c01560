// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne::particleColours
{

inline const juce::Colour accent { 0xff58c8e0 }, amber { 0xffffb023 }, chosenItem { 0xffd82898 };

/** For a count of particles: amber when the pool is full. */
inline juce::Colour forCount (int count, int max, float usualAlpha = 1.0f)
{
    return count < max ? accent.withAlpha (usualAlpha) : amber;
}

} // namespace halcyne::particleColours
