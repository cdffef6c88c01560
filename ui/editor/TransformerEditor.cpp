// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/TransformerEditor.h"

#include "resources/Resources.h"

namespace halcyne
{

TransformerEditor::TransformerEditor (TransformerProcessor& processorToShow)
    : AudioProcessorEditor (processorToShow), processor (processorToShow)
{
    const auto font = resources::find ("Inter-Medium.otf");
    typeface = juce::Typeface::createSystemTypefaceFor (font.data, font.size);

    setResizable (true, true);
    setSize (1200, 760);
}

void TransformerEditor::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colour (0xff0b0e16));
    g.setColour (juce::Colour (0xffd8e0f0));
    g.setFont (juce::FontOptions (typeface).withHeight (22.0f));
    g.drawText (identityOf (processor.getEdition()).editorTitle, getLocalBounds().reduced (20), juce::Justification::topLeft);
}

} // namespace halcyne
