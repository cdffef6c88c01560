// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** Which part of a sample the waveform view shows, and where its beats lie. Positions are shares of the sample's length. */
struct SampleTimeline
{
    static constexpr double beatsPerBar = 4.0;

    juce::Rectangle<float> area;
    double zoom = 1.0, viewStart = 0.0;
    double seconds = 1.0, hostBpm = 120.0; // the length as it is played

    bool operator== (const SampleTimeline&) const = default;

    float toX (double position) const { return area.getX() + (float) ((position - viewStart) * zoom) * area.getWidth(); }
    double toPosition (float x) const { return viewStart + (x - area.getX()) / (zoom * area.getWidth()); }
    bool shows (float x) const { return x >= area.getX() && x <= area.getRight(); }

    double getBeats() const { return seconds * hostBpm / 60.0; }
    double getSpacing (int linesPerBar) const { return beatsPerBar / linesPerBar / getBeats(); }

    int getLinesPerBar() const
    {
        return zoom > 40.0   ? 64
               : zoom > 16.0 ? 32
               : zoom > 6.0  ? 16
               : zoom > 2.0  ? 8
                             : 4;
    }

    /** To sixteenths, or to the lines where those are finer. */
    double snap (double position) const
    {
        const double spacing = getSpacing (std::max (getLinesPerBar(), 16));
        return std::round (position / spacing) * spacing;
    }
};

} // namespace halcyne
