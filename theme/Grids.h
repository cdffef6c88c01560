// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/FrequencyAxis.h"

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

// The lines and labels behind the curves of visualisers.

struct GridStyle
{
    juce::Colour line, text; // a transparent text colour leaves the labels out
    juce::Font font;
    float labelHeight = 12.0f; // of the row at the foot of the area, where upright lines end
};

/** The levels, in dB, at the top and the bottom of a picture. */
struct DecibelAxis
{
    float top, bottom;

    /** Outside the area for levels beyond the axis. */
    float yOf (float decibels, juce::Rectangle<float> area) const noexcept
    {
        return area.getY() + area.getHeight() * (top - decibels) / (top - bottom);
    }

    float clampedYOf (float decibels, juce::Rectangle<float> area) const noexcept
    {
        return yOf (std::clamp (decibels, bottom, top), area);
    }
};

/** One upright line with its label below it, kept within the area: for grids of other kinds, such as beats. */
void paintGridColumn (juce::Graphics&, juce::Rectangle<float> area, float x, const juce::String& label, const GridStyle&);

/** Lines labelled "500" or "2k" on a logarithmic axis; those beyond its ends are left out. */
void paintFrequencyGrid (juce::Graphics&,
                         juce::Rectangle<float> area,
                         std::initializer_list<float> frequencies,
                         const GridStyle&,
                         juce::Range<float> axis = { FrequencyAxis::lowest, FrequencyAxis::highest });

/** The smallest of 0.01, 0.02, 0.05, 0.1 … seconds that divides a span into ten parts or fewer. */
double findTimeStep (double spanSeconds);

/** A line at every step of a span that starts at the left edge. Unless there is a function for them, labels read "200ms"
    where the step is below a second and "2s" otherwise. */
void paintTimeGrid (juce::Graphics&,
                    juce::Rectangle<float> area,
                    double spanSeconds,
                    double stepSeconds,
                    const GridStyle&,
                    const std::function<juce::String (double seconds)>& label = {});

/** Level lines, each with its number and the suffix at the left edge, just above it. */
void paintDecibelGrid (juce::Graphics&,
                       juce::Rectangle<float> area,
                       DecibelAxis,
                       std::initializer_list<int> decibels,
                       const GridStyle&,
                       const juce::String& suffix = {});

} // namespace halcyne
