// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/equaliser/ParametricEQVisualiser.h"

namespace halcyne
{

namespace
{
// Draws the equaliser's response over a decibel grid, with a colour, label and marker for each
// band. paintResponse() takes the settings once and makes one curve from them, which paintArea()
// fills down or up to the line of no change and paintBand() strokes section by section. Places
// along the curve become frequencies through the axis, and gains become heights through yOfGain().
struct BandStyle
{
    const char* name;
    juce::Colour colour;
};

// In the order of the equaliser's bands, as the same index picks the style and the settings.
const std::array<BandStyle, ThreeBandEqualiser::numBands> bandStyles { {
    { "LO", juce::Colour (0xffee5544) },
    { "MID", juce::Colour (0xffddaa33) },
    { "HI", juce::Colour (0xff4488dd) },
} };

juce::String formatFrequency (float frequency)
{
    // Rounds before it chooses the unit, so 999.6 Hz reads "1.0k" and not "1000"; 440 Hz reads
    // "440" and 2500 Hz "2.5k".
    const int hertz = juce::roundToInt (frequency);
    return hertz < 1000 ? juce::String (hertz) : juce::String (frequency * 0.001f, 1) + "k";
}
} // namespace

// The scale reaches 30 dB either way, which leaves some room beyond the 24 dB of a single band.
ParametricEQVisualiser::ParametricEQVisualiser (DesignSystem& themeToUse, ParametricEQTransformer& engineToShow)
    : FilterVisualiser (themeToUse, engineToShow, engineToShow.scope, { 30.0f, -30.0f }), engine (engineToShow)
{
}

void ParametricEQVisualiser::paintBehindSpectrum (juce::Graphics& g)
{
    const auto white = juce::Colours::white;
    const auto font = theme.getRegularFont12();
    paintDecibelGrid (g, getPlotArea(), gains, { -24, -12, -6, 6, 12, 24 }, { white.withAlpha (0.07f), white.withAlpha (0.35f), font });
    // The line at 0 dB is drawn apart, as it is brighter than the others and alone carries the
    // unit.
    paintDecibelGrid (g, getPlotArea(), gains, { 0 }, { white.withAlpha (0.2f), white, font }, "dB");
}

//==============================================================================
void ParametricEQVisualiser::paintResponse (juce::Graphics& g)
{
    // One copy for the whole picture, so curve, labels and markers agree even if a parameter moves
    // meanwhile.
    const auto settings = engine.getSettings();
    const auto curve = makeResponse (settings);
    paintArea (g, curve);

    for (size_t band = 0; band < settings.size(); ++band)
        paintBand (g, band, settings, curve);
}

juce::Path ParametricEQVisualiser::makeResponse (const ThreeBandEqualiser::Settings& settings) const
{
    const auto area = getPlotArea();

    return makeCurve (area,
                      [&] (float place) {
                          const double gain = ThreeBandEqualiser::gainAt (FrequencyAxis::at (place), settings, scope.sampleRate);
                          // Bands that overlap can add up to more than the scale shows; the curve
                          // then runs along the edge of the plot.
                          return juce::jlimit (area.getY(), area.getBottom(), yOfGain ((float) gain));
                      });
}

/** Between the curve and the line of no change. */
void ParametricEQVisualiser::paintArea (juce::Graphics& g, const juce::Path& curve) const
{
    constexpr float alpha = 0.3f;
    const auto area = getPlotArea();

    auto gradient = juce::ColourGradient::horizontal (
        bandStyles[0].colour.withAlpha (alpha), area.getX(), bandStyles[2].colour.withAlpha (alpha), area.getRight());
    // The mid colour sits at the middle of the plot, wherever the mid band's frequency is.
    gradient.addColour (0.5, bandStyles[1].colour.withAlpha (alpha));
    g.setGradientFill (gradient);
    // A gain of 1 is the factor for 0 dB, so boosts are filled from below the curve and cuts from
    // above.
    g.fillPath (closeCurve (curve, area, yOfGain (1.0f)));
}

/** The curve half-way to the neighbouring bands, and a marker at the band's frequency. */
void ParametricEQVisualiser::paintBand (juce::Graphics& g,
                                        size_t band,
                                        const ThreeBandEqualiser::Settings& settings,
                                        const juce::Path& curve) const
{
    const auto area = getPlotArea();
    // A frequency below the start of the axis is held at its left end.
    const auto xOfBand = [&] (size_t index) { return getAxis().xOf (juce::jmax (FrequencyAxis::lowest, settings[index].frequency)); };
    const float x = xOfBand (band);
    // The borders lie half-way in pixels, not in hertz: with neighbours at x = 100 and 200 the
    // colour changes at 150. The outer bands reach to the edges of the component.
    const float left = band > 0 ? 0.5f * (xOfBand (band - 1) + x) : 0.0f;
    const float right = band + 1 < settings.size() ? 0.5f * (x + xOfBand (band + 1)) : (float) getWidth();
    const auto& style = bandStyles[band];
    g.setColour (style.colour);

    {
        // Confines the clip to the stroke, so the label and marker below aren't cut off at the
        // band's borders.
        const juce::Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (juce::Rectangle<float>::leftTopRightBottom (left, 0.0f, right, (float) getHeight()).toNearestInt());
        g.strokePath (curve, juce::PathStrokeType (2.5f));
    }

    g.setFont (theme.getRegularFont12());
    g.drawText (style.name + juce::String (" ") + formatFrequency (settings[band].frequency),
                labelAt (x, 48.0f),
                juce::Justification::centred);
    g.setColour (style.colour.withAlpha (0.4f));
    // A whole x keeps the line one pixel wide and sharp instead of spread over two.
    g.fillRect (area.withX (std::floor (x)).withWidth (1.0f).withTrimmedTop (4.0f).withTrimmedBottom (16.0f));
}

} // namespace halcyne
