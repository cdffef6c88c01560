// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/particles/ParticleWaveCanvas.h"

#include "theme/Curves.h"
#include "ui/synth/particles/ParticleColours.h"

namespace halcyne
{

namespace
{
// Samples a table into rows of points and draws them as one line or as a terrain. Both ways go
// through readRow, which applies zoom and offset and reads the library's set if there is one, else
// the built-in shape. The terrain's rows are kept in a grid with a version number, which goes to
// the terrain drawing along with the cached picture, so turning the view samples only the current
// row anew.
constexpr int pointsPerRow = 220, rowsOfAShape = 32;
constexpr int maxRows = 128; // more would fall on the same pixels, and make turning slow

/** The position of the frame that is nearest. */
float snapToFrame (const MipSet& set, float position)
{
    const auto last = (float) (set.numFrames - 1);
    // With 5 frames, 0.3 becomes 1.2, rounds to frame 1 and gives 0.25. A single frame leaves no
    // range to divide by, so it sits in the middle.
    return set.numFrames > 1 ? std::round (position * last) / last : 0.5f;
}

/** The visible part of one cycle. */
void readRow (const ParticleWaveCanvas::Subject& subject, float position, std::span<float> row)
{
    constexpr float limit = 1.5f, endOfCycle = 0.999f;
    const auto* set = subject.set.get();

    for (size_t i = 0; i < row.size(); ++i)
    {
        // Zoom narrows the visible span and offset shifts it: at zoom 4 and offset 0.5 the row
        // covers 0.5 to 0.75. A row needs at least two points, because its size less one is a
        // divisor.
        const float phase = juce::jlimit (0.0f, 1.0f, (float) i / (float) (row.size() - 1) / subject.view.zoom + subject.view.offset);
        const float value =
            set != nullptr ? sampleWaveTable (set->left(), set->numFrames, snapToFrame (*set, position), endOfCycle * phase, {})
                           : sampleBuiltInParticleTable (subject.table, phase, position);
        row[i] = juce::jlimit (-limit, limit, value);
    }
}
} // namespace

void ParticleWaveCanvas::drawFlat (juce::Graphics& g, juce::Rectangle<float> area, const Subject& subject) const
{
    const bool isBuiltIn = subject.set == nullptr;
    const int numPoints = isBuiltIn ? juce::jmax ((int) area.getWidth(), 64) : pointsPerRow;
    const float height = isBuiltIn ? 0.44f : 0.4f;
    std::vector<float> row ((size_t) numPoints);
    readRow (subject, subject.position, row);

    if (isBuiltIn)
    {
        g.setColour (particleColours::accent.withAlpha (0.18f));
        g.drawHorizontalLine ((int) area.getCentreY(), area.getX(), area.getRight());
    }

    const auto pointAt = [&] (int i) {
        return area.getRelativePoint ((float) i / (float) (numPoints - 1), 0.5f - height * row[(size_t) i]);
    };
    g.setColour (isBuiltIn ? particleColours::accent : juce::Colours::white);
    g.strokePath (makePolyline (numPoints, pointAt), juce::PathStrokeType (isBuiltIn ? 1.8f : 1.6f));
}

void ParticleWaveCanvas::drawTerrain (juce::Graphics& g, juce::Rectangle<float> area, const Subject& subject)
{
    const int numRows = subject.set != nullptr ? juce::jmin (subject.set->numFrames, maxRows) : rowsOfAShape;
    const float position = subject.set != nullptr ? snapToFrame (*subject.set, subject.position) : subject.position;
    std::array<float, pointsPerRow> current;

    updateGrid (subject, numRows);
    readRow (subject, position, current);
    drawWavetableTerrain3D (g,
                            area,
                            picture,
                            gridVersion,
                            false,
                            grid.data(),
                            numRows,
                            pointsPerRow,
                            subject.view.yaw,
                            subject.view.pitch,
                            juce::Colour (0xff88cce6),
                            current.data(),
                            position - 0.5f);
}

void ParticleWaveCanvas::updateGrid (const Subject& subject, int numRows)
{
    // Yaw and pitch are not compared, since they do not alter the samples. The weak pointer does
    // not keep a set alive, and gives null after a built-in table, which matches that table's
    // missing set. The grid's table starts as RANDOM, for which the view shows a notice instead,
    // so the first terrain fills the grid.
    if (subject.table == gridTable && subject.set == gridSet.lock() && juce::exactlyEqual (subject.view.zoom, gridView.zoom)
        && juce::exactlyEqual (subject.view.offset, gridView.offset))
        return;

    grid.resize ((size_t) numRows * pointsPerRow);

    // The rows are spread over the whole table: with 256 frames and 128 rows, row 1 falls at 2.007
    // and shows frame 2.
    for (int row = 0; row < numRows; ++row)
        readRow (subject,
                 (float) row / (float) juce::jmax (1, numRows - 1),
                 std::span (grid).subspan ((size_t) row * pointsPerRow, pointsPerRow));

    gridTable = subject.table;
    gridSet = subject.set;
    gridView = subject.view;
    ++gridVersion;
}

} // namespace halcyne
