// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/widener/StereoWidenerVisualiser.h"

#include "engines/dynamics/Inks.h"
#include "engines/dynamics/widener/StereoWidenerTransformer.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

// Shows the core's meters and the current band widths as bars. advanceFrame compares the three
// metered values with those shown before, and paint gives the correlation a strip at the top and
// lets widths and levels share the rest. The meters come from the core's display, while the widths
// come straight from the engine's settings.
StereoWidenerVisualiser::StereoWidenerVisualiser (DesignSystem& themeToUse, const StereoWidenerTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow), accents (deriveAccentColours (primary))
{
}

bool StereoWidenerVisualiser::advanceFrame()
{
    const auto& display = engine.getCore().getDisplay();
    return shown.update ({ display.correlation, display.leftRms, display.rightRms });
}

void StereoWidenerVisualiser::paint (juce::Graphics& g)
{
    auto area = getLocalBounds().toFloat().reduced (4.0f);
    g.setFont (theme.getRegularFont12());
    // removeFromTop also shortens area, so the other two parts start 24 below its top. The track
    // fills 16 of that, after 2 of margin, which leaves a gap of 6.
    paintCorrelation (g, area.removeFromTop (24.0f).withTrimmedTop (2.0f).withHeight (16.0f));
    paintWidths (g, area);
    paintLevels (g, area);
}

void StereoWidenerVisualiser::paintCorrelation (juce::Graphics& g, juce::Rectangle<float> track) const
{
    g.setColour (whiteAt (0.04f));
    g.fillRoundedRectangle (track, 3.0f);
    g.setColour (whiteAt (0.1f));
    drawColumn (g, track, track.getCentreX());

    // Read once, so that the bar's colour and its length belong to the same value.
    const float correlation = engine.getCore().getDisplay().correlation;
    const auto inner = track.reduced (0.0f, 2.0f);
    g.setColour (accents[correlation < 0.0f ? 0 : 1].withAlpha (0.6f));
    // The bar runs from the centre to the value: -0.5 ends at 0.25 of the width. The rectangle
    // takes two opposite corners in either order, so negative values extend to the left.
    g.fillRoundedRectangle ({ inner.getRelativePoint (0.5f, 0.0f), inner.getRelativePoint (0.5f + 0.5f * correlation, 1.0f) }, 2.0f);

    g.setColour (juce::Colours::white);
    drawLabel (g, "-1", track.reduced (2.0f, 0.0f), juce::Justification::centredLeft);
    drawLabel (g, "+1", track.reduced (2.0f, 0.0f), juce::Justification::centredRight);
    drawLabel (g, "CORR", track);
}

void StereoWidenerVisualiser::paintWidths (juce::Graphics& g, juce::Rectangle<float> area) const
{
    // Bars are as wide as the margin up to 30: an area 300 wide has margins of 45 and bars of 30.
    const float margin = 0.15f * area.getWidth(), barWidth = std::min (margin, 30.0f);
    const float base = area.getY() + 0.9f * area.getHeight();

    const auto paintBar = [&] (const char* name, float x, float width, juce::Colour colour) {
        // A width of 1 takes 85% of the height above a base at 90%, which leaves 5% free at the
        // top and room for the name below.
        const float height = 0.85f * area.getHeight() * width;
        const juce::Rectangle bar (x, base - height, barWidth, height);
        g.setGradientFill (juce::ColourGradient::vertical (colour.withAlpha (0.7f), colour.withAlpha (0.2f), bar));
        g.fillRoundedRectangle (bar, 3.0f);
        g.setColour (colour.withAlpha (0.8f));
        drawLabel (g, name, { x, base + 2.0f, barWidth, 14.0f });
    };

    const auto settings = engine.getSettings();
    // These widths already include the master width, so the bars show what the core is given and
    // not the knobs' own positions.
    paintBar ("LO", area.getX() + margin, settings.lowWidth, accents[2]);
    paintBar ("HI", area.getRight() - margin - barWidth, settings.highWidth, accents[1]);
}

void StereoWidenerVisualiser::paintLevels (juce::Graphics& g, juce::Rectangle<float> area) const
{
    // An RMS of 0.25 fills a bar, and anything louder is cut off there; 0.125 reaches half way.
    constexpr float fullRms = 0.25f, thickness = 6.0f;
    const auto& display = engine.getCore().getDisplay();
    const auto [centre, y] = area.getRelativePoint (0.5f, 0.4f);
    const float reach = 0.25f * area.getWidth();
    const auto lengthOf = [reach] (float rms) { return reach * std::min (rms / fullRms, 1.0f); };
    // The left bar grows away from the centre to the left, so its length sets both its start and
    // its size.
    const float left = lengthOf (display.leftRms);

    g.setColour (primary.withAlpha (0.5f));
    g.fillRoundedRectangle (centre - left, y, left, thickness, 2.0f);
    g.setColour (secondary.withAlpha (0.5f));
    g.fillRoundedRectangle (centre, y, lengthOf (display.rightRms), thickness, 2.0f);

    g.setColour (primary.withAlpha (0.6f));
    drawLabel (g, "L", { centre - reach - 14.0f, y - 2.0f, 12.0f, 10.0f }, juce::Justification::centredRight);
    drawLabel (g, "R", { centre + reach + 2.0f, y - 2.0f, 12.0f, 10.0f }, juce::Justification::centredLeft);
    // Drawn last, the dot covers the seam where the two bars meet.
    fillDot (g, { centre, y + 0.5f * thickness }, 10.0f, primary.withAlpha (0.4f));
}

} // namespace halcyne
