// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/ResonanceFieldVisualiserPanel.h"

#include "engines/spectral/resonance/ResonanceFieldTransformer.h"
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// Draws the resonators' spectrum as a scrolling landscape. advanceFrame watches the engine's count
// of published spectra; when it has moved, capture condenses the latest bins into a row of band
// levels, which goes to the front of spectrumHistory, and the result tells whether to repaint.
// paint then lays its layers from back to front, the newest row over the older ones. The rows and
// isRinging come from the last capture, while filter, voices and freeze are read from the engine
// at each paint.
constexpr float usedHeight = 0.85f; // of the plot, by a level of 1
// In decibels: a gain of 1 is 0 dB and gives (0 + 80) / 200 = 0.4; a level of 1 takes +120 dB.
constexpr float lowestLevel = -80.0f, levelSpan = 200.0f;
constexpr int ticksPerIdlePicture = 6;

float xOf (float frequency, juce::Rectangle<float> plot)
{
    return FrequencyAxis { plot.getX(), plot.getWidth() }.xOf (std::clamp (frequency, FrequencyAxis::lowest, FrequencyAxis::highest));
}

/** Levels of 0..1 across an area. */
juce::Path makeLine (std::span<const float> levels, juce::Rectangle<float> area)
{
    // Needs at least two levels, or the division below is by zero. A level of 0 lies on the area's
    // bottom edge.
    const auto last = (float) levels.size() - 1.0f;
    return makePolyline ((int) levels.size(), [&] (int i) {
        return area.getRelativePoint ((float) i / last, 1.0f - usedHeight * levels[(size_t) i]);
    });
}

juce::ColourGradient makeRainbow (juce::Rectangle<float> plot)
{
    const auto colour = [] (float hue, float saturation, float brightness) { return juce::Colour (hue, saturation, brightness, 0.75f); };
    auto rainbow = juce::ColourGradient::horizontal (colour (0.72f, 0.7f, 0.7f), colour (0.95f, 0.75f, 0.85f), plot);
    rainbow.addColour (0.233, colour (0.55f, 0.7f, 0.8f));
    rainbow.addColour (0.566, colour (0.3f, 0.7f, 0.75f));
    rainbow.addColour (0.799, colour (0.1f, 0.85f, 0.85f));
    return rainbow;
}
} // namespace

// Starting from the current count, the panel shows no spectrum until a newer one is published.
ResonanceFieldVisualiserPanel::ResonanceFieldVisualiserPanel (DesignSystem& themeToUse, const ResonanceFieldTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow), lastFrameCount (engine.displayResonatorSpectrum.getFrameCount())
{
}

bool ResonanceFieldVisualiserPanel::advanceFrame()
{
    if (const auto count = engine.displayResonatorSpectrum.getFrameCount(); std::exchange (lastFrameCount, count) != count)
    {
        // Needed even when the row is then dropped, because capture also updates isRinging.
        const auto row = capture();

        // Once the whole past looks like the present, as in silence, nothing moves.
        if (std::ranges::count (spectrumHistory, row) < numRows)
        {
            spectrumHistory.push_front (row);
            spectrumHistory.resize (std::min<size_t> (spectrumHistory.size(), numRows));
            return true;
        }
    }

    // Without a new row, one tick in six still repaints, so that changed knobs and voices show.
    idleTicks = (idleTicks + 1) % ticksPerIdlePicture;
    return idleTicks == 0;
}

ResonanceFieldVisualiserPanel::Row ResonanceFieldVisualiserPanel::capture()
{
    const auto& bins = engine.displayResonatorSpectrum;
    const int lastBin = bins.getNumBins() - 1;
    // The last bin lies at half the sample rate. With lastBin 2048 at 48000 Hz this is 0.0853,
    // which puts 1000 Hz at bin 85.3.
    const float binsPerHz = 2.0f * (float) lastBin / engine.getSampleRate();
    const auto binAt = [=] (float band) { return FrequencyAxis::at (std::clamp (band / (numBands - 1), 0.0f, 1.0f)) * binsPerHz; };
    Row levels, smoothed;

    for (int band = 0; band < numBands; ++band)
    {
        float highest = 0.0f;

        // Takes the peak from half a band below to half a band above, rounded outwards, so that
        // even a band narrower than a bin gets one; low bands may share bins. Bin 0, the constant
        // part, is left out.
        for (int bin = std::clamp ((int) binAt ((float) band - 0.5f), 1, lastBin);
             bin <= std::clamp ((int) std::ceil (binAt ((float) band + 0.5f)), 1, lastBin);
             ++bin)
            highest = std::max (highest, bins[bin]);

        levels[(size_t) band] = std::min ((juce::Decibels::gainToDecibels (highest, lowestLevel) - lowestLevel) / levelSpan, 1.0f);
    }

    // Weights of 1/4, 1/2, 1/4. An end band stands in for its missing neighbour: band 0 becomes
    // 0.75 of itself plus 0.25 of band 1. Taking the maximum before subtracting keeps the unsigned
    // index from wrapping.
    for (size_t band = 0; band < numBands; ++band)
        smoothed[band] = 0.5f * levels[band]
                         + 0.25f * (levels[std::max<size_t> (band, 1) - 1] + levels[std::min<size_t> (band + 1, numBands - 1)]);

    float sum = 0.0f;

    for (int bin = 1; bin <= lastBin; ++bin)
        sum += bins[bin];

    // Decides whether paintVoices marks the partials; the voices' dots don't depend on it.
    isRinging = sum >= 0.01f;
    return smoothed;
}

