// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/Grids.h"

namespace halcyne
{

namespace
{
// Paints grid lines one pixel wide, with labels, over a picture. The frequency and time grids turn
// their values into x positions and leave the drawing to paintGridColumn(), while the decibel grid
// draws its horizontal lines itself. All labels pass through here, and a transparent text colour
// leaves just the lines. findTimeStep() offers a step that suits paintTimeGrid().
void paintLabel (juce::Graphics& g,
                 const juce::String& text,
                 juce::Rectangle<float> place,
                 juce::Justification justification,
                 const GridStyle& style)
{
    if (style.text.isTransparent())
        return;

    g.setColour (style.text);
    g.setFont (style.font);
    g.drawText (text, place, justification, false);
}
} // namespace

void paintGridColumn (juce::Graphics& g, juce::Rectangle<float> area, float x, const juce::String& label, const GridStyle& style)
{
    // This also shortens the area, so the line ends above the row of labels.
    const auto row = area.removeFromBottom (style.labelHeight);
    g.setColour (style.line);
    g.fillRect (area.withX (std::floor (x)).withWidth (1.0f));

    const float width = style.font.getHeight() * 0.6f * (float) (label.length() + 1); // a digit is narrower than that
    // A label is centred on its line but pushed inwards at the edges, so the first and last ones
    // are not cut off.
    const auto place = row.withWidth (width).withCentre ({ std::floor (x), row.getCentreY() }).constrainedWithin (row);
    paintLabel (g, label, place, juce::Justification::centred, style);
}

void paintFrequencyGrid (juce::Graphics& g,
                         juce::Rectangle<float> area,
                         std::initializer_list<float> frequencies,
                         const GridStyle& style,
                         juce::Range<float> axis)
{
    for (const float frequency : frequencies)
    {
        if (frequency < axis.getStart() || frequency > axis.getEnd())
            continue;

        // The share of the axis on a logarithmic scale: on 20..20000, 200 Hz lies at log 10 / log
        // 1000, a third of the way.
        const float place = std::log (frequency / axis.getStart()) / std::log (axis.getEnd() / axis.getStart());
        const int hertz = juce::roundToInt (frequency);
        // 500 becomes "500", 2000 becomes "2k" and 2500 becomes "2.5k".
        const auto label = hertz < 1000 ? juce::String (hertz) : juce::String (hertz / 1000.0, hertz % 1000 == 0 ? 0 : 1) + "k";
        paintGridColumn (g, area, area.getX() + place * area.getWidth(), label, style);
    }
}

double findTimeStep (double spanSeconds)
{
    constexpr double mostParts = 10.0, longestStep = 1000.0;

    // Tries 0.01, 0.02, 0.05, 0.1 and so on, and takes the first step that divides the span into
    // at most ten parts. For 3 seconds, 0.2 reaches only 2, so the step is 0.5. The tiny allowance
    // keeps a span of exactly ten steps from failing through rounding.
    for (double decade = 0.01; decade < longestStep; decade *= 10.0)
        for (const double digit : { 1.0, 2.0, 5.0 })
            if (spanSeconds <= mostParts * digit * decade * (1.0 + 1.0e-9))
                return digit * decade;

    return longestStep;
}

void paintTimeGrid (juce::Graphics& g,
                    juce::Rectangle<float> area,
                    double spanSeconds,
                    double stepSeconds,
                    const GridStyle& style,
                    const std::function<juce::String (double)>& label)
{
    constexpr int mostLines = 256;

    // Neither edge gets a line: counting starts at 1 and stops before the span's end. The limit
    // ends the loop even when the step is tiny or zero.
    for (int line = 1; line <= mostLines && line * stepSeconds < spanSeconds; ++line)
    {
        const double seconds = line * stepSeconds;
        // The unit follows the step, not the time, so one grid never mixes units: steps of 0.5
        // give "500ms" and "1000ms".
        const auto text = label != nullptr    ? label (seconds)
                          : stepSeconds < 1.0 ? juce::String (juce::roundToInt (1000.0 * seconds)) + "ms"
                                              : juce::String (juce::roundToInt (seconds)) + "s";
        paintGridColumn (g, area, area.getX() + (float) (seconds / spanSeconds) * area.getWidth(), text, style);
    }
}

void paintDecibelGrid (juce::Graphics& g,
                       juce::Rectangle<float> area,
                       DecibelAxis axis,
                       std::initializer_list<int> decibels,
                       const GridStyle& style,
                       const juce::String& suffix)
{
    for (const int level : decibels)
    {
        const auto line = area.withY (std::floor (axis.yOf ((float) level, area))).withHeight (1.0f);
        g.setColour (style.line);
        g.fillRect (line);

        // The label stands one pixel above its line: at y = 100 with a height of 12 it covers
        // 87..99. Near the top it is pushed down into the area and may then cover the line.
        const auto above = line.withHeight (style.labelHeight).translated (0.0f, -style.labelHeight - 1.0f);
        const auto place = above.constrainedWithin (area).withTrimmedLeft (2.0f);
        paintLabel (g, juce::String (level) + suffix, place, juce::Justification::centredLeft, style);
    }
}

} // namespace halcyne
