// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/RingModVisualiserPanel.h"

#include "dsp/SampleMath.h"
#include "engines/shared/Curves.h"
#include "engines/spectral/twoinput/RingModTransformer.h"

namespace halcyne
{

namespace
{
constexpr float faintest = 0.0001f;
constexpr int numTrails = 6, trailLength = 170, headLength = 85;

juce::PathStrokeType roundPen (float thickness)
{
    return { thickness, juce::PathStrokeType::curved, juce::PathStrokeType::rounded };
}
} // namespace

RingModVisualiserPanel::RingModVisualiserPanel (DesignSystem& themeToUse, const RingModTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

juce::Rectangle<float> RingModVisualiserPanel::getPlot() const
{
    return getLocalBounds().reduced (6, 0).withTrimmedTop (16).withTrimmedBottom (8).toFloat();
}

float RingModVisualiserPanel::getRadius() const
{
    return 0.45f * std::min (getPlot().getWidth(), getPlot().getHeight());
}

bool RingModVisualiserPanel::advanceFrame()
{
    constexpr float rise = 0.5f, fall = 0.08f, zoomSpeed = 0.15f, filledShare = 0.85f;
    const bool wasShowing = displayLevel >= faintest;

    engine.scopeRing.readLatest (samples);
    const float peak = samples::peakOf (samples.data() + lag, numShown);
    displayLevel = std::min (1.0f, displayLevel + (peak - displayLevel) * (peak > displayLevel ? rise : fall));

    if (displayLevel < faintest)
        return wasShowing;

    displayScale += (filledShare * getRadius() / std::max (peak, faintest) - displayScale) * zoomSpeed;
    return true;
}

void RingModVisualiserPanel::paint (juce::Graphics& g)
{
    constexpr int smallestSize = 28;

    if (std::min (getWidth(), getHeight()) < smallestSize)
        return;

    g.setFont (theme.getRegularFont11());
    g.setColour (primary.withAlpha (0.5f));
    g.drawText ("RING MOD", 8, 5, getWidth() - 16, 12, juce::Justification::left);

    const auto plot = getPlot();
    g.setColour (primary.withAlpha (0.12f));
    g.fillRect (plot.withY (std::floor (plot.getCentreY())).withHeight (1.0f));
    g.fillRect (plot.withX (std::floor (plot.getCentreX())).withWidth (1.0f));
    g.setColour (primary.withAlpha (0.1f));
    g.drawEllipse (plot.withSizeKeepingCentre (2.0f * getRadius(), 2.0f * getRadius()), 0.5f);

    if (displayLevel >= faintest)
        paintTrails (g);
}

/** It ends so many samples before the newest. */
juce::Path RingModVisualiserPanel::makeTrail (int age, int length) const
{
    const auto plot = getPlot();
    const float* first = samples.data() + samples.size() - age - length;
    return makePolyline (length, [&] (int i) { return plot.getConstrainedPoint (plot.getCentre() + juce::Point (first[i], -first[i - lag]) * displayScale); });
}

void RingModVisualiserPanel::paintTrails (juce::Graphics& g) const
{
    const float brightness = std::min (1.0f, 1.5f * std::pow (displayLevel, 0.25f));

    for (int trail = 0; trail < numTrails; ++trail)
    {
        const float age = (float) trail / numTrails;
        g.setColour (tertiary.interpolatedWith (secondary, age).withAlpha ((0.3f + 0.65f * age) * brightness));
        g.strokePath (makeTrail (trail * trailLength, trailLength), roundPen (0.8f + age));
    }

    g.setColour (secondary.withAlpha (0.35f * brightness));
    g.strokePath (makeTrail (0, headLength), roundPen (3.0f + 3.0f * brightness));
}

} // namespace halcyne
