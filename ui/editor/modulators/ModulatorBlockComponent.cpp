// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/modulators/ModulatorBlockComponent.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

// Shows one modulator of its kind at a time, chosen by numbered tabs. Each selection discards the
// visualiser and panel of the previous modulator and asks the new one for its own. The constructor
// selects nothing: a derived class does so in its own constructor, when its override of
// showOwnControls can be reached.
ModulatorBlockComponent::ModulatorBlockComponent (const Context& c, const juce::String& name, ModulationKind kind)
    : ModStripBlock (c, name, kind), firstModulator ((int) kind * numModulatorsOfAKind)
{
    constexpr int radioGroup = 9001;

    for (int i = 0; i < (int) tabs.size(); ++i)
    {
        auto& tab = tabs[(size_t) i];
        tab.setButtonText (juce::String (i + 1));
        tab.setClickingTogglesState (true);
        // Radio groups work among siblings only, so blocks that share this number do not switch
        // off each other's tabs.
        tab.setRadioGroupId (radioGroup);
        tab.onClick = [this, &tab, i] {
            if (tab.getToggleState()) // the tab that goes off is told too
                selectModulator (i);
        };
        context.theme.setButtonStyle (tab, ButtonStyle::raised);
        setButtonAccent (tab, colour);
        addAndMakeVisible (tab);
    }
}

void ModulatorBlockComponent::selectModulator (int index)
{
    // Selecting the modulator already shown would only rebuild the same components.
    if (index == std::exchange (selected, index))
        return;

    auto& modulator = context.engine.getModulator (firstModulator + index);
    const auto& binding = context.engine.getBinding (firstModulator + index);
    // Keeps the tabs right when the selection comes from code, without calling onClick and thus
    // this method again.
    tabs[(size_t) index].setToggleState (true, juce::dontSendNotification);
    visualiser.reset();
    panel.reset();

    // Without a valid allocation both stay null, which is why the other methods test them.
    if (binding.allocation.isValid())
    {
        visualiser = modulator.createVisualiser (context.theme);
        panel = modulator.createPanel (context.theme, context.tree, binding.bindings);
        addAndMakeVisible (*visualiser);
        addAndMakeVisible (*panel);
        showOwnControls (binding.bindings);
    }

    // The block's own bounds have not changed, so JUCE would not call this for the new children.
    resized();
}

void ModulatorBlockComponent::refreshSources()
{
    if (panel != nullptr)
        panel->refreshSources();
}

void ModulatorBlockComponent::resized()
{
    constexpr int panelHeight = 54, tabHeight = 20, tabGap = 4, firstTab = 28;
    auto area = getContentArea();
    // The tabs start at 28, 52 and so on, each 20 high with a gap of 4.
    auto column = area.removeFromRight (tabWidth).withTrimmedTop (firstTab);

    for (auto& tab : tabs)
    {
        tab.setBounds (column.removeFromTop (tabHeight));
        column.removeFromTop (tabGap);
    }

    // The panel takes its fixed height first, and the visualiser gets what is left above it.
    if (panel != nullptr)
        panel->setBounds (area.removeFromBottom (panelHeight));

    if (visualiser != nullptr)
        visualiser->setBounds (area.withTrimmedRight (displayMargin).withTrimmedBottom (2));
}

} // namespace halcyne
