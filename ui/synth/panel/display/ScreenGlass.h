// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** The dark blue screen of the synthesiser's displays. */
void paintScreen (juce::Graphics&, juce::Rectangle<float>);

/** What lies over it: dark corners, the shadow of its frame and a gloss. */
void paintScreenGlass (juce::Graphics&, juce::Rectangle<float>, float scale);

} // namespace halcyne
