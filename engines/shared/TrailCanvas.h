// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** Collects lines in a picture, which is painted in one go.

    A loop of thousands of lines crosses itself everywhere. Stroked as a path it has its edges sorted in every row, and
    takes most of a frame.
*/
class TrailCanvas
{
public:
    /** Starts a picture of this size, with so many pixels for each unit. */
    void start (int width, int height, float newScale = 1.0f);

    /** What lies outside is left out. */
    void addLine (juce::Line<float>, float thickness, juce::Colour);

    void paint (juce::Graphics&) const;

private:
    juce::Image picture;
    float scale = 1.0f;
};

} // namespace halcyne
