// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/KeyZone.h"

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

class DesignSystem;

/** Draws the 88 keys of a piano with a zone on them, red where it is loud and blue where it is quiet, and the names of its
    ends above the area. A root note on the keyboard gets a mark. */
void drawKeyZoneKeyboard (juce::Graphics&, const DesignSystem&, juce::Rectangle<float> area, const KeyZone&, int rootNote);

} // namespace halcyne
