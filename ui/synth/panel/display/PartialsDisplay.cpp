// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/PartialsDisplay.h"

namespace halcyne
{

bool PartialsDisplay::update (double)
{
    // Copied before the arrays are overwritten, since the comparison at the end needs the old
    // values.
    const auto before = std::pair (bandGains, sweeps);
    std::ranges::copy (context.synth.partialBandDisplay[(size_t) oscillator], bandGains.begin());
    std::ranges::copy (context.synth.partialSweepDisplay[(size_t) oscillator], sweeps.begin());
    // readSample must stand on the left. It refreshes the inherited reading as well as reporting a
    // change, and || would skip it whenever the bands or sweeps had changed first.
    return readSample() || before != std::pair (bandGains, sweeps);
}

void PartialsDisplay::paint (juce::Graphics& g, const DisplayScreen& screen)
{
    const auto axes = makeAxes (screen);

    // Without a sample the bars and sweeps are still drawn. The check has to come before
    // paintSampleZoom, which uses the sample's frames without testing for null.
    if (hasSample())
    {
        if (! paintSampleZoom (g, screen))
        {
            g.setColour (colour.withAlpha (0.22f));
            g.fillPath (makePeakOutline (axes));
        }

        paintPosition (g, axes);
    }

    // The 14 pixels below the bars hold the band numbers, which paintBands writes 1 pixel under
    // the bars in a row 12 high.
    const auto bars = axes.area.withTrimmedTop (4.0f).withTrimmedBottom (14.0f);
    paintBands (g, bars, juce::jmax (9.0f * screen.panelScale.y, 8.0f));
    paintSweeps (g, bars);

    constexpr float cornerKeys = 3 * 20.0f + 2 * 4.0f;
    // On the panel the label's right end stays clear of the corner keys: at a scale of 1 the inset
    // is 6 + 6 + 68 = 80 pixels. The large view has no such keys and leaves 12 at that scale.
    const float rightInset = 6.0f + screen.panelScale.x * (6.0f + (screen.isLarge() ? 0.0f : cornerKeys));
    paintLabel (g, screen, axes.area.withTrimmedRight (rightInset), juce::Justification::top, "", getSeconds());
    paintTrimHandles (g, screen);
}

void PartialsDisplay::paintBands (juce::Graphics& g, juce::Rectangle<float> bars, float fontHeight) const
{
    const float columnWidth = bars.getWidth() / (float) bandGains.size();
    g.setFont (makeTrackedFont (fontHeight));

    for (size_t band = 0; band < bandGains.size(); ++band)
    {
        // Cuts the column off the method's own copy of the rectangle, so the next round starts
        // where this one ended.
        const auto column = bars.removeFromLeft (columnWidth);
        // The bar keeps the middle 55 percent of its column. Gains run from 0 to 2 and are halved,
        // so a gain of 1 fills half the height and anything above 2 stops at the top.
        const auto bar = column.reduced (0.225f * columnWidth, 0.0f)
                             .removeFromBottom (column.getHeight() * juce::jlimit (0.0f, 1.0f, 0.5f * bandGains[band]));
        // The hue stops at 0.78 because a full turn to 1 would bring the last band back to the red
        // of the first.
        const auto hue = juce::Colour::fromHSV (0.78f * (float) band / (float) (bandGains.size() - 1), 0.85f, 1.0f, 1.0f);

        g.setColour (hue.withAlpha (0.3f));
        g.fillRoundedRectangle (bar, 2.0f);
        g.setColour (hue.brighter (0.5f).withAlpha (0.55f));
        g.drawRoundedRectangle (bar, 2.0f, 1.0f);
        g.setColour (synthColours::caption);
        g.drawText (juce::String (1 << band),
                    column.withY (column.getBottom() + 1.0f).withHeight (12.0f),
                    juce::Justification::centred,
                    false);
    }
}

void PartialsDisplay::paintSweeps (juce::Graphics& g, juce::Rectangle<float> bars) const
{
    for (size_t i = 0; i < sweeps.size(); ++i)
    {
        // A sweep is a fraction of the whole width, so 0.25 lies a quarter of the way across.
        // Values outside 0..1 stay at the edges.
        const float x = bars.getX() + juce::jlimit (0.0f, 1.0f, sweeps[i]) * bars.getWidth(), top = bars.getY();
        juce::Path pointer;
        pointer.addTriangle (x - 5.0f, top - 6.0f, x + 5.0f, top - 6.0f, x, top + 1.0f);

        g.setColour (synthPanel::sweepColours[i].withAlpha (0.85f));
        g.fillRect (x - 1.0f, top, 2.0f, bars.getHeight());
        g.fillPath (pointer);
    }
}

} // namespace halcyne
