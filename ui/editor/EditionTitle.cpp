// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/EditionTitle.h"

namespace halcyne
{

// Draws the edition's title in a fixed orange and the version after it in the caller's colour, as
// one attributed string, so that the justification places both together in the area.
void drawEditionTitle (juce::Graphics& g,
                       juce::Rectangle<float> area,
                       juce::Justification justification,
                       Edition edition,
                       const juce::Font& font,
                       juce::Colour versionColour)
{
    juce::AttributedString title;
    title.setJustification (justification);
    title.append (identityOf (edition).editorTitle, font, juce::Colour (0xffff8800));
    title.append (juce::String (" - v") + productVersion, font, versionColour);
    title.draw (g, area);
}

} // namespace halcyne
