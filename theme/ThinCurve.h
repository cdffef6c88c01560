// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** Draws a line of straight pieces that runs across, either way, up to about 1.5 pixels thick, in the current colour.

    For traces and spectra: stroking a jagged path has its edges sorted in every row, which takes ten times as long.
*/
void drawThinCurve (juce::Graphics&, const juce::Path&, float thickness = 1.0f);

} // namespace halcyne
