// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/ImageStretcher.h"

#include <juce_dsp/juce_dsp.h>

namespace halcyne
{

/** Hundreds of soft, overlapping lights in one picture. They have no detail, so they are laid over each other at a fraction
    of the size and enlarged once: a scaled sprite for each would take many times as long. */
class GlowLayer
{
public:
    /** The sizes of a cell, in pixels: for bells alone, and for shapes with edges. */
    static constexpr int coarseCells = 4, fineCells = 2;

    explicit GlowLayer (int cellSizeToUse = coarseCells) : cellSize ((float) cellSizeToUse) {}

    /** Empties it, for an area of this size. */
    void start (int width, int height);

    /** A Gaussian bell that has fallen to a quarter at its radius. */
    void add (juce::Point<float> centre, float radius, juce::Colour);

    /** A line with square ends. */
    void addLine (juce::Line<float>, float thickness, juce::Colour);

    /** A filled ellipse, turned by an angle in radians. */
    void addEllipse (juce::Point<float> centre, juce::Point<float> radii, float angle, juce::Colour);

    void paint (juce::Graphics&);

private:
    using Light = juce::dsp::SIMDRegister<float>; // alpha, and red, green and blue times that

    static Light lightOf (juce::Colour) noexcept;

    /** The cells within this reach of a place, which count as lit from now on. */
    juce::Rectangle<int> touch (juce::Point<float> centre, juce::Point<float> reach) noexcept;

    void fillCoarseImage();

    const float cellSize;
    std::vector<Light> cells;
    std::vector<float> across;
    juce::Rectangle<int> grid, lit; // in cells
    juce::Image coarse, fine;
    ImageStretcher stretcher;
};

} // namespace halcyne
