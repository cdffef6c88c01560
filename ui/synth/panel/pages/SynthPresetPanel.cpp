// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/pages/SynthPresetPanel.h"

#include "processor/TransformerProcessor.h"
#include "theme/ControlStyles.h"
#include "ui/synth/panel/edits/SynthEdits.h"

namespace halcyne
{

namespace
{
// Lists the synth presets as rows of buttons in a scrolling view, with keys to step through them
// and to reset the synth. opened() rebuilds the list each time, keeping patches and rows in the
// same order so that one index serves both. Row clicks and the step keys all go through
// selectPreset, which marks the row, scrolls to it and applies the patch.
constexpr int rowHeight = 22;
}

SynthPresetPanel::SynthPresetPanel (const SynthPanelContext& c) : context (c)
{
    // Both keys wrap around. With nothing selected (-1), previous goes to the last row and next to
    // the first. With no rows they ask for -1 and 0, which selectPreset turns down.
    addKey (prevButton, "Previous synth preset", [this] { selectPreset ((selectedIndex > 0 ? selectedIndex : rows.size()) - 1); });
    addKey (nextButton, "Next synth preset", [this] { selectPreset (selectedIndex + 1 < rows.size() ? selectedIndex + 1 : 0); });
    addKey (initButton, "Reset the synth to defaults - this synth only, not the whole plugin.", [this] { initSynth (context); });

    // The false keeps the viewport from deleting listContent, which is not its to free.
    viewport.setViewedComponent (&listContent, false);
    viewport.setScrollBarsShown (true, false);
    leaveKeysToHost (viewport);
    addAndMakeVisible (viewport);
}

void SynthPresetPanel::addKey (juce::TextButton& key, const char* tooltip, std::function<void()> onClick)
{
    context.theme.setButtonStyle (key, ButtonStyle::flat);
    key.setTooltip (tooltip);
    key.onClick = std::move (onClick);
    addAndMakeVisible (key);
}

void SynthPresetPanel::opened()
{
    patches = collectSynthPatches (context.processor.getPresetManager());
    rows.clear();

    for (const auto& patch : patches)
    {
        auto* row = rows.add (std::make_unique<juce::TextButton> (patch.name));
        row->setColour (juce::TextButton::buttonColourId, juce::Colours::transparentBlack);
        row->setColour (juce::TextButton::textColourOffId, context.theme.getPaletteColour (DesignSystem::labelText)); // on a light key
        row->setColour (juce::TextButton::textColourOnId, juce::Colours::white);
        // The row is already in the list, so its index is the size less one. It is copied into the
        // action, as the size goes on growing.
        row->onClick = [this, index = rows.size() - 1] { selectPreset (index); };
        leaveKeysToHost (*row);
        listContent.addAndMakeVisible (row);
    }

    // The selection is an index and not a name, so it is dropped if the new list is too short for
    // it.
    if (selectedIndex >= rows.size())
        selectedIndex = -1;

    updateSelection();
    // Called by hand, since the panel's own size may not have changed but the new rows still need
    // their bounds.
    resized();
    repaint();
}

void SynthPresetPanel::selectPreset (int index)
{
    if (! juce::isPositiveAndBelow (index, rows.size()))
        return;

    selectedIndex = index;
    updateSelection();

    const auto row = rows[index]->getBounds();
    // Scrolls no further than needed. In a view 100 high, row 10 spans 220 to 242: from 0 the view
    // moves to 142, from 300 back to 220, and from 180 it stays.
    viewport.setViewPosition (0, juce::jmin (row.getY(), juce::jmax (viewport.getViewPositionY(), row.getBottom() - viewport.getHeight())));

    // If the patch can't be read, the row stays selected and the synth keeps its present sound.
    if (const auto patch = readSynthPatch (patches[(size_t) index]))
        applySynthPatch (context, *patch);
}

void SynthPresetPanel::updateSelection()
{
    // Sends no notification, so lighting a row doesn't select it again.
    for (int i = 0; i < rows.size(); ++i)
        rows[i]->setToggleState (i == selectedIndex, juce::dontSendNotification);
}

void SynthPresetPanel::paint (juce::Graphics& g)
{
    if (! patches.empty())
        return;

    g.setColour (synthColours::caption.withAlpha (0.6f));
    g.setFont (15.0f);
    g.drawText ("No synth presets", viewport.getBounds(), juce::Justification::centred);
}

void SynthPresetPanel::resized()
{
    constexpr int gap = 4;
    auto area = getLocalBounds().reduced (6);
    auto keys = area.removeFromTop (rowHeight);

    initButton.setBounds (keys.removeFromRight (54));
    prevButton.setBounds (keys.removeFromLeft (30));
    nextButton.setBounds (keys.withTrimmedLeft (gap).removeFromLeft (30));
    viewport.setBounds (area.withTrimmedTop (gap));
    // At least as high as the viewport, so a short list still fills it; 30 rows make it 660 high
    // if the viewport is lower.
    listContent.setSize (juce::jmax (viewport.getWidth() - 10, 40), juce::jmax (rowHeight * rows.size(), viewport.getHeight()));

    for (int i = 0; i < rows.size(); ++i)
        rows[i]->setBounds (0, rowHeight * i, listContent.getWidth(), rowHeight);
}

} // namespace halcyne
