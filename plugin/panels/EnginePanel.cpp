// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/EnginePanel.h"

namespace halcyne
{

EnginePanel::EnginePanel (const Context& context, Card cardToUse)
    : theme (context.theme),
      controls (*this, context.theme, context.tree, context.bindings, context.engine),
      card (std::move (cardToUse))
{
    card.accent = context.engine.getColour();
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
