// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/gate/NoiseGateVisualiserPanel.h"

#include "engines/dynamics/gate/NoiseGateTransformer.h"
#include "engines/dynamics/Inks.h"
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// Shows the gate at work as a scrolling level curve, a filled area for the part that passes, a
// decibel scale with the threshold, and a bar for the current reduction. Each frame copies the
// newest stretch of the core's two histories into arrays, and painting reads only those copies and
// the threshold parameter. The last entry of the gains is the present state.
constexpr DecibelAxis axis { 0.0f, -80.0f };
const juce::Colour reductionColour (0x80cc4444);
} // namespace

NoiseGateVisualiserPanel::NoiseGateVisualiserPanel (DesignSystem& themeToUse, const NoiseGateTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool NoiseGateVisualiserPanel::advanceFrame()
{
    const auto& display = engine.getCore().getDisplay();
    // Both histories are read up to the same position, so that an index means the same moment in
    // levels and gains.
    const auto end = display.gain.getPosition();
    display.level.readBefore (end, levels);
    display.gain.readBefore (end, gains);

    // Updated on a line of its own, because the || below would skip the second update whenever the
    // first returned true.
    const bool levelsHaveMoved = shownLevels.update (levels);
    return shownGains.update (gains) || levelsHaveMoved;
}

void NoiseGateVisualiserPanel::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat().reduced (4.0f);
    paintHistory (g, area);
    paintScale (g, area);

    const bool isOpen = gains.back() > 0.5f;
    g.setColour (isOpen ? primary.withAlpha (0.6f) : whiteAt (0.15f));
    g.setFont (theme.getRegularFont (14.0f));
    drawLabel (g, isOpen ? "OPEN" : "CLOSED", { area.getRight() - 74.0f, 8.0f, 66.0f, 16.0f }, juce::Justification::centredRight);

    // The bar hangs from the top: a gain of 0.25 fills three quarters of the height. Less than a
    // pixel isn't drawn.
    if (const float barHeight = (1.0f - gains.back()) * area.getHeight(); barHeight > 1.0f)
    {
        g.setColour (reductionColour);
        g.fillRect (area.getRight() - 6.0f, area.getY(), 4.0f, barHeight);
    }
}

void NoiseGateVisualiserPanel::paintScale (juce::Graphics& g, juce::Rectangle<float> area) const
{
    const float threshold = engine.getParameters()[NoiseGateTransformer::Parameter::threshold];
    const float thresholdY = axis.yOf (threshold, area);
    // The label sits above its line, but is kept from leaving the top when the threshold is near 0
    // dB.
    const juce::Rectangle thresholdBox (8.0f, std::max (0.0f, thresholdY - 14.0f), 60.0f, 12.0f);
    g.setFont (theme.getRegularFont11());
    g.setColour (whiteAt (0.4f));
    drawRow (g, area, thresholdY);
    g.setColour (whiteAt (0.5f));
    drawLabel (g, juce::String ((int) threshold) + " dB", thresholdBox, juce::Justification::centredLeft);
    g.setColour (whiteAt (0.2f));

    for (const int level : { -60, -40, -20, 0 })
    {
        const float y = axis.yOf ((float) level, area);
        drawRow (g, area.withWidth (4.0f), y);

        // A scale label gives way to the threshold's. At -40 dB the tick remains, but its own -40
        // is left out.
        if (const auto box = thresholdBox.withY (y - 6.0f); ! box.intersects (thresholdBox))
            drawLabel (g, juce::String (level), box, juce::Justification::centredLeft);
    }
}

void NoiseGateVisualiserPanel::paintHistory (juce::Graphics& g, juce::Rectangle<float> area) const
{
    // Places run from 0 to 1, and 1 gives the last index, 1023.
    const auto entryAt = [this] (float place) { return (size_t) (place * (float) (levels.size() - 1)); };
    // Silence comes out at -100 dB, below the axis, hence the clamping.
    const auto levelY = [&] (float place) { return axis.clampedYOf (juce::Decibels::gainToDecibels (levels[entryAt (place)]), area); };
    // A gain of 0 lies on the bottom edge, and a gain of 1 on the level curve.
    const auto passedY = [&] (float place) { return std::lerp (area.getBottom(), levelY (place), gains[entryAt (place)]); };

    g.setColour (primary.withAlpha (0.25f));
    g.fillPath (closeCurve (makeCurve (area, passedY), area, area.getBottom()));
    drawTrace (g, makeCurve (area, levelY), 1.5f, primary.withAlpha (0.8f));
}

} // namespace halcyne
