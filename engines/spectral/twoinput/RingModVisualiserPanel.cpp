// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/RingModVisualiserPanel.h"

#include "dsp/SampleMath.h"
#include "engines/spectral/twoinput/RingModTransformer.h"
#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// Plots the ring modulator's latest output samples against those 64 samples older, which turns the
// sound into a looping figure. advanceFrame copies the samples out of the engine's ring and moves
// the level and the zoom on; paint then draws the axes and, unless the level is too faint, the
// trails. Both work on the same samples, so placeOf shows what the last advanceFrame read.
constexpr float faintest = 0.0001f;
constexpr int numTrails = 6, trailLength = 170, headLength = 85;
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
    // Loud moments show quickly and fade slowly: from 0, a peak of 0.8 gives 0.4, then 0.6, while
    // silence takes off 8% per frame.
    displayLevel = std::min (1.0f, displayLevel + (peak - displayLevel) * (peak > displayLevel ? rise : fall));

    // The frame in which the level sinks below the limit still returns true, the silent ones after
    // it false. paint leaves the trails out below the same limit.
    if (displayLevel < faintest)
        return wasShowing;

    // The zoom aims to put the peak at 85% of the radius. With a radius of 100 and a peak of 0.5
    // the target is 170, so a scale of 100 moves to 110.5. The lower limit keeps a tiny peak from
    // blowing the target up.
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

/** Of the sample that is so much older than the newest. */
juce::Point<float> RingModVisualiserPanel::placeOf (int age) const
{
    const auto plot = getPlot();
    // The oldest point asked for has age 6 * 170 = 1020. With the lag of 64 that reaches index 3
    // of 1088, so longer trails or a longer lag need a larger array.
    const float* sample = &samples.back() - age;
    // The y axis is turned over because screen coordinates grow downwards. A peak that outruns the
    // zoom is held at the edge of the plot.
    return plot.getConstrainedPoint (plot.getCentre() + juce::Point (sample[0], -sample[-lag]) * displayScale);
}

void RingModVisualiserPanel::paintTrails (juce::Graphics& g)
{
    // The fourth root lifts quiet signals: a level of 0.0001 still gives 0.15, and full brightness
    // is reached at about 0.2.
    const float brightness = std::min (1.0f, 1.5f * std::pow (displayLevel, 0.25f));
    canvas.start (getWidth(), getHeight(), g.getInternalContext().getPhysicalPixelScaleFactor());

    for (int trail = 0; trail < numTrails; ++trail)
    {
        const float share = (float) trail / numTrails;
        const auto colour = tertiary.interpolatedWith (secondary, share).withAlpha ((0.3f + 0.65f * share) * brightness);

        for (int age = trail * trailLength; age < (trail + 1) * trailLength; ++age)
            canvas.addLine ({ placeOf (age), placeOf (age + 1) }, 0.8f + share, colour);
    }

    canvas.paint (g);

    // So thick a line needs proper joints.
    g.setColour (secondary.withAlpha (0.35f * brightness));
    g.strokePath (makePolyline (headLength, [this] (int age) { return placeOf (age); }),
                  { 3.0f + 3.0f * brightness, juce::PathStrokeType::curved, juce::PathStrokeType::rounded });
}

} // namespace halcyne
