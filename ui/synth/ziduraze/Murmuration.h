// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** Ziduraze's name under a spiral of birds. While the phase goes from 0 to 1, each bird flies the whole spiral once. */
void drawZidurazeTitle (juce::Graphics&, juce::Rectangle<float>, float brightness, float phase);

} // namespace halcyne
