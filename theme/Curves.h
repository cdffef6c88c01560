// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/Grids.h"

#include <span>

namespace halcyne
{

/** A line through so many points, which a function gives by their index. */
template <typename PointAt>
juce::Path makePolyline (int numPoints, PointAt&& pointAt)
{
    juce::Path line;
    line.preallocateSpace (3 * numPoints + 8);

    for (int i = 0; i < numPoints; ++i)
    {
        if (i == 0)
            line.startNewSubPath (pointAt (i));
        else
            line.lineTo (pointAt (i));
    }

    return line;
}

/** A curve across the area through these heights, evenly spaced. Those that a straight piece passes anyway are left out,
    which makes a smooth curve many times quicker to draw. */
juce::Path makeCurveThrough (std::span<const float> ys, juce::Rectangle<float> area);

/** The same with a height for each pixel; the function gives y for a share of the width, 0..1. */
template <typename YAt>
juce::Path makeCurve (juce::Rectangle<float> area, YAt&& yAt)
{
    std::vector<float> ys ((size_t) juce::jmax (1, (int) area.getWidth()) + 1);

    for (size_t i = 0; i < ys.size(); ++i)
        ys[i] = yAt ((float) i / (float) (ys.size() - 1));

    return makeCurveThrough (ys, area);
}

/** What lies between a curve across the area and a level line, such as the area's bottom. */
juce::Path closeCurve (juce::Path curve, juce::Rectangle<float> area, float baselineY);

/** What one column of a picture shows of a spectrum, from one place among the bins to another: the highest of the bins
    where it covers some, and a smooth way between its neighbours where it covers none. */
float readSpectrumColumn (std::span<const float> bins, float firstBin, float lastBin) noexcept;

/** A smooth curve through the levels of a spectrum's bins, in dB, on a logarithmic axis. Fill and stroke the same one. */
juce::Path makeSpectrumCurve (std::span<const float> levels,
                              float binWidthHz,
                              juce::Rectangle<float> area,
                              DecibelAxis,
                              juce::Range<float> frequencies = { FrequencyAxis::lowest, FrequencyAxis::highest });

} // namespace halcyne
