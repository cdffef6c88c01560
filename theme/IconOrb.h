// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** Draws the little lamp that stands for an engine or an alert's icon. The glow goes from 0, unlit, to 1. */
void drawIconOrb (juce::Graphics&, float centreX, float centreY, float diameter, float glow, juce::Colour);

} // namespace halcyne
