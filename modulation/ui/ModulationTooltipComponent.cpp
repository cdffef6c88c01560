// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulationTooltipComponent.h"

#include "modulation/ModulationSources.h"

namespace halcyne
{

// Draws a fixed snapshot of routes, one row each with source, depth and polarity. The constructor
// copies the routes and derives the height from their number, so later edits need a new component.
ModulationTooltipComponent::ModulationTooltipComponent (DesignSystem& t,
                                                        const juce::String& text,
                                                        const std::vector<ModulationRoute>& r)
    : theme (t), title (text), routes (r)
{
    constexpr int width = 140, titleHeight = 26, rowHeight = 16;
    // The mouse passes through, so a popup lying over its knob doesn't take the mouse from it.
    setInterceptsMouseClicks (false, false);
    // Three routes give 26 + 3 * 16 = 74. The row height must match the step of y in paint().
    setSize (width, titleHeight + rowHeight * (int) routes.size());
}

void ModulationTooltipComponent::paint (juce::Graphics& g)
{
    constexpr float corner = 5.0f;
    const auto area = getLocalBounds().toFloat();
    g.setColour (theme.getPaletteColour (DesignSystem::tooltipBackground).withAlpha (1.0f));
    g.fillRoundedRectangle (area, corner);
    g.setColour (juce::Colours::white.withAlpha (0.25f));
    // Inset by half the line's width, so that the outline isn't clipped at the edges.
    g.drawRoundedRectangle (area.reduced (0.25f), corner, 0.5f);

    g.setColour (juce::Colour (0xffdddddd));
    g.setFont (theme.getMediumFont (11.0f));
    g.drawText (title, 8, 4, getWidth() - 16, 16, juce::Justification::centred);

    g.setFont (theme.getRegularFont11());
    int y = 22;

    for (const auto& route : routes)
    {
        // The cast cuts towards zero, so 0.259 shows as +25% and -0.004 as +0%.
        const int percent = (int) (100.0f * route.depth);
        g.setColour (modulationSourceColour (route.sourceKind));
        g.drawFittedText (
            modulationSourceName (route.sourceKind, route.sourceIndex), 8, y, 60, 14, juce::Justification::centredLeft, 1);
        g.setColour (juce::Colour (0xffcccccc));
        g.drawText ((percent < 0 ? "" : "+") + juce::String (percent) + "%", 68, y, 40, 14, juce::Justification::centredRight);
        g.setColour (juce::Colour (0xff888888));
        g.drawText (route.bipolar ? "bip" : "uni", 108, y, 24, 14, juce::Justification::centredRight);
        y += 16;
    }
}

} // namespace halcyne
