// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/delays/echo/StereoEchoVisualiser.h"

#include "theme/Grids.h"

namespace halcyne
{

namespace
{
// Draws the echoes as bars whose heights follow the feedback, along a time axis with grid lines.
// paint() reads the settings once and works out the span in seconds that the width stands for.
// paintEchoes() and paintGrid() both get it, so bars and lines keep one scale. paintEchoes() finds
// places and levels, and paintEcho() makes a bar of each. advanceFrame() moves the shared frame,
// which sets the playhead's place and the glow of the bars near it.
constexpr int framesInSweep = 60, numEchoes = 8;
const std::array barColours { juce::Colour (0xffff4488), juce::Colour (0xff00ddcc) }; // left and right
const std::array glowColours { juce::Colour (0xffff88bb), juce::Colour (0xff66ffee) };

void drawAcrossSides (juce::Graphics& g, juce::Line<float> line, float alpha, float thickness)
{
    g.setGradientFill ({ barColours[0].withAlpha (alpha), line.getStart(), barColours[1].withAlpha (alpha), line.getEnd(), false });
    g.drawLine (line, thickness);
}

/** The longest that makes three to eight parts. */
double findBeatStep (double numBeats)
{
    // Halving from the longest step, the first that fits is the longest: 10 beats hold no step of
    // 16, one of 8, two of 4 and five of 2, so the step is 2.
    for (double step = 16.0; step >= 0.25; step /= 2.0)
        if (const auto parts = (int) (numBeats / step); parts >= 3 && parts <= 8)
            return step;

    // Reached from 144 beats on, where steps of 16 make more than eight parts, or below 0.75. 300
    // beats give 16 * 3 = 48, which makes six parts.
    return numBeats > 16.0 ? 16.0 * std::ceil (numBeats / 128.0) : 4.0;
}

juce::String describeSeconds (double seconds)
{
    return seconds >= 1.0 ? juce::String (seconds, 1) + "s" : juce::String ((int) (1000.0 * seconds)) + "ms";
}
} // namespace

StereoEchoVisualiser::StereoEchoVisualiser (DesignSystem& themeToUse, const StereoEchoTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool StereoEchoVisualiser::advanceFrame()
{
    frame = (frame + 1) % framesInSweep;
    return true;
}

void StereoEchoVisualiser::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (2.0f);

    if (area.getWidth() < 12.0f || area.getHeight() < 16.0f)
        return;

    const auto settings = engine.getSettings();
    // The eighth echo of the slower side lands on the right edge: 0.5 s and 0.25 s give a span of
    // 4 s, and the faster side's eighth stands at half the width. With next to no delay the span
    // is 2 s, so nothing is divided by zero.
    const double wanted = numEchoes * std::ranges::max (settings.seconds), span = wanted < 0.01 ? 2.0 : wanted;
    const float middle = std::floor (area.getCentreY());

    g.setColour (juce::Colours::black.withAlpha (0.1f));
    g.fillRoundedRectangle (area, 4.0f);
    g.setColour (juce::Colours::white.withAlpha (0.08f));
    g.fillRect (area.reduced (4.0f).withY (middle).withHeight (1.0f));

    g.setFont (juce::FontOptions (9.0f));

    for (const size_t side : { 0u, 1u })
    {
        g.setColour (barColours[side].withAlpha (0.6f));
        g.drawText (side == 0 ? "L" : "R", 5, side == 0 ? 3 : (int) middle + 1, 12, 10, juce::Justification::centredLeft);
    }

    paintEchoes (g, area, settings, span);

    const float playhead = area.getX() + area.getWidth() * (float) frame / framesInSweep;
    drawAcrossSides (g, { playhead, area.getY() + 2.0f, playhead, area.getBottom() - 2.0f }, 0.6f, 1.5f);
    paintGrid (g, area.reduced (0.0f, 1.0f), span);
}

void StereoEchoVisualiser::paintEchoes (juce::Graphics& g,
                                        juce::Rectangle<float> area,
                                        const StereoEchoCore::Settings& settings,
                                        double span) const
{
    std::array levels { 1.0f, 1.0f };

    for (int echo = 1; echo <= numEchoes; ++echo)
    {
        const auto xOf = [&] (size_t side) { return area.getX() + area.getWidth() * (float) (echo * settings.seconds[side] / span); };
        // Multiplied before drawing, as the first echo has already been through the feedback: 0.5
        // gives 0.5, 0.25, 0.125.
        levels = { levels[0] * settings.feedback[0], levels[1] * settings.feedback[1] };

        // Cross feed blends the heights, not the places: levels of 0.8 and 0.4 at 0.25 are drawn
        // as 0.7 and 0.5.
        for (const size_t side : { 0u, 1u })
            paintEcho (g, area, side, xOf (side), std::lerp (levels[side], levels[1 - side], settings.crossFeed));

        // The geometric mean makes the link vanish when either side is silent.
        if (const float link = 0.25f * settings.crossFeed * std::sqrt (levels[0] * levels[1]); link > 0.02f)
            drawAcrossSides (g, { xOf (0), area.getCentreY() - 2.0f, xOf (1), area.getCentreY() + 2.0f }, link, 1.0f);
    }
}

void StereoEchoVisualiser::paintEcho (juce::Graphics& g, juce::Rectangle<float> area, size_t side, float x, float level) const
{
    const float height = 0.85f * level * (0.5f * area.getHeight() - 2.0f);

    if (height < 1.0f)
        return;

    const float width = std::clamp (area.getWidth() / 24.0f, 3.0f, 8.0f);
    // Must follow the same formula as in paint(), or the glow would part from the playhead.
    const float playhead = area.getX() + area.getWidth() * (float) frame / framesInSweep;
    // Falls from 1 at the playhead to 0 at four bar widths: with a width of 5, a bar 10 pixels
    // away has 0.5 and a glow of 0.75.
    const float nearness = std::max (1.0f - std::abs (playhead - x) / (4.0f * width), 0.0f), glow = 0.5f + 0.5f * nearness;
    const auto standing = [&] (float w, float h) {
        return juce::Rectangle (x - 0.5f * w, area.getCentreY() - (side == 0 ? h : 0.0f), w, h);
    };

    g.setColour (glowColours[side].withAlpha (0.3f * glow));
    g.fillRoundedRectangle (standing (1.6f * width, height + 2.0f), 0.5f * width);
    g.setColour (barColours[side].withAlpha (glow));
    g.fillRoundedRectangle (standing (0.8f * width, height), 0.3f * width);
    g.setColour (juce::Colours::white.withAlpha (0.7f * glow * nearness));
    g.fillEllipse (standing (4.0f, 4.0f));
}

void StereoEchoVisualiser::paintGrid (juce::Graphics& g, juce::Rectangle<float> area, double span) const
{
    const GridStyle style {
        juce::Colours::white.withAlpha (0.12f), juce::Colours::white.withAlpha (0.25f), juce::FontOptions (8.0f), 10.0f
    };
    constexpr double shortOfEdge = 1.0 - 1.0e-9; // no line on the edge itself, however the steps are rounded

    if (engine.hasSyncedSide())
    {
        const double numBeats = span * engine.getTempo() / 60.0;
        // The step is chosen for a hair more beats, so that a count which rounding left just below
        // three parts still makes three.
        paintTimeGrid (g, area, numBeats * shortOfEdge, findBeatStep (numBeats / shortOfEdge), style, describeBeats);
    }
    else
    {
        paintTimeGrid (g, area, span * shortOfEdge, span / (std::clamp ((int) (2.0 * span), 2, 6) + 1), style, describeSeconds);
    }
}

juce::String StereoEchoVisualiser::describeBeats (double beats)
{
    if (beats < 1.0)
        return "1/" + juce::String ((int) (1.0 / beats));

    if (beats < 4.0)
        return juce::String ((int) beats) + (beats < 2.0 ? " beat" : " beats");

    // Four beats make a bar: 6 beats read "1+2", 8 read "2 bars".
    const int bars = (int) (beats / 4.0);
    const double rest = beats - 4.0 * bars;
    return juce::String (bars) + (rest >= 0.01 ? "+" + juce::String ((int) rest) : bars == 1 ? " bar"
                                                                                             : " bars");
}

} // namespace halcyne
