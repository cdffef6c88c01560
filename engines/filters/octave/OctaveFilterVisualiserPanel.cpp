// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/octave/OctaveFilterVisualiserPanel.h"

namespace halcyne
{

// Draws the engine's band weights as a row of bars with names below and a title above. paint()
// reads the weights anew, cuts its area into equal columns and passes what is left of each column
// to paintBar().
OctaveFilterVisualiserPanel::OctaveFilterVisualiserPanel (DesignSystem& themeToUse, const OctaveFilterTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

void OctaveFilterVisualiserPanel::paint (juce::Graphics& g)
{
    constexpr float labelHeight = 12.0f;
    const auto weights = engine.getWeights();
    auto area = getLocalBounds().toFloat().reduced (8.0f);
    const float bandWidth = area.getWidth() / (float) weights.size();
    g.setFont (theme.getRegularFont11());

    for (size_t band = 0; band < weights.size(); ++band)
    {
        // A copy of the whole area, so that cutting the name off its bottom doesn't shorten the
        // next column.
        auto column = area.withX (area.getX() + (float) band * bandWidth).withWidth (bandWidth);
        g.setColour (primary.withAlpha (0.6f));
        g.drawText (OctaveFilterTransformer::bandNames[band].name,
                    column.removeFromBottom (labelHeight),
                    juce::Justification::centred);
        // The strip trimmed off the top is where the title goes, which is drawn after the loop.
        paintBar (g, column.withTrimmedTop (labelHeight).reduced (2.0f), weights[band]);
    }

    g.setColour (primary.withAlpha (0.5f));
    g.drawText ("OCTAVE FILTER", area.removeFromTop (labelHeight), juce::Justification::centredLeft);
}

void OctaveFilterVisualiserPanel::paintBar (juce::Graphics& g, juce::Rectangle<float> slot, float level) const
{
    constexpr float cornerSize = 3.0f;
    // The bar stands on the slot's bottom: level 0.25 in a slot 80 high gives a bar of 20. A level
    // above 1 would rise out of the slot.
    const auto bar = slot.withTop (slot.getBottom() - level * slot.getHeight());
    g.setGradientFill (juce::ColourGradient::vertical (
        tertiary, bar.getY(), secondary, bar.getBottom()));
    g.fillRoundedRectangle (bar, cornerSize);
    g.setColour (primary.withAlpha (0.3f));
    g.drawRoundedRectangle (slot, cornerSize, 0.5f);
}

} // namespace halcyne
