// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/modulators/MacroBlockComponent.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

// Lays out the macro knobs in two columns, each knob bound to the value parameter of its macro.
// Unlike the blocks with tabs, it shows all valid macros together and binds them once, in the
// constructor.
MacroBlockComponent::MacroBlockComponent (const Context& c) : ModStripBlock (c, "MACRO", ModulationKind::macro)
{
    auto& theme = context.theme;

    for (int i = 0; i < numModulatorsOfAKind; ++i)
    {
        // The engine numbers its modulators kind by kind, so macro i comes after all those of the
        // kinds before it.
        const auto& [run, bindings] = context.engine.getBinding ((int) ModulationKind::macro * numModulatorsOfAKind + i);
        auto& [knob, label, binding] = macros[(size_t) i];

        // A macro without a valid allocation gets no binding and is never added, so its place in
        // the grid stays empty.
        if (! run.isValid())
            continue;

        const auto name = modulationSourceName (ModulationKind::macro, i);
        theme.styleRotaryKnob (knob, colour, colour, colour, name);
        knob.getProperties().set ("synth_skin", "knob_large");
        knob.getProperties().set ("synth_accent", (juce::int64) colour.getARGB());
        knob.getProperties().set ("synth_ringAccent", true);
        // The member look is declared before macros and so is destroyed after the knobs that use
        // it.
        knob.setLookAndFeel (&look);
        binding = attachSliderToPool (context.tree, knob, bindings, "value");
        knob.getProperties().set ("paramDisplayName", name);
        setSliderValueFormat (knob, {}, 2);
        addAndMakeVisible (knob);

        theme.styleLabel (label);
        label.setText (juce::String (i + 1), juce::dontSendNotification);
        label.setColour (juce::Label::textColourId, theme.getPaletteColour (DesignSystem::panelText));
        addAndMakeVisible (label);
    }
}

void MacroBlockComponent::resized()
{
    // The grid's height is one row step plus a knob and its label: 66 + 50 + 12 = 128.
    constexpr int gap = 4, knobSize = 50, rowHeight = 66, labelHeight = 12, gridHeight = 128;
    // At a width of 204, the columns are 100 wide and start at 0 and 104; each knob is inset by
    // 25.
    const int columnWidth = (getWidth() - gap) / 2;
    const int top = (getContentArea().getHeight() - gridHeight) / 2;

    for (int i = 0; i < numModulatorsOfAKind; ++i)
    {
        const int x = (i % 2) * (columnWidth + gap);
        const int y = top + (i / 2) * rowHeight;
        // In a column narrower than the knob, the knob starts at the column's left edge instead of
        // before it.
        macros[(size_t) i].knob.setBounds (x + juce::jmax (0, (columnWidth - knobSize) / 2), y, knobSize, knobSize);
        macros[(size_t) i].label.setBounds (x, y + knobSize, columnWidth, labelHeight);
    }
}

} // namespace halcyne
