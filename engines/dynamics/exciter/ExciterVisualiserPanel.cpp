// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterVisualiserPanel.h"

#include "engines/dynamics/exciter/ExciterColours.h"
#include "engines/dynamics/exciter/ExciterTransformer.h"
#include "engines/dynamics/Inks.h"
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
using Bands = ExciterSpectrum::Bands;

constexpr size_t numBands = ExciterSpectrum::numBands;
// The grid draws a line every 12 dB between these two, eight in all.
constexpr DecibelAxis levels { 0.0f, -84.0f };
constexpr float fontHeight = 10.4f, textAlpha = 0.55f;

// Uses the same scale as the bands, so grid lines and markers stand exactly under the curves.
// Frequencies outside 20 Hz to 20 kHz land on the plot's edges.
float xOf (float frequency, juce::Rectangle<float> plot) noexcept
{
    return plot.getX() + ExciterSpectrum::placeOf (frequency) * plot.getWidth();
}

// The bands lie evenly on the scale of placeOf(), so the band's number alone gives x: in a plot
// 478 wide they are 2 apart, with the first and last on the edges.
juce::Point<float> pointOf (const Bands& bands, size_t band, juce::Rectangle<float> plot) noexcept
{
    return { plot.getX() + plot.getWidth() * (float) band / (numBands - 1), levels.clampedYOf (bands[band], plot) };
}

/** Through the middles between the bands. */
juce::Path makeRoundCurve (const Bands& bands, juce::Rectangle<float> plot)
{
    juce::Path curve;
    curve.startNewSubPath (pointOf (bands, 0, plot));

    // Each band is a control point and the curve passes through the middles, so a lone peak is
    // drawn lower than it is: -20 dB between neighbours at -40 dB reaches -25 dB.
    for (size_t band = 1; band + 1 < numBands; ++band)
        curve.quadraticTo (pointOf (bands, band, plot), (pointOf (bands, band, plot) + pointOf (bands, band + 1, plot)) * 0.5f);

    curve.lineTo (pointOf (bands, numBands - 1, plot));
    return curve;
}
} // namespace

ExciterVisualiserPanel::ExciterVisualiserPanel (DesignSystem& themeToUse, const ExciterTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow), ink (theme.getPaletteColour (DesignSystem::labelText))
{
}

// The spectrum moves on at each call, whatever the result, because its smoothing counts in calls.
bool ExciterVisualiserPanel::advanceFrame()
{
    const auto& display = engine.getCore().getDisplay();
    spectrum.update (display);
    std::vector<float> visible { display.meters.lowTune, display.meters.highTune };

    // Levels under the axis are raised to its bottom, so that movement nobody can see does not
    // count as a change. Widths lie between 0 and 1 and pass through as they are.
    for (const auto* bands : { &spectrum.dry, &spectrum.wet, &spectrum.wetPeak, &spectrum.width })
        for (const float value : *bands)
            visible.push_back (std::max (value, levels.bottom));

    return shown.update (visible);
}

void ExciterVisualiserPanel::paint (juce::Graphics& g)
{
    const auto frame = getLocalBounds().toFloat().reduced (1.0f);
    g.setColour (theme.getPaletteColour (DesignSystem::lightSurface));
    g.fillRoundedRectangle (frame, 8.0f);

    // The left margin holds the decibel labels and the bottom one the frequency labels. The lane
    // for the width then takes 7 of the 10 taken off the top, which leaves a gap of 3.
    auto plot = frame.reduced (10.0f, 6.0f).withTrimmedLeft (24.0f).withTrimmedBottom (fontHeight + 4.0f);
    const auto lane = plot.removeFromTop (10.0f).withHeight (7.0f);

    // Below about 86 by 68 in all, only the background is drawn.
    if (plot.getWidth() < 40.0f || plot.getHeight() < 30.0f)
        return;

    g.setFont (theme.getRegularFont (fontHeight));
    paintGrid (g, plot);
    // The fills come first so that the curves stay readable on top of them, with the dry one
    // uppermost.
    paintDifferences (g, plot);
    stroke (g, makeRoundCurve (spectrum.wetPeak, plot), 1.0f, ink.withAlpha (0.28f));
    stroke (g, makeRoundCurve (spectrum.wet, plot), 1.0f, ink.withAlpha (0.55f));
    stroke (g, makeRoundCurve (spectrum.dry, plot), 1.6f, ink);
    paintMarkers (g, plot);
    paintWidth (g, lane);
}

