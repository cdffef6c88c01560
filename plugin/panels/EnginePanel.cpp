// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

EnginePanel::EnginePanel (const Context& context, Card cardToUse)
    : EnginePanel (context, std::move (cardToUse), PanelControls::Colours::of (context.engine))
{
}

EnginePanel::EnginePanel (const Context& context, Card cardToUse, const PanelControls::Colours& colours)
    : theme (context.theme), controls (*this, context.theme, context.tree, context.bindings, colours), card (std::move (cardToUse))
{
    if (card.accent.isTransparent())
        card.accent = colours.accent;

    loadBackdrop (context.engine);
}

void EnginePanel::paint (juce::Graphics& g)
{
    paintCard (g, theme, card);
}

void EnginePanel::resized()
{
    renderBackdrop();
    placeControls();
}

juce::Point<int> EnginePanel::cell (double column, int row) noexcept
{
    constexpr int left = 21, top = 48, columnWidth = 80, rowHeight = 58;
    return { left + juce::roundToInt (column * columnWidth), top + row * rowHeight };
}

void EnginePanel::placeKnobs (const std::vector<Knob>& knobs, int numColumns, int firstRow)
{
    for (int i = 0; i < (int) knobs.size(); ++i)
        knobs[(size_t) i].setBounds (cell (i % numColumns, firstRow + i / numColumns));
}

void EnginePanel::placeRow (const std::vector<juce::TextButton*>& buttons, juce::Rectangle<int> row, int gap)
{
    const int numButtons = (int) buttons.size();
    const int width = (row.getWidth() - (numButtons - 1) * gap) / numButtons;

    for (auto* button : buttons)
    {
        button->setBounds (row.removeFromLeft (width));
        row.removeFromLeft (gap);
    }
}

} // namespace halcyne
