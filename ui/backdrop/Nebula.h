// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** Clouds that drift and slowly change their colours, small enough to be drawn many times a second. */
namespace nebula
{
inline constexpr int width = 384;
inline constexpr int height = 192;
inline constexpr int numPalettes = 5;

/** Renders one picture, which is RGB. The palette time runs from 0 to the number of palettes and blends each into the next. */
void render (juce::Image&, float time, float paletteTime);
} // namespace nebula

} // namespace halcyne
