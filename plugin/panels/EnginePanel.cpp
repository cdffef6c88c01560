// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/EnginePanel.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

// Builds the card of an engine panel and lays it out. Construction settles the colours and loads
// the backdrop; each resize renders the backdrop, lets the derived panel place its controls and
// then recolours the labels. The static helpers turn grid columns, rows and button counts into
// pixel positions for placeControls().
EnginePanel::EnginePanel (const Context& context, Card cardToUse)
    : EnginePanel (context, std::move (cardToUse), PanelControls::Colours::of (context.engine))
{
}

EnginePanel::EnginePanel (const Context& context, Card cardToUse, const PanelControls::Colours& colours)
    : theme (context.theme), controls (*this, context.theme, context.tree, context.bindings, colours), card (std::move (cardToUse))
{
    // A transparent accent counts as none named.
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
    recolourLabels();
}

/** Labels that stay dark get a light ground where the card is deeply tinted. */
void EnginePanel::recolourLabels()
{
    if (labelRecolouring)
        return TransformerPanel::recolourLabels();

    constexpr float harmlessTint = 0.25f;
    // No glow up to a total tint of 0.25, then a rising one: an idle tint of 0.35 plus a hover
    // tint of 0.4 at half label tint makes 0.55, and so a glow of 0.45.
    const float glow = juce::jlimit (0.0f, 1.0f, 1.5f * (card.idleTint + card.hoverTint * getLabelTint() - harmlessTint));

    for (auto* child : getChildren())
        if (auto* label = dynamic_cast<juce::Label*> (child))
            if (label->findColour (juce::Label::textColourId).getPerceivedBrightness() < 0.5f)
                setLabelShadow (*label, glow, juce::Colours::white);
}

juce::Point<int> EnginePanel::cell (double column, int row) noexcept
{
    constexpr int left = 21, top = 48, columnWidth = 80, rowHeight = 58;
    // Column 1.5 in row 2 lies at x = 21 + 120 = 141 and y = 48 + 116 = 164.
    return { left + juce::roundToInt (column * columnWidth), top + row * rowHeight };
}

void EnginePanel::placeKnobs (const std::vector<Knob>& knobs, int numColumns, int firstRow)
{
    // With three columns and a first row of 1, knob 4 lands in column 1 of row 2.
    for (int i = 0; i < (int) knobs.size(); ++i)
        knobs[(size_t) i].setBounds (cell (i % numColumns, firstRow + i / numColumns));
}

void EnginePanel::placeRow (const std::vector<juce::TextButton*>& buttons, juce::Rectangle<int> row, int gap)
{
    const int numButtons = (int) buttons.size();
    // The gaps come off before the division, which rounds down: 202 pixels, three buttons and gaps
    // of 4 make 64 each and leave 2 pixels at the right. The list must not be empty, since its
    // size is the divisor.
    const int width = (row.getWidth() - (numButtons - 1) * gap) / numButtons;

    for (auto* button : buttons)
    {
        button->setBounds (row.removeFromLeft (width));
        row.removeFromLeft (gap);
    }
}

} // namespace halcyne