//==============================================================================
void ResonanceFieldVisualiserPanel::paint (juce::Graphics& g)
{
    const auto plot = getLocalBounds().toFloat().reduced (13.0f, 15.0f);
    paintFrame (g, plot);
    paintFilter (g, plot);
    paintHistory (g, plot);
    paintSpectrum (g, plot);
    paintVoices (g, plot);
    paintTexts (g, plot);
}

void ResonanceFieldVisualiserPanel::paintFrame (juce::Graphics& g, Area plot) const
{
    constexpr float cornerSize = 8.0f;
    const auto card = getLocalBounds().toFloat().reduced (1.0f);
    const auto line = theme.getPaletteColour (DesignSystem::outline);

    g.setColour (juce::Colours::white.overlaidWith (primary.withAlpha (0.06f)));
    g.fillRoundedRectangle (card, cornerSize);
    g.setColour (line);
    g.drawRoundedRectangle (card, cornerSize, 1.0f);

    paintFrequencyGrid (g,
                        plot,
                        { 31.5f, 63.0f, 125.0f, 250.0f, 500.0f, 1000.0f, 2000.0f, 4000.0f, 8000.0f, 16000.0f },
                        { line.withAlpha (0.3f), {}, theme.getRegularFont12(), 0.0f });
    g.setColour (line.withAlpha (0.6f));
    g.drawRect (plot);
}

/** With straight slopes, whatever the filter's shape. */
void ResonanceFieldVisualiserPanel::paintFilter (juce::Graphics& g, Area plot) const
{
    const auto filter = engine.settings.getShaping().filter;

    if (! filter.isActive())
        return;

    std::array<float, 201> gains;

    // The distance from the filter's frequency is in semitones: twice the frequency is +12, half
    // of it -12.
    for (size_t i = 0; i < gains.size(); ++i)
        gains[i] = 1.0f - filter.depthAt (12.0f * std::log2 (FrequencyAxis::at ((float) i / (gains.size() - 1)) / filter.frequency));

    g.setColour (primary.withAlpha (0.07f));
    g.fillPath (closeCurve (makeLine (gains, plot), plot, plot.getBottom()));
}

/** The older, the narrower, higher, flatter and fainter. */
void ResonanceFieldVisualiserPanel::paintHistory (juce::Graphics& g, Area plot) const
{
    // From the oldest to age 1, so newer lines cover older ones; age 0 is left to paintSpectrum.
    for (int age = (int) spectrumHistory.size(); --age > 0;)
    {
        const float depth = (float) age / (numRows - 1), fade = std::pow (1.0f - depth, 1.8f);

        // With 60 rows this drops those from age 54 on, too faint to be worth a path.
        if (fade < 0.012f)
            continue;

        // At a depth of 0.5 the row loses 7.5% of the width on each side, keeps 67.5% of the
        // height and stands 20% above the plot's bottom. The height is set first, as withBottomY
        // moves the area without resizing it.
        const auto area = plot.reduced (0.15f * depth * plot.getWidth(), 0.0f)
                              .withHeight ((1.0f - 0.65f * depth) * plot.getHeight())
                              .withBottomY (plot.getBottom() - 0.4f * depth * plot.getHeight());
        g.setColour (primary.withAlpha (0.7f * fade));
        g.strokePath (makeLine (spectrumHistory[(size_t) age], area), juce::PathStrokeType (0.7f));
    }
}

void ResonanceFieldVisualiserPanel::paintSpectrum (juce::Graphics& g, Area plot) const
{
    if (spectrumHistory.empty())
        return;

    const auto line = makeLine (spectrumHistory.front(), plot);
    // The gradient spans the plot, so a colour stands for a frequency and not for a level.
    g.setGradientFill (makeRainbow (plot));
    g.fillPath (closeCurve (line, plot, plot.getBottom()));
    g.setColour (juce::Colours::white.withAlpha (0.95f));
    g.strokePath (line, juce::PathStrokeType (1.6f));
}

void ResonanceFieldVisualiserPanel::paintVoices (juce::Graphics& g, Area plot) const
{
    const auto series = engine.settings.getSeries();

    // xOf clamps to the axis, so partials below it would pile up as a false tick at the left edge.
    const auto paintTick = [&] (float frequency) {
        if (frequency >= FrequencyAxis::lowest)
            g.fillRect ((int) xOf (frequency, plot), (int) plot.getY() + 2, 1, 5);
    };

    for (const float voice : engine.getVoiceFrequencies())
    {
        g.setColour (primary.withAlpha (0.3f));

        if (isRinging)
            series.forEachPartial (voice, FrequencyAxis::highest, paintTick);

        g.setColour (primary);

        if (voice > FrequencyAxis::lowest)
            g.fillEllipse (xOf (voice, plot) - 3.0f, plot.getBottom() - 4.0f, 6.0f, 6.0f);
    }
}

void ResonanceFieldVisualiserPanel::paintTexts (juce::Graphics& g, Area plot) const
{
    g.setFont (theme.getRegularFont12());

    if (engine.settings.getResonators().isFrozen)
    {
        const Area badge (plot.getRight() - 64.0f, 19.0f, 60.0f, 18.0f);
        g.setColour (primary.withAlpha (0.85f));
        g.fillRoundedRectangle (badge, 4.0f);
        g.setColour (juce::Colours::white);
        g.drawText ("FREEZE", badge, juce::Justification::centred);
    }

    g.setColour (juce::Colour (0x8c6a7a8a));

    for (const auto& [frequency, text] : { std::pair { 100.0f, "100" }, { 1000.0f, "1k" }, { 10000.0f, "10k" } })
        g.drawText (text, (int) xOf (frequency, plot) - 16, (int) plot.getBottom() + 1, 32, 10, juce::Justification::centred);
}

} // namespace halcyne
