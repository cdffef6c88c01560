// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/SourceColumn.h"

#include "processor/TransformerProcessor.h"
#include "theme/DesignSystem.h"
#include "ui/editor/layers/EngineStripEntry.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

namespace
{
// Puts a layer's source panel into a column and, for a sample with a level parameter, widens the
// column by a knob. The create function yields nullptr when the source has no panel, so the
// constructor can rely on having one. The column takes its size from the panel, which must
// therefore come with its size already set.
ParameterBindings makeLevelBinding (const juce::String& hostId)
{
    return { { "level", hostId, true, { .id = "level", .name = "Level", .maxValue = 100.0f, .defaultValue = 100.0f, .unit = "%" } } };
}
} // namespace

std::unique_ptr<SourceColumn> SourceColumn::create (TransformerProcessor& processor, DesignSystem& theme, int layer)
{
    auto panel = createSourcePanel (processor, theme, { layer });
    return panel != nullptr ? std::make_unique<SourceColumn> (processor, theme, layer, std::move (panel)) : nullptr;
}

SourceColumn::SourceColumn (TransformerProcessor& processor, DesignSystem& theme, int layer, std::unique_ptr<juce::Component> panelToShow)
    : panel (std::move (panelToShow)),
      controls (*this,
                theme,
                processor.getParameterTree(),
                makeLevelBinding (processor.getLayerSourceLevelParamId (layer)),
                EngineStripEntry::getColumnColours (theme))
{
    setBufferedToImage (! panel->isOpaque()); // or it would be painted whenever the backdrop moves
    addAndMakeVisible (*panel);
    panel->setTopLeftPosition (0, 0);
    // Set before the knob is added, because addLevelKnob keeps this height and changes only the
    // width.
    setSize (panel->getWidth(), panel->getHeight());

    // Without a parameter id there is nothing for the knob to control, so the column stays as wide
    // as its panel.
    if (processor.getLayerSource (layer).type == SourceType::sample && processor.getLayerSourceLevelParamId (layer).isNotEmpty())
        addLevelKnob();
}

void SourceColumn::addLevelKnob()
{
    const auto level = controls.addKnob ("level", "LEVEL", "Sample output level").withFormat ("%", 0);
    EngineStripEntry::styleColumnKnob (level);

    const int column = panel->getWidth();
    // The knob ends at 91 + 44 = 135, two pixels above its label.
    level.slider.setBounds (column + 21, 91, 44, 44);
    level.label.setBounds (column, 137, EngineStripEntry::controlColumnWidth, 12);
    setSize (column + EngineStripEntry::controlColumnWidth, getHeight());
}

} // namespace halcyne
