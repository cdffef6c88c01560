// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/modulators/ModStripBlock.h"

namespace halcyne
{

// Gives the blocks of the strip their colour by kind, a name drawn at the bottom and the area
// above it for their content.
ModStripBlock::ModStripBlock (const Context& c, const juce::String& name, ModulationKind kind)
    : Component (name), context (c), colour (modulationSourceColour (kind))
{
}

juce::Rectangle<int> ModStripBlock::getContentArea() const
{
    // Two pixels more than paint uses for the name, which keeps content clear of the text.
    constexpr int nameHeight = 16;
    return getLocalBounds().withTrimmedBottom (nameHeight);
}

void ModStripBlock::paint (juce::Graphics& g)
{
    g.setColour (colour.withAlpha (0.7f));
    g.setFont (context.theme.getMediumFont (11.0f));
    g.drawText (getName(), getLocalBounds().removeFromBottom (14), juce::Justification::centred);
}

} // namespace halcyne
