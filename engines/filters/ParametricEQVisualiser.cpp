// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/ParametricEQVisualiser.h"

namespace halcyne
{

namespace
{
// Draws the equaliser's response over the plot: a decibel grid behind the spectrum, then the
// filled curve, then a coloured stretch, label and marker for each band. One snapshot of the
// engine's settings feeds both the curve and the bands within a paint. The curve is built once as
// a path and shared by the fill and the strokes. Band indices must agree between the settings and
// the style table.
struct BandStyle
{
    const char* name;
    juce::Colour colour;
};

// Indexed by band, so the order must be that of the equaliser's settings. The fill's gradient also
// takes entries 0, 1 and 2 as left, middle and right.
const std::array<BandStyle, ThreeBandEqualiser::numBands> bandStyles { {
    { "LO", juce::Colour (0xffee5544) },
    { "MID", juce::Colour (0xffddaa33) },
    { "HI", juce::Colour (0xff4488dd) },
} };

juce::String formatFrequency (float frequency)
{
    const int hertz = juce::roundToInt (frequency);
    // The rounded value decides the form, so 999.6 Hz becomes "1.0k" and not "1000". 440 stays
    // "440" and 2500 becomes "2.5k".
    return hertz < 1000 ? juce::String (hertz) : juce::String (frequency * 0.001f, 1) + "k";
}
} // namespace

// The visualiser keeps references to the engine and its scope, so the engine must outlive it.
ParametricEQVisualiser::ParametricEQVisualiser (DesignSystem& theme, ParametricEQTransformer& engineToShow)
    : FilterVisualiser (theme, engineToShow, engineToShow.scope, { 30.0f, -30.0f }), engine (engineToShow)
{
}

void ParametricEQVisualiser::paintBehindSpectrum (juce::Graphics& g)
{
    const auto area = getPlotArea();
    g.setFont (theme.getRegularFont12());

    for (int decibels : { -24, -12, -6, 0, 6, 12, 24 })
    {
        const bool isCentre = decibels == 0;
        // Rounding down to a whole coordinate keeps the one-unit line from being smeared over two
        // rows at normal scale.
        const auto line = area.withY (std::floor (yOfDecibels ((float) decibels))).withHeight (1.0f);
        g.setColour (juce::Colours::white.withAlpha (isCentre ? 0.2f : 0.07f));
        g.fillRect (line);
        g.setColour (juce::Colours::white.withAlpha (isCentre ? 1.0f : 0.35f));
        g.drawText (isCentre ? "0dB" : juce::String (decibels),
                    line.withHeight (12.0f).translated (2.0f, -13.0f),
                    juce::Justification::centredLeft);
    }
}

//==============================================================================
void ParametricEQVisualiser::paintResponse (juce::Graphics& g)
{
    // Taken once, so that a parameter moving during the paint can't separate the markers from the
    // curve.
    const auto settings = engine.getSettings();
    const auto curve = makeCurve (settings);
    paintArea (g, curve);

    for (size_t band = 0; band < settings.size(); ++band)
        paintBand (g, band, settings, curve);
}

juce::Path ParametricEQVisualiser::makeCurve (const ThreeBandEqualiser::Settings& settings) const
{
    constexpr int numSteps = 512;
    const auto area = getPlotArea();
    juce::Path curve;

    // The end is included, which makes 513 points and takes the curve right up to the plot's edge.
    // Step 256 lies at proportion 0.5.
    for (int i = 0; i <= numSteps; ++i)
    {
        const float proportion = (float) i / (float) numSteps;
        const double gain = ThreeBandEqualiser::gainAt (FrequencyAxis::at (proportion), settings, scope.sampleRate);
        // Steps are even across the axis, not in hertz. Gains beyond the plot's range run flat
        // along its top or bottom edge.
        const juce::Point<float> point (area.getX() + proportion * area.getWidth(),
                                        juce::jlimit (area.getY(), area.getBottom(), yOfGain ((float) gain)));

        if (i == 0)
            curve.startNewSubPath (point);
        else
            curve.lineTo (point);
    }

    return curve;
}

/** Between the curve and the line of no change. */
void ParametricEQVisualiser::paintArea (juce::Graphics& g, const juce::Path& curve) const
{
    constexpr float alpha = 0.3f;
    const auto area = getPlotArea();
    const float centre = yOfDecibels (0.0f);

    auto filled = curve;
    // The curve ends on the right, so the outline goes to the right end of the 0 dB line first and
    // then back to the left. The reverse order would cross the shape.
    filled.lineTo (area.getRight(), centre);
    filled.lineTo (area.getX(), centre);
    filled.closeSubPath();

    auto gradient = juce::ColourGradient::horizontal (
        bandStyles[0].colour.withAlpha (alpha), area.getX(), bandStyles[2].colour.withAlpha (alpha), area.getRight());
    // The middle colour sits at half the width, whatever the mid band's frequency is.
    gradient.addColour (0.5, bandStyles[1].colour.withAlpha (alpha));
    g.setGradientFill (gradient);
    g.fillPath (filled);
}

/** The curve half-way to the neighbouring bands, and a marker at the band's frequency. */
void ParametricEQVisualiser::paintBand (juce::Graphics& g,
                                        size_t band,
                                        const ThreeBandEqualiser::Settings& settings,
                                        const juce::Path& curve) const
{
    const auto area = getPlotArea();
    // A frequency below the axis counts as its lowest, which keeps the marker from leaving the
    // plot on the left.
    const auto xOfBand = [&] (size_t index) { return getAxis().xOf (juce::jmax (FrequencyAxis::lowest, settings[index].frequency)); };
    const float x = xOfBand (band);
    // With markers at 100, 300 and 500, the middle band strokes from 200 to 400. The outer bands
    // have no neighbour on one side and run to the component's edge there.
    const float left = band > 0 ? 0.5f * (xOfBand (band - 1) + x) : 0.0f;
    const float right = band + 1 < settings.size() ? 0.5f * (x + xOfBand (band + 1)) : (float) getWidth();
    const auto& style = bandStyles[band];
    g.setColour (style.colour);

    {
        // The narrowed clip must end with this block, or the label and marker below would be cut
        // off at the band's borders.
        const juce::Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (juce::Rectangle<float>::leftTopRightBottom (left, 0.0f, right, (float) getHeight()).toNearestInt());
        g.strokePath (curve, juce::PathStrokeType (2.5f));
    }

    g.setFont (theme.getRegularFont12());
    g.drawText (style.name + juce::String (" ") + formatFrequency (settings[band].frequency),
                labelAt (x, 48.0f),
                juce::Justification::centred);
    g.setColour (style.colour.withAlpha (0.4f));
    g.fillRect (area.withX (std::floor (x)).withWidth (1.0f).withTrimmedTop (4.0f).withTrimmedBottom (16.0f));
}

} // namespace halcyne
