// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/aperture/ApertureVisualiser.h"

#include "engines/spectral/aperture/ApertureTransformer.h"
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// Shows the engine's output as bars, with the gain curve and the two edges of its band on top. In
// advanceFrame the newest output is analysed and the bar levels are smoothed; paint asks the
// engine for its band and finds the gains afresh, so the curve follows the parameters even in
// silence. Sound and picture share the same gain calculation.
constexpr DecibelAxis levelAxis { 0.0f, -60.0f };
constexpr float lowestLevel = -120.0f, highestGain = 1.5f;
} // namespace

ApertureVisualiser::ApertureVisualiser (DesignSystem& themeToUse, const ApertureTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
    levels.fill (lowestLevel);
}

bool ApertureVisualiser::advanceFrame()
{
    constexpr float rise = 0.85f, fall = 0.15f;
    std::array<float, size> samples;
    std::array<Bin, numBins + 1> bins;
    engine.displayRing.readLatest (samples);
    analyser.forwardWindowed (samples.data(), bins.data());

    for (size_t k = 0; k < numBins; ++k)
    {
        const float level = juce::Decibels::gainToDecibels (std::abs (bins[k]) / numBins, lowestLevel);
        // Loud bins jump up and sink back slowly: a level at -60 dB with a new value of -20 goes
        // to -26 at once, but needs many frames to return.
        levels[k] += (level - levels[k]) * (level > levels[k] ? rise : fall);
    }

    // The old flag is kept so that the frame in which the last bar disappears still returns true.
    const bool showedBars = std::exchange (showsBars, std::ranges::max (levels) > levelAxis.bottom);
    return showedBars || showsBars;
}

/** At a share of the width. */
float ApertureVisualiser::gainAt (float place) const noexcept
{
    // Counted in bins of the engine's frame, not of the analyser: 1000 Hz at 44100 Hz lies at bin
    // 46.4 of 2048.
    const float bin = FrequencyAxis::at (place) * ApertureBand::frameSize / band.sampleRate;
    // Tilt can raise the gain to almost 2, which would leave the plot without this limit.
    return std::min (readSpectrumColumn (gains, bin, bin), highestGain);
}

void ApertureVisualiser::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (4.0f);

    if (area.isEmpty())
        return;

    // Must come before the bars and the curve, as gainAt reads both members.
    band = engine.getBand();
    band.findGains (gains);

    g.setGradientFill (juce::ColourGradient::vertical (juce::Colour (0xff0f1a2a), juce::Colour (0xff050a14), area));
    g.fillRoundedRectangle (area, 4.0f);

    const GridStyle grid { juce::Colour (0x12ffffff), juce::Colour (0x80aabbcc), theme.getRegularFont12() };
    // The curve and the edges stay above the labels. Bars are scaled to the whole area but end at
    // the plot's bottom, so the quietest ones are not drawn.
    const auto plot = area.withTrimmedBottom (grid.labelHeight);
    paintFrequencyGrid (g, area, { 20.0f, 50.0f, 100.0f, 200.0f, 500.0f, 1000.0f, 2000.0f, 5000.0f, 10000.0f, 20000.0f }, grid);
    paintBars (g, area, plot.getBottom());

    g.setColour (primary.withAlpha (0.85f));
    // A gain of 1 lies at two thirds of the plot's height, which leaves room for tilt above it.
    g.strokePath (makeCurve (plot, [&] (float place) { return plot.getBottom() - plot.getHeight() * gainAt (place) / highestGain; }),
                  { 1.8f, juce::PathStrokeType::curved, juce::PathStrokeType::rounded });

    g.setColour (primary.withAlpha (0.45f));

    for (const float edge : { band.low, band.high })
        g.fillRect (plot.withX (std::floor (FrequencyAxis { plot.getX(), plot.getWidth() }.xOf (edge))).withWidth (1.0f));
}

void ApertureVisualiser::paintBars (juce::Graphics& g, juce::Rectangle<float> area, float base) const
{
    const float numColumns = std::floor (area.getWidth());
    // Here the bins are the analyser's. The lower limit of 1 keeps the constant part of the
    // signal, bin 0, out of the bars.
    const auto binAt = [&] (float column) { return std::max (1.0f, FrequencyAxis::at (column / numColumns) * size / band.sampleRate); };

    for (float column = 0.0f; column < numColumns; ++column)
    {
        // Each column reads up to where the next begins, so no bins between them are skipped.
        const float top = levelAxis.clampedYOf (readSpectrumColumn (levels, binAt (column), binAt (column + 1.0f)), area);

        if (top < base)
        {
            const float passed = std::min (gainAt ((column + 0.5f) / numColumns), 1.0f);
            // What the band holds back stays visible but faint: half passed gives an opacity of
            // 0.61, nothing passed 0.22.
            g.setColour (tertiary.interpolatedWith (secondary, passed).withAlpha (0.22f + 0.78f * passed));
            g.fillRect (area.getX() + column, top, 1.0f, base - top);
        }
    }
}

} // namespace halcyne
