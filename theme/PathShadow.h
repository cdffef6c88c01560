// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** Draws a path's shadow or glow. It looks as the framework draws it, which works through the whole clip region for every
    shadow, however small: a hundred times slower in a large component. */
void drawPathShadow (juce::Graphics&, const juce::Path&, const juce::DropShadow&);

} // namespace halcyne