void ExciterVisualiserPanel::paintGrid (juce::Graphics& g, juce::Rectangle<float> plot) const
{
    for (int level = 0; level >= (int) levels.bottom; level -= 12)
    {
        const float y = levels.yOf ((float) level, plot);
        g.setColour (ink.withAlpha (level == 0 ? 0.25f : 0.12f));
        drawRow (g, plot, y);
        g.setColour (ink.withAlpha (textAlpha));
        drawLabel (g, juce::String (level), { 3.0f, y - 6.0f, 30.0f, 12.0f }, juce::Justification::centredLeft);
    }

    constexpr float labelPitch = 20.0f; // in a narrow picture the lowest lines crowd
    float lastLabelX = 0.0f;

    for (const int frequency : { 50, 100, 200, 500, 1000, 2000, 5000, 10000, 20000 })
    {
        const float x = xOf ((float) frequency, plot);
        g.setColour (ink.withAlpha (0.1f));
        drawColumn (g, plot, x);

        // Only the label is left out; the line is already drawn. In a plot 400 wide, 50 Hz and 100
        // Hz lie 15 apart, so 100 goes without a label, and 200, 39 from the last one drawn, gets
        // its own.
        if (x - lastLabelX < labelPitch)
            continue;

        lastLabelX = x;
        g.setColour (ink.withAlpha (textAlpha));
        drawLabel (g,
                   frequency < 1000 ? juce::String (frequency) : juce::String (frequency / 1000) + "k",
                   { x - 18.0f, plot.getBottom() + 2.0f, 36.0f, fontHeight + 2.0f });
    }
}

void ExciterVisualiserPanel::paintDifferences (juce::Graphics& g, juce::Rectangle<float> plot) const
{
    constexpr float smallestDifference = 0.25f; // dB
    const auto& meters = engine.getCore().getDisplay().meters;
    // The geometric mean, halfway between the two in octaves: 80 Hz and 3000 Hz give about 490 Hz.
    const float split = std::sqrt (meters.lowTune * meters.highTune);

    const auto colourOf = [&] (size_t band) {
        const float difference = spectrum.wet[band] - spectrum.dry[band];

        // The transparent colour stands for "no fill" and is skipped below.
        if (std::abs (difference) <= smallestDifference)
            return juce::Colour();

        // A loss takes the clarity colour at any frequency; only a gain is split into low and
        // high.
        return difference < 0.0f                          ? exciterColours::clarity
               : ExciterSpectrum::centreOf (band) < split ? exciterColours::low
                                                          : exciterColours::high;
    };

    for (size_t first = 0, end = 0; first < numBands; first = end)
    {
        const auto colour = colourOf (first);

        // The band at first always matches its own colour, so end moves on by at least one and the
        // outer loop cannot stall.
        while (end < numBands && colourOf (end) == colour)
            ++end;

        if (colour.isTransparent())
            continue;

        auto region = makePolyline ((int) (end - first), [&] (int i) { return pointOf (spectrum.wet, first + (size_t) i, plot); });

        // Goes back along the dry curve to close the outline. Counting down from end and using
        // band - 1 keeps the unsigned index from passing below 0: for first 5 and end 8 it visits
        // 7, 6 and 5.
        for (size_t band = end; band > first; --band)
            region.lineTo (pointOf (spectrum.dry, band - 1, plot));

        region.closeSubPath();
        g.setGradientFill (juce::ColourGradient::vertical (colour.withAlpha (0.85f), colour.withAlpha (0.45f), plot));
        g.fillPath (region);
    }
}

void ExciterVisualiserPanel::paintMarkers (juce::Graphics& g, juce::Rectangle<float> plot) const
{
    const auto paintMarker = [&] (const char* name, float frequency, juce::Colour colour) {
        const float x = xOf (frequency, plot);
        g.setColour (colour.withAlpha (0.9f));
        drawColumn (g, plot, x);
        drawLabel (g, name, { x + 3.0f, plot.getY() + 1.0f, 70.0f, fontHeight + 2.0f }, juce::Justification::centredLeft);
    };

    // The tunes are those the core reports, not the parameters, so the markers agree with the
    // split in paintDifferences().
    const auto& meters = engine.getCore().getDisplay().meters;
    paintMarker ("LOW TUNE", meters.lowTune, exciterColours::low);
    paintMarker ("AIR", ExciterClaritySection::frequency, exciterColours::clarity);
    paintMarker ("HIGH TUNE", meters.highTune, exciterColours::high);
}

void ExciterVisualiserPanel::paintWidth (juce::Graphics& g, juce::Rectangle<float> lane) const
{
    const float bandWidth = lane.getWidth() / (numBands - 1);
    g.setColour (ink.withAlpha (0.1f));
    g.fillRoundedRectangle (lane, 2.0f);

    // Each rectangle starts at its band and reaches to the next, so the last band has none.
    for (size_t band = 0; band + 1 < numBands; ++band)
    {
        if (ExciterSpectrum::centreOf (band) < ExciterClaritySection::frequency)
            continue;

        // The width serves directly as the opacity: a band with both channels alike leaves the
        // lane bare.
        g.setColour (exciterColours::clarity.withAlpha (spectrum.width[band]));
        // The extra half pixel overlaps the next rectangle, so no fine gaps show between them.
        g.fillRect (lane.withX (lane.getX() + bandWidth * (float) band).withWidth (bandWidth + 0.5f));
    }

    g.setColour (ink.withAlpha (textAlpha));
    drawLabel (g, "WIDTH", { 3.0f, 4.0f, 34.0f, lane.getHeight() + 6.0f }, juce::Justification::centredLeft);
}

} // namespace halcyne
