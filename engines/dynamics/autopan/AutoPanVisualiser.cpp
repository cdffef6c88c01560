// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/autopan/AutoPanVisualiser.h"

#include "engines/dynamics/autopan/AutoPanTransformer.h"
#include "engines/dynamics/Inks.h"
#include "theme/Curves.h"

namespace halcyne
{

// Draws the pan curve and two gain bars from the core's published phase and the depth parameter.
// advanceFrame() feeds the phase to the shown values, and paint() reads phase and depth afresh.
// Curve and bars both go through AutoPanCore::panAt(), so they agree about where the sound is.
AutoPanVisualiser::AutoPanVisualiser (DesignSystem& themeToUse, const AutoPanTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

bool AutoPanVisualiser::advanceFrame()
{
    return shown.update ({ engine.getCore().getPhase() });
}

void AutoPanVisualiser::paint (juce::Graphics& g)
{
    constexpr float barWidth = 40.0f, gap = 4.0f;
    const auto area = getLocalBounds().toFloat().reduced (4.0f);
    const float middle = area.getCentreY(), reach = 0.35f * area.getHeight();
    const float phase = engine.getCore().getPhase(), depth = engine.getParameters().getShare (AutoPanTransformer::Parameter::depth);

    // Screen heights grow downwards, so the subtraction puts the right side above the middle and
    // the left below. The phase plus the place can pass 1, which the sine takes as the next cycle.
    stroke (g,
            makeCurve (area, [&] (float place) { return middle - reach * AutoPanCore::panAt (phase + place, depth); }),
            1.5f,
            primary.withAlpha (0.6f));
    g.setColour (primary.withAlpha (0.5f));
    drawColumn (g, area, area.getX());

    const auto paintBar = [&] (const char* name, float x, float gain) {
        // The bar stands on the middle line and grows upwards. With a reach of 35 pixels, a
        // centred pan gives both bars 0.707 of it, about 25 pixels.
        const juce::Rectangle bar (x, middle - reach * gain, barWidth, reach * gain);
        g.setGradientFill (juce::ColourGradient::vertical (secondary.withAlpha (0.5f), tertiary.withAlpha (0.15f), bar));
        g.fillRoundedRectangle (bar, 3.0f);
        g.setColour (primary.withAlpha (0.8f));
        drawLabel (g, name, bar.translated (0.0f, -16.0f).withHeight (14.0f));
    };

    const auto gains = equalPowerGains (AutoPanCore::panAt (phase, depth));
    g.setFont (theme.getRegularFont12());
    paintBar ("L", area.getCentreX() - gap - barWidth, leftOf (gains));
    paintBar ("R", area.getCentreX() + gap, rightOf (gains));

    g.setColour (whiteAt (0.08f));
    drawRow (g, area, middle);
}

} // namespace halcyne
