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
    /** Empties it, for an area of this size. */
    void start (int width, int height);

    /** A Gaussian bell that has fallen to a quarter at its radius. */
    void add (juce::Point<float> centre, float radius, juce::Colour);

    void paint (juce::Graphics&);

private:
    using Light = juce::dsp::SIMDRegister<float>; // alpha, and red, green and blue times that

    void fillCoarseImage();

    std::vector<Light> cells;
    std::vector<float> across;
    juce::Rectangle<int> grid, lit; // in cells
    juce::Image coarse, fine;
    ImageStretcher stretcher;
};

} // namespace halcyne
