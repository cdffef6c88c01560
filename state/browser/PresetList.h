// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetManager.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;

/** Presets by name, one a row, each with a star and, unless it came with the plug-in, a dustbin. */
class PresetList final : public juce::Component, private juce::ListBoxModel
{
public:
    PresetList (const PresetManager&, DesignSystem&);
    ~PresetList() override;

    /** Called with positions in the manager's list. */
    std::function<void (int entry)> onClicked, onDoubleClicked, onFavouriteClicked, onDeleteClicked;

    void setEntries (std::vector<int> entryIndices);
    int getNumEntries() const noexcept { return (int) entries.size(); }

    /** The entry of the selected row, or -1. */
    int getSelectedEntry() const;

    /** Selects the row below (+1) or above (-1) the selected one, and scrolls to it. */
    void moveSelection (int direction);

    void scrollToEntry (int entry);

    /** Another preset may have become the current one. */
    void refreshHighlights();

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;

private:
    int getNumRows() override { return getNumEntries(); }
    void paintListBoxItem (int row, juce::Graphics&, int width, int height, bool selected) override;
    juce::Component* refreshComponentForRow (int row, bool selected, juce::Component* existing) override;
    juce::String getNameForRow (int row) override;
    juce::String getTooltipForRow (int row) override;
    void listBoxItemClicked (int row, const juce::MouseEvent&) override;
    void listBoxItemDoubleClicked (int row, const juce::MouseEvent&) override;
    void selectedRowsChanged (int) override { refreshHighlights(); }

    const PresetEntry* findEntry (int row) const;
    bool isLit (int row) const;
    void setHoveredRow (int row);

    const PresetManager& presets;
    DesignSystem& theme;
    std::vector<int> entries; // by row
    int hoveredRow = -1;
    juce::ListBox list { {}, this };

    JUCE_DECLARE_NON_COPYABLE (PresetList)
};

} // namespace halcyne
