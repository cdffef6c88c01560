// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

namespace halcyne
{

/** What both pages of the SequencerPanel have in the same place: a bar at the top and a column of controls at the right. */
struct SequencerLayout
{
    using Area = juce::Rectangle<float>;
    static constexpr int numRows = 12;

    explicit SequencerLayout (juce::Rectangle<int> panel)
        : width ((float) panel.getWidth()), height ((float) panel.getHeight())
    {
    }

    /** All that lies left of the column. */
    Area content() const noexcept
    {
        return { pad, pad, std::max (row (0).getX() - 2.0f * pad, 0.0f), std::max (height - 2.0f * pad, 0.0f) };
    }

    /** A key of the top bar that begins so far left of the bar's end. */
    Area barKey (float fromRight, float keyWidth) const noexcept { return { content().getRight() - fromRight, pad, keyWidth, barHeight }; }
    Area routeKey (int oscillator) const noexcept { return barKey (189.0f - 23.0f * (float) oscillator, 20.0f); }

    Area row (int index) const noexcept
    {
        const int rowsPerColumn = numRows / numColumns;
        return { width - (float) (numColumns - index / rowsPerColumn) * (columnWidth + pad),
                 pad + 10.0f + (float) (index % rowsPerColumn) * (rowHeight + 3.0f),
                 columnWidth,
                 rowHeight };
    }

    Area loadKey() const noexcept { return row (numRows - 1).withWidth (0.5f * columnWidth - 2.0f); }
    Area saveKey() const noexcept { return row (numRows - 1).withTrimmedLeft (0.5f * columnWidth + 2.0f); }

    const float width, height;
    const float pad = std::max (0.03f * height, 4.0f);
    const float barHeight = std::max (0.1f * height, 16.0f);
    const float columnWidth = std::max (0.16f * width, 120.0f);

    /** In a low window the column breaks in two, so that all its rows can still be read. */
    const int numColumns = height < 180.0f ? 2 : 1;
    const float rowHeight = std::max ((height - 2.0f * pad - 10.0f) / (float) (numRows / numColumns) - 3.0f, 1.0f);
};

} // namespace halcyne
