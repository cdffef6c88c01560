// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/chorus/ChorusVisualiser.h"

#include "engines/filters/chorus/ChorusTransformer.h"
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// Draws the sound of the chorus as a sea of lines seen in perspective. For each frame
// advanceFrame() smooths the core's level into an energy and moves the phase of the waves on;
// paint() then turns the voices into sources, computes one mesh of points from them and draws
// lines and discs from that mesh. The sea is computed in its own units, 10 wide and 8 deep, and
// makeMesh() alone converts these to pixels.
constexpr float twoPi = juce::MathConstants<float>::twoPi;
constexpr float seaWidth = 10.0f, seaDepth = 8.0f;
} // namespace

ChorusVisualiser::ChorusVisualiser (DesignSystem& themeToUse, const ChorusTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool ChorusVisualiser::advanceFrame()
{
    // Shares of the remaining way per frame, so the level leaps up and sinks slowly: from 0
    // towards 0.4 it reaches 0.2 in one frame, but from 0.4 towards 0 only 0.368.
    constexpr float rise = 0.5f, fall = 0.08f;
    constexpr double longestStep = 0.1; // seconds; the sea doesn't jump after a pause

    const float newLevel = engine.getCore().getDisplay().level;
    level = juce::jlimit (0.0f, 1.0f, level + (newLevel - level) * (newLevel > level ? rise : fall));
    // The root lifts quiet sounds: a level of 0.01 gives 0.2, and from 0.25 on the energy is full.
    energy = std::min (1.0f, 2.0f * std::sqrt (level));

    const double now = juce::Time::getMillisecondCounterHiRes();
    // The limit also covers the first frame, when lastFrame is still 0 and the difference is the
    // whole count of the clock.
    const double elapsed = juce::jlimit (0.0, longestStep, 0.001 * (now - std::exchange (lastFrame, now)));
    // Adds up steps of real time, so the speed of the swell doesn't depend on the frame rate. At a
    // rate of 0.5 it moves 1.2 radians a second.
    phase += (0.6f + 1.2f * getRate()) * (float) elapsed;
    return true; // the swell never rests
}

float ChorusVisualiser::getRate() const
{
    return engine.getParameters()[ChorusTransformer::Parameter::rate];
}

std::vector<ChorusVisualiser::Source> ChorusVisualiser::findSources() const
{
    const auto& display = engine.getCore().getDisplay();
    std::vector<Source> sources ((size_t) (int) display.numVoices);

    // Three voices stand at 0.2, 0.5 and 0.8. There must be at least two, because the places are
    // divided by one less than their number.
    for (size_t i = 0; i < sources.size(); ++i)
        sources[i] = { 0.2f + 0.6f * (float) i / (float) (sources.size() - 1), display.phases[i] };

    return sources;
}

/** The swell of the whole sea, and a ring of waves around each source. */
float ChorusVisualiser::heightAt (float x, float z, const std::vector<Source>& sources) const
{
    // The swell doesn't depend on the energy and stays within 0.23 either way, so the sea moves in
    // silence too.
    float height = 0.15f * std::sin (0.7f * phase + 1.8f * x) * std::sin (1.4f * z + 0.5f * phase)
                   + 0.08f * std::sin (3.2f * x - 1.1f * phase + 0.9f * z);
    const float speed = 3.0f + 4.0f * getRate();

    for (const auto& source : sources)
    {
        const float sourceX = (source.place - 0.5f) * seaWidth;
        // Bends the row of sources into an arc: one in the middle lies at 4.3, those at 0.2 and
        // 0.8 at about 3.97.
        const float sourceZ = 3.5f + 0.8f * std::sin (0.5f * twoPi * source.place);
        const float distance = std::hypot (x - sourceX, z - sourceZ);
        // The phase is subtracted from the distance, so the rings run outwards. They fade on the
        // way, to about 0.37 of their height at a distance of 4, and vanish when the energy is 0.
        height +=
            0.8f * energy * std::exp (-0.25f * distance) * std::sin (2.5f * distance - speed * phase + twoPi * source.phase);
    }

    return height;
}

ChorusVisualiser::Mesh ChorusVisualiser::makeMesh (juce::Rectangle<float> area, const std::vector<Source>& sources) const
{
    // The pixels for a height of 1 in the nearest row: 5.4% of the area's height in silence, 18%
    // at full energy.
    const float swing = (0.3f + 0.7f * energy) * 0.18f * area.getHeight();
    Mesh mesh;

    for (int row = 0; row < numRows; ++row)
    {
        const float depth = (float) row / (float) (numRows - 1);
        // Crowds the far rows together as perspective does: half of the depth is already 0.67 of
        // the way to the horizon. Baseline, width and wave height all follow this value, while the
        // waves themselves are computed from the even depth.
        const float distance = 1.0f - std::pow (1.0f - depth, 1.6f);
        const float baseline = area.getY() + area.getHeight() * (0.98f - 0.83f * distance);
        const float width = area.getWidth() * (1.0f - 0.76f * distance);
        float sum = 0.0f;

        for (int column = 0; column < numColumns; ++column)
        {
            const float across = (float) column / (float) (numColumns - 1) - 0.5f;
            const float height = heightAt (across * seaWidth, depth * seaDepth, sources);
            // The height is subtracted because y grows downwards. The farthest row keeps 0.3 of
            // the swing and 0.24 of the width.
            mesh.points[(size_t) row][(size_t) column] = { area.getCentreX() + across * width,
                                                           baseline - height * swing * (1.0f - 0.7f * distance) };
            sum += height;
        }

        mesh.meanHeights[(size_t) row] = sum / (float) numColumns;
    }

    return mesh;
}

//==============================================================================
void ChorusVisualiser::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (2.0f);

    if (area.getWidth() < 40.0f || area.getHeight() < 30.0f)
        return;

    const juce::Colour water (0xff1a4466);
    const auto sea = area.withTrimmedTop (0.15f * area.getHeight());
    g.setGradientFill (
        juce::ColourGradient::vertical (water.withAlpha (0.0f), sea.getY(), water.withAlpha (0.85f), sea.getBottom()));
    g.fillRect (sea);

    // Lines and discs share one mesh, so the discs ride exactly on the waves that are drawn.
    const auto sources = findSources();
    const auto mesh = makeMesh (area, sources);
    paintMesh (g, mesh);
    paintSources (g, mesh, sources);
}

