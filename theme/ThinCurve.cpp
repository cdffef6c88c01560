// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/ThinCurve.h"

namespace halcyne
{

/** One upright stroke for each column of the screen's pixels. */
static void drawPiece (juce::Graphics& g, juce::Point<float> from, juce::Point<float> to, float thickness, float scale)
{
    // The columns below are counted from left to right, so a piece that runs leftwards is turned
    // round.
    if (to.x < from.x)
        std::swap (from, to);

    // Both ends are rounded to whole columns, so neighbouring pieces meet without a gap or an
    // overlap. An upright piece still gets one column.
    const int first = juce::roundToInt (from.x * scale), numColumns = juce::jmax (1, juce::roundToInt (to.x * scale) - first);
    const float rise = (to.y - from.y) / (float) numColumns;
    // A steep piece needs taller strokes to stay connected: with a rise of 3 per column and a
    // thickness of 1, each is about 3.2 high.
    const float height = std::sqrt (rise * rise + thickness * thickness);

    if (! std::isfinite (height))
        return;

    for (int column = 0; column < numColumns; ++column)
        g.fillRect ((float) (first + column) / scale, from.y + ((float) column + 0.5f) * rise - 0.5f * height, 1.0f / scale, height);
}

void drawThinCurve (juce::Graphics& g, const juce::Path& curve, float thickness)
{
    const float scale = g.getInternalContext().getPhysicalPixelScaleFactor();
    juce::Point<float> last;

    for (juce::Path::Iterator piece (curve); piece.next();)
    {
        const juce::Point point (piece.x1, piece.y1);

        // Other elements draw nothing. The start of a sub-path only moves the point from which the
        // next line runs.
        if (piece.elementType == juce::Path::Iterator::lineTo)
            drawPiece (g, last, point, thickness, scale);

        last = point;
    }
}

} // namespace halcyne
