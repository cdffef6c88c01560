// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** What keeps pictures sharp, and free of patterns of their own, on the pixels of the screen. */

/** How far a point of a component lies from the next whole pixel of the screen, where a picture that was painted for the
    screen's own pixels belongs. The scale is that of the context it is drawn in. */
juce::Point<float> getOffsetToPixel (const juce::Component&, juce::Point<float> point, float scale);

/** Halves a picture as often as it stays wider than this. Drawing a large picture small would skip most of its pixels;
    halving takes them all in. */
juce::Image halveDownTo (juce::Image, int width);

} // namespace halcyne