void ChorusVisualiser::paintMesh (juce::Graphics& g, const Mesh& mesh) const
{
    const auto strokeLine = [&] (int numPoints, float thickness, auto&& pointAt) {
        g.strokePath (makePolyline (numPoints, pointAt), juce::PathStrokeType (thickness));
    };

    for (int row = 0; row < numRows; ++row)
    {
        const float nearness = 1.0f - (float) row / (float) (numRows - 1);
        // A row whose mean height is 0 gets the colour half-way between the two; higher rows lean
        // to secondary, lower ones to tertiary.
        const float crest = juce::jlimit (0.0f, 1.0f, 0.5f + 0.5f * mesh.meanHeights[(size_t) row]);
        const auto& points = mesh.points[(size_t) row];

        g.setColour (tertiary
                         .interpolatedWith (secondary, crest)
                         .withAlpha (0.2f + 0.6f * nearness));
        strokeLine (numColumns, 0.6f + 0.8f * nearness, [&] (int column) { return points[(size_t) column]; });
    }

    g.setColour (primary.withAlpha (0.15f));

    // Every second column is enough to tie the rows together without covering them.
    for (int column = 0; column < numColumns; column += 2)
        strokeLine (numRows, 0.5f, [&] (int row) { return mesh.points[(size_t) row][(size_t) column]; });
}

void ChorusVisualiser::paintSources (juce::Graphics& g, const Mesh& mesh, const std::vector<Source>& sources) const
{
    constexpr size_t sourceRow = 11;

    for (const auto& source : sources)
    {
        // Takes the nearest mesh point to the left: with 50 columns, places of 0.2, 0.5 and 0.8
        // fall on columns 9, 24 and 39.
        const auto centre = mesh.points[sourceRow][(size_t) (source.place * (float) (numColumns - 1))];
        // The disc pulses with its voice's LFO, between 3.8 and 7 pixels at full energy, and rests
        // at 3 pixels in silence.
        const float radius = 3.0f + 4.0f * energy * (0.6f + 0.4f * std::sin (twoPi * source.phase));
        const auto disc = juce::Rectangle (2.0f * radius, 2.0f * radius).withCentre (centre);

        g.setColour (secondary.withAlpha (0.3f * energy));
        // A halo of twice the radius, drawn first so that the disc lies on top.
        g.fillEllipse (disc.expanded (radius));
        g.setColour (secondary.withAlpha (0.7f + 0.3f * energy));
        g.fillEllipse (disc);
    }
}

} // namespace halcyne
