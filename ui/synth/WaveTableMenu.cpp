// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/WaveTableMenu.h"

namespace halcyne
{

// Builds nested menus from a tree of wave tables, and colours the chosen table together with the
// folders that lead to it. The recursion fills a sub-menu first and reports whether the choice was
// inside, since the folder's item needs that answer for its colour.
void addChoiceToMenu (juce::PopupMenu& menu, int id, const juce::String& text, bool isChosen, juce::Colour chosenColour)
{
    menu.addItem (juce::PopupMenu::Item (text).setID (id).setTicked (isChosen).setColour (isChosen ? chosenColour : juce::Colour()));
}

void addFolderToMenu (juce::PopupMenu& menu, const juce::String& name, juce::PopupMenu folder, bool holdsChoice, juce::Colour chosenColour)
{
    juce::PopupMenu::Item item (name);
    // A folder only opens; with id 0 it can't be returned as a choice.
    item.itemID = 0;
    item.subMenu = std::make_unique<juce::PopupMenu> (std::move (folder));
    item.colour = holdsChoice ? chosenColour : juce::Colour();
    menu.addItem (std::move (item));
}

bool addWaveTablesToMenu (juce::PopupMenu& menu, const WaveTableMenuNode& folder, int currentIndex, int firstId, juce::Colour chosenColour)
{
    bool holdsCurrent = false;

    // Two passes put the folders before the tables, whatever their order in the tree. A negative
    // index marks a folder.
    for (const auto& child : folder.children)
    {
        if (child.entryIndex < 0)
        {
            juce::PopupMenu subMenu;
            const bool isOnTheWay = addWaveTablesToMenu (subMenu, child, currentIndex, firstId, chosenColour);
            addFolderToMenu (menu, child.name, std::move (subMenu), isOnTheWay, chosenColour);
            holdsCurrent |= isOnTheWay;
        }
    }

    for (const auto& child : folder.children)
    {
        if (child.entryIndex >= 0)
        {
            // With a firstId of 100, table 7 gets id 107. firstId must be above 0, as a menu
            // returns 0 when it is dismissed.
            addChoiceToMenu (menu, firstId + child.entryIndex, child.name, child.entryIndex == currentIndex, chosenColour);
            holdsCurrent |= child.entryIndex == currentIndex;
        }
    }

    return holdsCurrent;
}

} // namespace halcyne
