// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** Collects lines of one colour in a mask, which is painted in one go.

    A loop of thousands of lines crosses itself everywhere. Stroked as a path it has its edges sorted in every row, and
    takes most of a frame.
*/
class TrailCanvas
{
public:
    /** Starts a picture. */
    void clear (int newWidth, int newHeight);

    /** What lies outside is left out. */
    void addLine (juce::Line<float>, float thickness, float alpha) noexcept;

    void paint (juce::Graphics&, juce::Colour);

private:
    int width = 0, height = 0;
    std::vector<float> coverage;
    juce::Image mask;
};

} // namespace halcyne
